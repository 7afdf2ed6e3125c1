import type { Browser } from '@playwright/test'
import type { Sandbox } from '../../sandbox/server'
import { driveApp } from './app'
import { PHONE } from './phone'

/** A second phone with the app, in the same doctor's hands or a colleague's: its `open` says whose. */
export async function secondPhone(browser: Browser, sandbox: Sandbox) {
  const phone = await browser.newContext(PHONE)
  return driveApp(await phone.newPage(), sandbox)
}
