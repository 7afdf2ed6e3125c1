import { CONTROL } from './doubleTap'
import { nextPaint } from './frame'

/** For how long a tap may still be meant for the row that was there before, in ms. */
const LANDING_MS = 800

const ends = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>()

/** The positions of the controls that are on the screen. */
function placesOf(rows: HTMLElement) {
  const all = [...rows.querySelectorAll(CONTROL)]
  return all
    .map((control) => ({ control, top: control.getBoundingClientRect().top }))
    .filter(({ top }) => top >= 0 && top < innerHeight)
}

/**
 * Drops the taps on rows that are changing places, for a moment: such a tap would be meant for the row that was there
 * before. Call this before the change is drawn.
 */
export async function dropTapsOnMoved(rows: HTMLElement) {
  const before = placesOf(rows)
  const isHeld = ends.has(rows)
  clearTimeout(ends.get(rows))

  function end() {
    ends.delete(rows)
    rows.removeAttribute('data-moved')
  }
  const timer = setTimeout(end, LANDING_MS)
  ends.set(rows, timer)
  rows.setAttribute('data-moved', '')

  await nextPaint()
  // Whether the controls are still where they were: the page has scrolled along, or only rows beyond the screen have
  // moved.
  const isInPlace = before.every(
    ({ control, top }) => control.isConnected && Math.abs(control.getBoundingClientRect().top - top) < 1,
  )
  if (!isInPlace || isHeld || ends.get(rows) !== timer) return
  clearTimeout(timer)
  end()
}
