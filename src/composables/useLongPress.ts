import { onScopeDispose } from 'vue'

// A resting finger still trembles by a few pixels.
const TOLERANCE_PX = 10

/** Listeners for `v-on` that run `action` once one finger has rested for `ms`. */
export function useLongPress(action: () => void, ms: () => number) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let start = { x: 0, y: 0 }
  const cancel = () => clearTimeout(timer)
  onScopeDispose(cancel)
  return {
    pointerdown({ clientX, clientY, isPrimary }: PointerEvent) {
      cancel()
      start = { x: clientX, y: clientY }
      if (isPrimary) timer = setTimeout(action, ms())
    },
    pointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > TOLERANCE_PX) cancel()
    },
    pointerup: cancel,
    pointercancel: cancel,
    contextmenu: (event: Event) => event.preventDefault(),
  }
}
