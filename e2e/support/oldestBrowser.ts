import { selectors } from '@playwright/test'

// Adds `checkVisibility` to the context in which Playwright runs. Playwright calls it on every element, but Chromium
// has it only since version 105.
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
