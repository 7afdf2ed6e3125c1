import type { BrowserContext, Page } from '@playwright/test'

/** Playwright's own side of what it gives to tests, as far as the shortcuts go. */
interface Inside {
  toImpl(context: BrowserContext): { addVisitedOrigin(origin: string): void; clearCache(): Promise<void> }
  toImpl(page: Page): { mainFrame(): Frame }
}

interface Frame {
  retryWithProgressAndBackoff(progress: unknown, action: unknown): unknown
  retryWithProgressAndTimeouts(progress: unknown, pauses: number[], action: unknown): unknown
}

const LOOK_AGAIN_MS = [20, 50, 100]

/**
 * Spares a tenth of the run. They reach into Playwright 1.66, so `tsc` can't tell whether they fit the next one.
 * Journeys are right without them too, so drop whatever no longer fits.
 */
export function takeShortcuts(page: Page) {
  const inside = (page as unknown as { _connection: Inside })._connection

  // Before the next test it would open each address that this one saw, to wipe what `wipe` wipes without that, and
  // have the browser forget the app's compiled scripts. The sandbox lets nothing else be kept.
  const context = inside.toImpl(page.context())
  context.addVisitedOrigin = () => {}
  context.clearCache = async () => {}

  // What has not come within 300 ms would be looked for only twice a second.
  const frame = Object.getPrototypeOf(inside.toImpl(page).mainFrame()) as Frame
  frame.retryWithProgressAndBackoff = function (progress, action) {
    return this.retryWithProgressAndTimeouts(progress, LOOK_AGAIN_MS, action)
  }
}
