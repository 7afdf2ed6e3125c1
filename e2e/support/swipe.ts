import { expect, type Locator, type Page } from '@playwright/test'

/** Draws a finger over a row, to the left. */
export async function slide(target: Locator, pixels = 280) {
  // Playwright would scroll a list that takes no taps for a moment.
  await expect(target.page().locator('[data-moved]')).toHaveCount(0)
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
  await slide(target)
  await target.getByRole('button', { name: action, exact: true }).click()
}

/** Draws a finger down the page, starting `top` px from its upper edge. */
export async function pullDown(page: Page, top = 30) {
  const touch = await page.context().newCDPSession(page)
  await touch.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints: [{ x: 120, y: top }] })
  for (const down of [30, 130, 270])
    await touch.send('Input.dispatchTouchEvent', {
      type: 'touchMove',
      touchPoints: [{ x: 120, y: top + down }],
    })
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
}
