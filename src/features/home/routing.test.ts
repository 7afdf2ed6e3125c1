import { expect, it } from 'vitest'
import type { UserReception } from '@/common/user'
import { parseAddress } from '@/runtime/address'
import { areasOf } from './dashboard/backlog'
import { orderKindOf, ordersOfKind } from './orderRouting'
import { addressOfPushedLink, addressOfTarget } from './targets'

const SET_UP = { esignStatus: true, receptionAmountYuan: 300 }
const CLINIC = { inquiryTeamId: 'c', totalTradeCount: 3, totalCount: 1 }

it.each<[string, UserReception, string]>([
  ['current2=0', {}, 'user/onlineReceive?current=0'],
  ['current2=0', { ...CLINIC, confirmInquiryTradeCount: 1 }, 'order/list?current2=0&current=1'],
  ['current2=0', CLINIC, 'order/list?current2=0&current=2'],
  ['current2=0', { ...CLINIC, initInquiryTradeCount: 1 }, 'order/list'],
  ['current2=1', CLINIC, 'order/list?current2=1&current=2&teamId=c'],
  ['current2=1', { ...SET_UP, totalCount: 1, inServerTotalCount: 1 }, 'order/list?current2=1&current=1'],
  ['current2=2', {}, 'order/list?current2=2&current=2'],
  ['current2=1&x=1', SET_UP, 'order/list'],
])('the order shortcut with %s and %o opens %s', (query, reception, address) => {
  expect(ordersOfKind(orderKindOf(`/pages/order/list?${query}`), reception, {})).toBe(`/pages/${address}`)
})

it('a web address arrives whole, and a link to our own site is a route', () => {
  const src = 'https://news.example/a?b=1&c=50%'
  expect(parseAddress(addressOfTarget(src, '100%') ?? '').query).toEqual({ src, title: '100%' })
  expect(parseAddress(addressOfPushedLink(src, 'own.example')).query).toEqual({ src })
  expect(addressOfPushedLink('https://own.example/pages/news/list?id=1', 'own.example')).toBe(
    '/pages/news/list?id=1',
  )
})

it.each([
  [[0, 0, 4], [2, 0], 2],
  [[0, 3, 4], [1, 2], 1],
  [[0, 0, 0], [0, 1], 0],
])('daily counts %o show the tabs %o, and the heading opens tab %i', (counts, tabs, first) => {
  const dataTotalList = counts.map((count, at) => ({ count, sort: at + 1 }))
  const [area] = areasOf({ consultation: { backlogState: 'Filing' }, daily: { dataTotalList } })
  const tabOf = (address = '') => Number(parseAddress(address).query.current ?? 0)
  expect([area?.cells.map((cell) => tabOf(cell.address)), tabOf(area?.address)]).toEqual([tabs, first])
})
