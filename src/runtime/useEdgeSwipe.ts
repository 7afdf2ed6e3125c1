import { isShell } from '@/platform/system'

const EDGE = 24
const DISTANCE = 72

/**
 * Touch listeners for the swipe from the left edge, which goes back. A browser needs none: its own swipe acts as its
 * back button.
 */
export function useEdgeSwipe(onSwipe: () => unknown) {
  if (!isShell) return {}
  let start: Touch | undefined
  return {
    touchstartPassive({ changedTouches: [touch] }: TouchEvent) {
      start = touch && touch.clientX < EDGE ? touch : undefined
    },
    touchend({ changedTouches: [end] }: TouchEvent) {
      if (!start || !end) return
      const across = end.clientX - start.clientX
      if (across > DISTANCE && across > 2 * Math.abs(end.clientY - start.clientY)) onSwipe()
    },
  }
}
