import { expect, test, vi } from 'vitest'
import { request } from '@/common/server/httpClient'
import { messagesAfter } from './newestMessages'

vi.mock('@/common/server/httpClient')

test('a hundred missed messages come with a few calls, in order, also if one arrives meanwhile', async () => {
  const messages = Array.from({ length: 300 }, (_, at) => ({ id: `${at}`, createTimestamps: at }))
  vi.mocked(request).mockImplementation((_, body) => {
    const { page, size } = body as unknown as { page: number; size: number }
    const list = messages.toReversed().slice((page - 1) * size, page * size)
    if (messages.length === 300) messages.push({ id: '300', createTimestamps: 300 })
    return Promise.resolve({ success: true, list, total: { total_page: 300 / size } }) as never
  })
  expect(await messagesAfter(199, 'room')).toEqual(messages.slice(200))
  expect(vi.mocked(request).mock.calls.length).toBeLessThan(5)
})
