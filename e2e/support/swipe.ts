import type { Locator } from '@playwright/test'

/** Slides a row to the left and taps one of the buttons behind it. */
export async function swipe(target: Locator, action: string) {
  await target.scrollIntoViewIfNeeded()
  for (const [type, clientX] of [
    ['touchstart', 340],
    ['touchmove', 60],
    ['touchend', 60],
  ] as const) {
    await target.dispatchEvent(type, { touches: [{ identifier: 1, clientX, clientY: 0 }] })
  }
  await target.getByRole('button', { name: action, exact: true }).click()
}
