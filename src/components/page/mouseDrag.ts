const TAP_SLOP_PX = 10

let press: PointerEvent | undefined

/** Remembers where a mouse button was pressed, for `dropClickOfDrag`. */
export function notePress(event: PointerEvent) {
  press = event.pointerType === 'mouse' ? event : undefined
}

/** Drops the click with which a mouse ends a swipe of a row or a carousel. A finger causes no such click. */
export function dropClickOfDrag(click: MouseEvent) {
  const from = press
  press = undefined
  const isByKey = click.detail === 0
  if (!from || isByKey) return
  if (Math.hypot(click.clientX - from.clientX, click.clientY - from.clientY) < TAP_SLOP_PX) return
  click.stopPropagation()
  click.preventDefault()
}
