import { selectors } from '@playwright/test'

// Playwright calls `checkVisibility` on every element, which Chromium has only since version 105. This script adds it
// to the context in which Playwright runs.
await selectors.register(
  'unused',
  () => {
    Element.prototype.checkVisibility ??= function () {
      return this.getClientRects().length > 0
    }
    return { query: () => null, queryAll: () => [] }
  },
  { contentScript: true },
)
