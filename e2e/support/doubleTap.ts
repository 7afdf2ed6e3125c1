import type { Locator } from '@playwright/test'

/** A double tap. The second tap hits the same spot 200 ms after the first, however long `between` takes here. */
export async function doubleTap(target: Locator, between: () => Promise<unknown>) {
  await target.scrollIntoViewIfNeeded()
  const box = await target.boundingBox()
  if (!box) throw new Error('nothing to tap')
  const page = target.page()
  const finger = await page.context().newCDPSession(page)
  const touchPoints = [{ x: box.x + box.width / 2, y: box.y + box.height / 2 }]
  const start = Date.now() / 1000

  async function tapAt(timestamp: number) {
    await finger.send('Input.dispatchTouchEvent', { type: 'touchStart', touchPoints, timestamp })
    await finger.send('Input.dispatchTouchEvent', {
      type: 'touchEnd',
      touchPoints: [],
      timestamp: timestamp + 0.05,
    })
  }
  await tapAt(start)
  await between()
  await tapAt(start + 0.2)
  await finger.detach()
}
