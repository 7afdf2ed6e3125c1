import { expect, test, vi } from 'vitest'
import { exchange } from '@/platform/http'
import { storage } from '../storage'
import { request } from './httpClient'

vi.mock('@/platform/http', async (original) => ({ ...(await original<object>()), exchange: vi.fn() }))

test.each([
  ['the same doctor', 'a', 'a', true],
  ['the next one, as from another tab', 'a', 'b', false],
  ['nobody, once the doctor has signed out', 'a', undefined, false],
  ['whoever has just signed in', undefined, 'a', true],
])('a reply reaches %s', async (_, before, after, isHeard) => {
  storage.set('token', before)
  vi.mocked(exchange).mockImplementation(async () => {
    storage.set('token', after)
    return { status: 200, traceId: null, text: '{"success":true}', isRedirect: false }
  })
  const reply = await request('/user/current-get').catch(() => undefined)
  expect(!!reply).toBe(isHeard)
})
