import type { Server } from 'node:http'
import {
  test as base,
  expect,
  type BrowserContextOptions,
  type Locator,
  type Page,
  type PlaywrightTestArgs,
  type PlaywrightTestOptions,
  type PlaywrightWorkerArgs,
  type PlaywrightWorkerOptions,
  type TestType,
} from '@playwright/test'
import { listen, startSandbox, type Sandbox } from '../../sandbox/server'
import { driveApp, endApp, type App } from './app'
import './oldestBrowser'
import { PHONE } from './phone'

export { expect }

interface Fixtures {
  /** This test's own sandbox server, with fresh data. */
  sandbox: Sandbox
  app: App
  /** The page on top. Covered pages stay in the document, so look for things in here. */
  screen: Locator
}

type BuiltIn = PlaywrightTestArgs & Omit<PlaywrightTestOptions, 'screen'>

// Playwright has an option named `screen` too. Gathering the browser's options here frees the name;
// those that `test.use` may set are the ones listed, and any other goes into `contextOptions`.
const phone = (base as unknown as TestType<BuiltIn, PlaywrightWorkerArgs & PlaywrightWorkerOptions>).extend<{
  _combinedContextOptions: BrowserContextOptions
}>({
  _combinedContextOptions: (
    { contextOptions, baseURL, viewport, userAgent, permissions, reducedMotion },
    use,
  ) => use({ ...PHONE, ...contextOptions, baseURL, viewport, userAgent, permissions, reducedMotion }),
})

let wiped = 0

/**
 * Deletes what the app has stored, and the history. A test reuses the page of the test before, from which Playwright
 * has already removed scripts, routes and clock.
 */
async function wipe(page: Page, origin: string) {
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Storage.clearDataForOrigin', { origin, storageTypes: 'all' })
  await devtools.send('Page.resetNavigationHistory')
  // Collects garbage now and then. Chromium keeps the pages of a hundred tests in memory, which slows down the next
  // tests.
  if (++wiped % 10 === 0) await devtools.send('HeapProfiler.collectGarbage')
  await devtools.detach()
}

/** Ends the app after a test, since it would otherwise go on calling the next test's sandbox. */
async function switchOff(page: Page) {
  const context = page.context()
  for (const other of context.browser()?.contexts() ?? []) if (other !== context) await other.close()
  for (const other of context.pages()) if (other !== page) await other.close()
  await endApp(page)
}

export const test = phone.extend<Fixtures, { server: Server }>({
  // The server of all sandboxes of a worker. They have the same address, so its browser compiles the app only once.
  server: [
    // eslint-disable-next-line no-empty-pattern -- Playwright reads a fixture's needs from this pattern
    async ({}, use) => {
      const server = await listen()
      await use(server)
      server.close().closeAllConnections()
    },
    { scope: 'worker' },
  ],

  sandbox: async ({ server }, use) => {
    const sandbox = await startSandbox({ server, appDir: process.env.APP_DIR })
    await use(sandbox)
    await sandbox.close()
    expect.soft(sandbox.unserved, 'calls that the sandbox does not serve').toEqual([])
    expect.soft(sandbox.crashes, 'errors in the sandbox').toEqual([])
  },

  baseURL: ({ sandbox }, use) => use(sandbox.url),

  app: [
    async ({ sandbox, page }, use, testInfo) => {
      await wipe(page, sandbox.url)
      const app = await driveApp(page, sandbox)
      await use(app)
      expect.soft(app.uncaught, 'uncaught errors').toEqual([])
      // Leaves the page of a failed test open for the screenshot. Playwright then replaces the worker.
      if (!testInfo.errors.length) await switchOff(page)
    },
    { auto: true },
  ],

  screen: ({ app }, use) => use(app.screen),
})
