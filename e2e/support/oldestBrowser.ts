import { selectors } from '@playwright/test'

// Playwright asks this of every element, and Chromium before 105 cannot answer. This script runs where it asks.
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
