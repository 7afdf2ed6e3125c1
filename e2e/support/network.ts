import type { Page } from '@playwright/test'

/** The server does the next such call's work, and its reply gets lost at once; `then` comes right before that. */
export async function loseReply(page: Page, path: string, then?: () => unknown) {
  let isLost = false
  // Not `times: 1`, which takes the route away while it still holds the call.
  await page.route(`**${path}`, async (route) => {
    if (isLost) return route.fallback()
    isLost = true
    await route.fetch()
    then?.()
    await route.abort()
  })
}
