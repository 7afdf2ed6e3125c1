import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { recordOf } from './useForm'
import { loadNewest, useLoader } from './useLoader'

test('who needs the newest data gets them from a load that has overtaken the first', async () => {
  const answers: ((text: string) => void)[] = []
  const load = () => new Promise<string>((resolve) => answers.push(resolve))
  const scope = effectScope()
  const loader = scope.run(() => useLoader(load, { immediate: false }))!
  const newest = loadNewest(loader)
  await Promise.resolve()
  const later = loader.reload()
  answers[0]?.('old')
  answers[1]?.('new')
  expect(await Promise.all([later, newest])).toEqual(['new', 'new'])
  scope.stop()
})

test('a decision that outlives its page is still checked against the newest data', async () => {
  const answers: ((text: string) => void)[] = []
  const scope = effectScope()
  const loader = scope.run(() => useLoader(() => new Promise<string>((resolve) => answers.push(resolve))))!
  answers[0]?.('old')
  await vi.waitFor(() => expect(loader.data).toBe('old'))
  const newest = loadNewest(loader)
  scope.stop()
  answers[1]?.('new')
  expect(await newest).toBe('new')
})

test('a check that begins after its page has closed gets its answer', async () => {
  const scope = effectScope()
  const loader = scope.run(() => useLoader(async () => 'new', { immediate: false }))!
  scope.stop()
  expect(await loader.reload()).toBe('new')
})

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
