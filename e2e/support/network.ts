import { expect, type Page, type Route } from '@playwright/test'
import { faultsIn } from '../../sandbox/engine/faults'
import type { Sandbox } from '../../sandbox/server'

/**
 * Holds the call to `path` that `act` makes, or drops or delays it, and waits until the server has it. A tap alone has
 * sent nothing yet: a step back or another tap could come first.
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

/** The server does the next such call's work, but does not say so. */
async function answerOnce(page: Page, path: string, answer: (call: Route) => Promise<void>) {
  let isAnswered = false
  // Not `times: 1`, which takes the route away while it still holds the call.
  await page.route(`**${path}`, async (call) => {
    if (isAnswered) return call.fallback()
    isAnswered = true
    await call.fetch()
    await answer(call)
  })
}

/** The server does the next such call's work, and its reply gets lost at once; `then` comes right before that. */
export const loseReply = (page: Page, path: string, then?: () => unknown) =>
  answerOnce(page, path, (call) => {
    then?.()
    return call.abort()
  })

/** A colleague has been quicker with the same: the next such call is refused as out of date. */
export const refuseAsDone = (page: Page, path: string) =>
  answerOnce(page, path, (call) =>
    call.fulfill({ json: { success: false, code: -500, message: '状态已变化，请刷新后重试' } }),
  )
