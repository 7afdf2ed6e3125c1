import type { Page } from '@playwright/test'

/** The server does the next such call's work, and its reply gets lost at once. */
export const loseReply = (page: Page, path: string) =>
  page.route(
    `**${path}`,
    async (route) => {
      await route.fetch()
      await route.abort()
    },
    { times: 1 },
  )
