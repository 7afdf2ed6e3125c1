const TAP_SLOP_PX = 10

let press: PointerEvent | undefined

export function notePress(event: PointerEvent) {
  press = event.pointerType === 'mouse' ? event : undefined
}

/** A mouse that swiped a row or a carousel clicks it as it lets go, which a finger does not. */
export function dropClickOfDrag(click: MouseEvent) {
  const from = press
  press = undefined
  const isByKey = click.detail === 0
  if (!from || isByKey) return
  if (Math.hypot(click.clientX - from.clientX, click.clientY - from.clientY) < TAP_SLOP_PX) return
  click.stopPropagation()
  click.preventDefault()
}
