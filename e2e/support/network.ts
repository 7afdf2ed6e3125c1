import type { Page, Route } from '@playwright/test'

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
