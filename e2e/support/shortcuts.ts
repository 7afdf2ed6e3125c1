import type { BrowserContext, Page } from '@playwright/test'

/** The parts of Playwright's internals that the shortcuts use. */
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
 * Shortcuts in Playwright that save a tenth of the run. They use internals of version 1.66, which `tsc` can't check.
 * Journeys also pass without them, so delete a shortcut that no longer fits.
 */
export function takeShortcuts(page: Page) {
  const inside = (page as unknown as { _connection: Inside })._connection

  // Before each test, Playwright would open every address that the last test has visited, to clear its storage, and
  // make the browser forget the app's compiled scripts. `wipe` clears the storage already, and the sandbox allows no
  // other caching.
  const context = inside.toImpl(page.context())
  context.addVisitedOrigin = () => {}
  context.clearCache = async () => {}

  // Playwright polls for an element more and more slowly: after 300 ms, only twice a second. This keeps it fast.
  const frame = Object.getPrototypeOf(inside.toImpl(page).mainFrame()) as Frame
  frame.retryWithProgressAndBackoff = function (progress, action) {
    return this.retryWithProgressAndTimeouts(progress, LOOK_AGAIN_MS, action)
  }
}
