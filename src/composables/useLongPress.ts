import { useEventListener } from '@vueuse/core'
import { onScopeDispose } from 'vue'

// How far a resting finger may move during a long press: it trembles by a few pixels.
const TOLERANCE_PX = 10

const CAPTURED_ONCE = { capture: true, once: true }

function drop(event: Event) {
  event.stopPropagation()
  event.preventDefault()
}

/** Drops the click that follows a long press. Otherwise it would hit a menu that has opened under the finger. */
function dropRelease() {
  const stop = useEventListener(window, 'click', drop, CAPTURED_ONCE)
  useEventListener(window, 'pointerdown', stop, CAPTURED_ONCE)
}

/** Listeners for `v-on` that run `action` once one finger has rested for `ms`. */
export function useLongPress(action: () => void, ms: () => number) {
  let timer: ReturnType<typeof setTimeout> | undefined
  let start = { x: 0, y: 0 }
  const cancel = () => clearTimeout(timer)
  const press = () => {
    dropRelease()
    action()
  }
  onScopeDispose(cancel)
  return {
    pointerdown({ clientX, clientY, isPrimary }: PointerEvent) {
      cancel()
      start = { x: clientX, y: clientY }
      if (isPrimary) timer = setTimeout(press, ms())
    },
    pointermove({ clientX, clientY }: PointerEvent) {
      if (Math.hypot(clientX - start.x, clientY - start.y) > TOLERANCE_PX) cancel()
    },
    pointerup: cancel,
    pointercancel: cancel,
    contextmenu: (event: Event) => event.preventDefault(),
  }
}
