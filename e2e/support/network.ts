import { expect, type Page, type Route } from '@playwright/test'
import { faultsIn } from '../../sandbox/engine/faults'
import type { Sandbox } from '../../sandbox/server'

/**
 * Holds, drops or delays the call to `path` that `act` makes, and waits until the server has received the call. Without
 * that wait, the next tap could come before the call.
 */
export async function interrupt(
  { control, world }: Sandbox,
  path: string,
  act: () => unknown,
  how: 'holdNext' | 'dropNext' | 'delayNext' = 'holdNext',
) {
  control(how, { path })
  const fault = faultsIn(world).at(-1)
  await act()
  await expect.poll(() => fault?.times, { message: `${path} is called`, intervals: [20] }).toBe(0)
}

/** Lets the server handle the next call to `path`, but replaces its reply. */
async function answerOnce(page: Page, path: string, answer: (call: Route) => Promise<void>) {
  let isAnswered = false
  // Counts by itself: with `times: 1`, Playwright would remove the route while it still holds the call.
  await page.route(`**${path}`, async (call) => {
    if (isAnswered) return call.fallback()
    isAnswered = true
    await call.fetch()
    await answer(call)
  })
}

/** Lets the server handle the next call to `path`, but loses the reply. `then` runs right before the loss. */
export const loseReply = (page: Page, path: string, then?: () => unknown) =>
  answerOnce(page, path, (call) => {
    then?.()
    return call.abort()
  })

/** Refuses the next call to `path` as out of date, as if a colleague had already done what it asks for. */
export const refuseAsDone = (page: Page, path: string) =>
  answerOnce(page, path, (call) =>
    call.fulfill({ json: { success: false, code: -500, message: '状态已变化，请刷新后重试' } }),
  )
