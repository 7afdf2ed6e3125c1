import type { Locator } from '@playwright/test'

/** Draws a finger over a row, to the left. */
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
  await slide(target)
  await target.getByRole('button', { name: action, exact: true }).click()
}
