import { CONTROL } from './doubleTap'
import { painted } from './frame'

/** For so long a finger may be on its way to the row that stood there before. */
const LANDING_MS = 800

const ends = new WeakMap<HTMLElement, ReturnType<typeof setTimeout>>()

/** Where the controls that are on screen stand. */
function placesOf(rows: HTMLElement) {
  const all = [...rows.querySelectorAll(CONTROL)]
  return all
    .map((control) => ({ control, top: control.getBoundingClientRect().top }))
    .filter(({ top }) => top >= 0 && top < innerHeight)
}

/**
 * Rows that are about to change places take no tap for a moment, since it would be meant for the row that stood there
 * before. To be called before the change is drawn.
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

  await painted()
  // The page has scrolled along, or only rows beyond the screen have moved.
  const isInPlace = before.every(
    ({ control, top }) => control.isConnected && Math.abs(control.getBoundingClientRect().top - top) < 1,
  )
  if (!isInPlace || isHeld || ends.get(rows) !== timer) return
  clearTimeout(timer)
  end()
}
