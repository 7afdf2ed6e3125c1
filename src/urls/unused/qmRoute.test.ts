import { expect, test, vi } from 'vitest'
import { parseAddress } from '@/runtime/address'
import { openPage } from '@/runtime/navigation'
import { qmRoute } from './qmRoute'

vi.mock('@/runtime/navigation')

test('parameters join a query that is there, and a link among them arrives whole', () => {
  const src = 'https://example.com/a?b=1&c=%20#d'
  qmRoute({ url: 'pages/webview?title=指南', params: { src, ids: [1, 2] } })
  const { route, query } = parseAddress(vi.mocked(openPage).mock.lastCall?.[0] ?? '')
  expect([route, query]).toEqual(['pages/webview', { title: '指南', src, ids: '[1,2]' }])
})
