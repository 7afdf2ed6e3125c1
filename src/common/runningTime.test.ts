import { expect, test, vi } from 'vitest'
import { effectScope, watchEffect } from 'vue'
import { dateFormat, imDateFormat } from './dates'

test('an age is drawn anew with each minute, a time in a chat only with the day', async () => {
  vi.useFakeTimers({ now: new Date('2025-03-09T23:50:30+08:00') })
  const written = Date.now()
  const drawn: Record<'list' | 'chat', string[]> = { list: [], chat: [] }
  const scope = effectScope()
  scope.run(() => {
    watchEffect(() => void drawn.list.push(dateFormat(written)))
    watchEffect(() => void drawn.chat.push(imDateFormat(written)))
  })
  await vi.advanceTimersByTimeAsync(3 * 60_000)
  expect(drawn).toEqual({ list: ['刚刚', '刚刚', '1分钟前', '2分钟前'], chat: ['23:50'] })
  await vi.advanceTimersByTimeAsync(7 * 60_000)
  expect(drawn.list.at(-1)).toBe('9分钟前')
  expect(drawn.chat).toEqual(['23:50', '03-09 23:50'])
  scope.stop()
  vi.useRealTimers()
})
