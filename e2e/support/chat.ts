import type { Locator } from '@playwright/test'
import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import type { Sandbox } from '../../sandbox/server'
import { connectionsIn } from '../../sandbox/socket'
import type { App, Start } from './app'
import { expect } from './journey'

interface Opening extends Start {
  team?: string
  patient?: string
  lastId?: string
}

/** Opens a chat whose guide has been seen, waits for its socket, and returns the list of messages. */
export async function openChat(app: App, sandbox: Sandbox, opening: Opening = {}) {
  const { team = TEAM.main, patient = PATIENT.lung, lastId = '', as = 'doctor', storage } = opening
  await app.open(`/pages/inquiry/index?team_id=${team}&patient_id=${patient}&lastId=${lastId}`, {
    as,
    storage: { 'search_im_step1-guide': 'true', ...storage },
  })
  const log = app.screen.getByRole('log')
  await expect(log.getByRole('article').first()).toBeAttached()
  await expect.poll(() => connectionsIn(sandbox.world).map(({ userId }) => userId)).toContain(as)
  return log
}

/** Scrolls by hand. The list stays at its end until a finger or the wheel moves it, so a wheel event comes first. */
export const scrollByHand = (log: Locator, pixels: number) =>
  log.evaluate((area, by) => {
    area.dispatchEvent(new WheelEvent('wheel'))
    area.scrollBy(0, by)
  }, pixels)

/** Scrolls, loading more messages on the way, until the target is drawn. Rows far from the screen are not drawn. */
export async function scrollUntil(log: Locator, target: Locator, direction: 'up' | 'down' = 'up') {
  // Waits until the chat is on top: a covered one shows no rows, and the first step would scroll past the target.
  await expect(log).toBeVisible()
  await expect(async () => {
    // `scrollByHand` is needed even if the target is drawn already. Otherwise the list returns to its end.
    await scrollByHand(log, (await target.count()) ? 0 : direction === 'up' ? -600 : 600)
    // Scrolls to the target again, since measuring a row can move it out of the drawn area.
    await target.scrollIntoViewIfNeeded({ timeout: 200 })
  }).toPass({ intervals: [20], timeout: 30_000 })
}

/** Holds a finger on something until `until` shows. */
export async function hold(target: Locator, until: Locator) {
  const { mouse } = target.page()
  // Holds again if nothing came of it, since a list that is still moving ignores the finger.
  await expect(async () => {
    await target.hover()
    await mouse.down()
    await expect(until)
      .toBeVisible({ timeout: 4000 })
      .finally(() => mouse.up())
  }).toPass({ timeout: 15_000 })
}

/** Opens a message's menu with a long press, and gives its items. */
export async function menuOf(app: App, message: Locator) {
  const menu = app.screen.getByRole('menu')
  await hold(message, menu)
  return menu.getByRole('menuitem')
}

/** Opens a message's menu and picks an item. */
export async function pickFromMessageMenu(app: App, message: Locator, label: string) {
  await (await menuOf(app, message)).filter({ hasText: label }).click()
}

/** Taps an item of the chat's plus-menu, such as pictures or files. */
export async function pickFromPlusMenu(app: App, label: string) {
  const panel = app.screen.getByRole('group', { name: '更多功能' })
  if (!(await panel.isVisible())) await app.screen.getByRole('button', { name: '更多功能' }).click()
  await panel.getByRole('button', { name: label }).click()
}

/** Speaks for a second or two into the hold-to-talk button. */
export const speak = ({ screen }: App) =>
  hold(screen.getByRole('button', { name: '按住后说话' }), screen.getByRole('timer').getByText(/^[1-9]"/))
