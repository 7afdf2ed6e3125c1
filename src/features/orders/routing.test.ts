import { expect, it } from 'vitest'
import type { UserReception } from '@/common/user'
import { mostUrgentOrdersAddress, orderKindOf, ordersOfKindAddress } from './routing'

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
  expect(ordersOfKindAddress(orderKindOf(`/pages/order/list?${query}`), reception, {})).toBe(
    `/pages/${address}`,
  )
})

it.each<[UserReception, string]>([
  [{}, 'current2=0&current=0'],
  [{ toBeServeredTotalCount: 1, confirmInquiryTradeCount: 2 }, 'current2=1&current=0'],
  [{ totalTradeCount: 3, totalCount: 1 }, 'current2=0&current=2'],
  [{ totalTradeCount: 3, totalCount: 3 }, 'current2=1&current=2'],
])('orders %j open at %s', (reception, query) => {
  expect(mostUrgentOrdersAddress(reception)).toBe(`/pages/order/list?${query}`)
})
