const MAX_MILLISECONDS = 100
const MAX_PIXELS = 50

/** Touch handlers that tell a quick tap on a card from a long press or a swipe. */
export function createTapTest() {
  let start: { x: number; y: number; time: number } | undefined

  function touchstart({ changedTouches: [touch] }: TouchEvent): void {
    start = touch && { x: touch.clientX, y: touch.clientY, time: Date.now() }
  }

  function touchend({ changedTouches: [touch] }: TouchEvent, action: () => unknown): void {
    if (!start || !touch) return
    const moved = Math.max(Math.abs(touch.clientX - start.x), Math.abs(touch.clientY - start.y))
    if (Date.now() - start.time <= MAX_MILLISECONDS && moved < MAX_PIXELS) action()
  }

  return { touchstart, touchend }
}
