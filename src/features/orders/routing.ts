import { ignoreNetworkError } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { UserReception } from '@/common/user'
import type { OrderCounts } from '@/features/orders/api'
import { linkTo } from '@/urls/links'

/** The three kinds of order, by their index among the tabs of the order list and of the reception settings. */
export const ORDER_KIND = { personal: 0, mdt: 1, follow: 2 }

/** The three status tabs of the order list, by index. */
export const STATUS_TAB = { toServe: 0, serving: 1, all: 2 }

export const orderListAddress = (current2?: number, current?: number, teamId?: string) =>
  linkTo('pages/order/list', { current2, current, teamId: teamId || undefined })

export const isReceptionSetUp = (reception: UserReception) =>
  !!reception.esignStatus && !!reception.receptionAmountYuan

/** Removes the badge for a new MDT order, once the doctor opens these orders. */
export function clearNewOrderMark(reception: UserReception) {
  if (isReceptionSetUp(reception) && reception.showHpoct)
    void write('/user/clearHomePageOnlineConsultation', {}).catch(ignoreNetworkError)
}

export function personalOrdersAddress(reception: UserReception) {
  const { inquiryTeamId, totalTradeCount = 0, totalCount = 0 } = reception
  if (!inquiryTeamId) return linkTo('pages/user/onlineReceive', { current: ORDER_KIND.personal })
  if (totalTradeCount === totalCount || reception.initInquiryTradeCount) return orderListAddress()
  return orderListAddress(
    ORDER_KIND.personal,
    reception.confirmInquiryTradeCount ? STATUS_TAB.serving : STATUS_TAB.all,
  )
}

function mdtOrders(reception: UserReception) {
  if (!isReceptionSetUp(reception))
    return orderListAddress(ORDER_KIND.mdt, STATUS_TAB.all, reception.inquiryTeamId)
  const onlyInService =
    reception.totalCount && !reception.toBeServeredTotalCount && reception.inServerTotalCount
  return orderListAddress(ORDER_KIND.mdt, onlyInService ? STATUS_TAB.serving : STATUS_TAB.all)
}

function followupOrders(counts: OrderCounts) {
  const onlyInService = counts.inServerFollowUpTradeCount && !counts.toBeServeredFollowUpTradeCount
  return orderListAddress(ORDER_KIND.follow, onlyInService ? STATUS_TAB.serving : STATUS_TAB.all)
}

/**
 * The kind of order that the address in a shortcut names, as a number of `ORDER_KIND`. It counts only at the very end
 * of the address.
 */
export const orderKindOf = (target: string) => Number(/current2=([012])$/.exec(target)?.[1] ?? NaN)

/** The address of the order list, on the status tab that fits the doctor's open orders of one kind. */
export function ordersOfKindAddress(kind: number, reception: UserReception, counts: OrderCounts) {
  if (kind === ORDER_KIND.personal) return personalOrdersAddress(reception)
  if (kind === ORDER_KIND.mdt) return mdtOrders(reception)
  return kind === ORDER_KIND.follow ? followupOrders(counts) : orderListAddress()
}

/** The address of the order list, on the tabs of the most urgent orders that there are. */
export function mostUrgentOrdersAddress(reception: UserReception = {}) {
  const { totalTradeCount = 0, totalCount = 0 } = reception
  const tabs = [
    [reception.initInquiryTradeCount, ORDER_KIND.personal, STATUS_TAB.toServe],
    [reception.toBeServeredTotalCount, ORDER_KIND.mdt, STATUS_TAB.toServe],
    [reception.confirmInquiryTradeCount, ORDER_KIND.personal, STATUS_TAB.serving],
    [reception.inServerTotalCount, ORDER_KIND.mdt, STATUS_TAB.serving],
    [totalTradeCount - totalCount, ORDER_KIND.personal, STATUS_TAB.all],
    [totalCount, ORDER_KIND.mdt, STATUS_TAB.all],
  ]
  const [, kind = ORDER_KIND.personal, status = STATUS_TAB.toServe] = tabs.find(([count]) => count) ?? []
  return orderListAddress(kind, status)
}

const OPEN_ORDERS = [
  'toBeServeredTotalCount',
  'inServerTotalCount',
  'initInquiryTradeCount',
  'confirmInquiryTradeCount',
  'toBeServeredFollowUpTradeCount',
  'inServerFollowUpTradeCount',
] as const

export const openOrderCount = (counts: OrderCounts = {}) =>
  OPEN_ORDERS.reduce((sum, name) => sum + (counts[name] ?? 0), 0)
