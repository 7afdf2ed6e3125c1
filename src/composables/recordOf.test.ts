import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { recordOf } from './recordOf'
import { useLoader } from './useLoader'

test('a record that two ask for at once is read twice, not over and over', async () => {
  vi.useFakeTimers()
  const load = vi.fn(() => new Promise<string>((come) => setTimeout(() => come('stored'), 100)))
  const scope = effectScope()
  const record = scope.run(() => recordOf(useLoader(load, { immediate: false }), (stored) => [stored]))
  const first = record?.reload()
  await vi.advanceTimersByTimeAsync(50)
  const second = record?.reload()
  await vi.advanceTimersByTimeAsync(1000)
  scope.stop()
  expect(await Promise.all([first, second])).toEqual([['stored'], ['stored']])
  expect(load).toHaveBeenCalledTimes(2)
  vi.useRealTimers()
})
