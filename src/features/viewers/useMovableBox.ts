import { useRafFn } from '@vueuse/core'
import { reactive, type Ref } from 'vue'

/** The share of its speed that a released box keeps from one frame to the next. */
const GLIDE = 0.9
/** The share of the way back that a box beyond the edge covers in one frame. */
const SPRING = 0.15

/**
 * Lets the user move a box with a finger, also past the edges of its area, and enlarge it with two. It glides on when
 * let go.
 */
export function useMovableBox(area: Ref<HTMLElement | null>, element: Ref<HTMLElement | null>) {
  const box = reactive({ x: 0, y: 200, scale: 1, pushedOut: true })
  const fingers = new Map<number, { x: number; y: number }>()
  const speed = { x: 0, y: 0 }

  /** How far the box lies beyond its area on one axis. */
  function overshoot(axis: 'x' | 'y'): number {
    const side = axis === 'x' ? 'clientWidth' : 'clientHeight'
    const room = (area.value?.[side] ?? 0) - (element.value?.[side] ?? 0)
    return box[axis] - Math.min(Math.max(box[axis], 0), room)
  }

  function spread(): number {
    const [first, second] = fingers.values()
    return first && second ? Math.hypot(first.x - second.x, first.y - second.y) : 0
  }

  const glide = useRafFn(
    () => {
      let motion = 0
      for (const axis of ['x', 'y'] as const) {
        speed[axis] *= overshoot(axis) ? GLIDE / 2 : GLIDE
        const step = speed[axis] - overshoot(axis) * SPRING
        box[axis] += step
        motion += Math.abs(step)
      }
      if (motion < 0.05) glide.pause()
    },
    { immediate: false },
  )

  function pointerdown({ pointerId, clientX: x, clientY: y }: PointerEvent) {
    glide.pause()
    Object.assign(speed, { x: 0, y: 0 })
    element.value?.setPointerCapture(pointerId)
    fingers.set(pointerId, { x, y })
  }

  function pointermove({ pointerId, clientX: x, clientY: y }: PointerEvent) {
    const last = fingers.get(pointerId)
    if (!last) return
    const spreadBefore = spread()
    fingers.set(pointerId, { x, y })
    if (spreadBefore) {
      box.scale = Math.max(1, (box.scale * spread()) / spreadBefore)
      return
    }
    Object.assign(speed, { x: x - last.x, y: y - last.y })
    box.x += speed.x
    box.y += speed.y
    box.pushedOut = !!(overshoot('x') || overshoot('y'))
  }

  function pointerup({ pointerId }: PointerEvent) {
    fingers.delete(pointerId)
    if (!fingers.size) glide.resume()
  }

  return { box, handlers: { pointerdown, pointermove, pointerup, pointercancel: pointerup } }
}
