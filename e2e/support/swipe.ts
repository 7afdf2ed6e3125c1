import type { Locator, Page } from '@playwright/test'

/** Drags a row of a list to the left. */
export async function slide(target: Locator, pixels = 280) {
  await target.scrollIntoViewIfNeeded()
  for (const [type, clientX] of [
    ['touchstart', 340],
    ['touchmove', 340 - pixels],
    ['touchend', 340 - pixels],
  ] as const) {
    await target.dispatchEvent(type, { touches: [{ identifier: 1, clientX, clientY: 0 }] })
  }
}

/** Slides a row to the left and taps one of the buttons behind it. */
export async function swipe(target: Locator, action: string) {
  const page = target.page()
  const moved = page.locator('[data-moved]')
  await slide(target)
  // Keeps Playwright from scrolling while the row ignores taps, which it does right after it has moved.
  await page.addLocatorHandler(moved, () => Promise.resolve())
  await target.getByRole('button', { name: action, exact: true }).click()
  await page.removeLocatorHandler(moved)
}

/** Drags a finger down the screen from this point. `atEnd` runs before the finger leaves the screen. */
export async function drag(
  page: Page,
  { x, y }: { x: number; y: number },
  pixels: number,
  atEnd?: () => Promise<unknown>,
) {
  const finger = await page.context().newCDPSession(page)
  const touch = (type: 'touchStart' | 'touchMove' | 'touchEnd', down?: number) =>
    finger.send('Input.dispatchTouchEvent', {
      type,
      touchPoints: down === undefined ? [] : [{ x, y: y + down }],
    })
  await touch('touchStart', 0)
  for (const part of [0.1, 0.5, 1]) await touch('touchMove', pixels * part)
  await atEnd?.()
  await touch('touchEnd')
  await finger.detach()
}

/** Drags a finger down the page. It starts `top` px below the upper edge. */
export const pullDown = (page: Page, top = 30) => drag(page, { x: 120, y: top }, 270)
