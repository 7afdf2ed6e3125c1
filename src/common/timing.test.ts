import { afterEach, beforeEach, expect, it, vi } from 'vitest'
import { createTiming } from './timing'
import { createTapTest } from './unused/tap'

beforeEach(() => void vi.useFakeTimers())
afterEach(() => void vi.useRealTimers())

it('drops every throttled call until the first one has waited', () => {
  const { throttle } = createTiming()
  const ran: string[] = []
  throttle(() => ran.push('first'))
  vi.advanceTimersByTime(999)
  throttle(() => ran.push('dropped'), 300)
  vi.advanceTimersByTime(1)
  throttle(() => ran.push('trailing'), 300, false)
  expect(ran).toEqual(['first'])
  vi.advanceTimersByTime(300)
  expect(ran).toEqual(['first', 'trailing'])
})

it('runs only the last debounced action, which an earlier caller cannot call off', () => {
  const { debounce } = createTiming()
  const ran: string[] = []
  const callOff = debounce(() => ran.push('first'), 300)
  debounce(() => ran.push('second'))
  callOff()
  vi.advanceTimersByTime(800)
  expect(ran).toEqual(['second'])
})

it.each([
  [100, 49, 49, 1],
  [101, 0, 0, 0],
  [10, 50, 0, 0],
  [10, 0, -50, 0],
])('a touch of %i ms that moves by %i, %i makes %i taps', (time, x, y, taps) => {
  const at = (clientX: number, clientY: number) =>
    ({ changedTouches: [{ clientX, clientY }] }) as unknown as TouchEvent
  const { touchstart, touchend } = createTapTest()
  const action = vi.fn()
  touchstart(at(0, 0))
  vi.advanceTimersByTime(time)
  touchend(at(x, y), action)
  expect(action).toHaveBeenCalledTimes(taps)
})
