import { expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { loadNewest, useLoader } from './useLoader'

test('who needs the newest data gets them from the load that has overtaken his own', async () => {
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
