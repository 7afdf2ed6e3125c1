import { ignoreNetworkError, write } from '@/common/server/httpClient'
import type { UserReception } from '@/common/user'
import type { OrderCounts } from '@/features/orders/api'
import { linkTo } from '@/urls/links'

/** The order list's kind tabs, by index. The reception settings have the same three. */
export const KIND = { personal: 0, mdt: 1, follow: 2 }

/** Its status tabs. */
export const GROUP = { toServe: 0, serving: 1, all: 2 }

export const orderList = (current2?: number, current?: number, teamId?: string) =>
  linkTo('pages/order/list', { current2, current, teamId: teamId || undefined })

export const isReceptionSetUp = (reception: UserReception) =>
  !!reception.esignStatus && !!reception.receptionAmountYuan

/** Opening the MDT orders puts out the mark that announced a new one. */
export function clearNewOrderMark(reception: UserReception) {
  if (isReceptionSetUp(reception) && reception.showHpoct)
    void write('/user/clearHomePageOnlineConsultation', {}).catch(ignoreNetworkError)
}

export function personalOrders(reception: UserReception) {
  const { inquiryTeamId, totalTradeCount = 0, totalCount = 0 } = reception
  if (!inquiryTeamId) return linkTo('pages/user/onlineReceive', { current: KIND.personal })
  if (totalTradeCount === totalCount || reception.initInquiryTradeCount) return orderList()
  return orderList(KIND.personal, reception.confirmInquiryTradeCount ? GROUP.serving : GROUP.all)
}

function mdtOrders(reception: UserReception) {
  if (!isReceptionSetUp(reception)) return orderList(KIND.mdt, GROUP.all, reception.inquiryTeamId)
  const onlyInService =
    reception.totalCount && !reception.toBeServeredTotalCount && reception.inServerTotalCount
  return orderList(KIND.mdt, onlyInService ? GROUP.serving : GROUP.all)
}

function followupOrders(counts: OrderCounts) {
  const onlyInService = counts.inServerFollowUpTradeCount && !counts.toBeServeredFollowUpTradeCount
  return orderList(KIND.follow, onlyInService ? GROUP.serving : GROUP.all)
}

/** The kind of order that a shortcut names. It counts only at the very end of the target. */
export const orderKindOf = (target: string) => Number(/current2=([012])$/.exec(target)?.[1] ?? NaN)

/** The order list on the status tab that fits the doctor's open orders of that kind. */
export function ordersOfKind(kind: number, reception: UserReception, counts: OrderCounts) {
  if (kind === KIND.personal) return personalOrders(reception)
  if (kind === KIND.mdt) return mdtOrders(reception)
  return kind === KIND.follow ? followupOrders(counts) : orderList()
}

/** The order list on the tabs of the most urgent orders that there are. */
export function mostUrgentOrders(reception: UserReception = {}) {
  const { totalTradeCount = 0, totalCount = 0 } = reception
  const tabs = [
    [reception.initInquiryTradeCount, KIND.personal, GROUP.toServe],
    [reception.toBeServeredTotalCount, KIND.mdt, GROUP.toServe],
    [reception.confirmInquiryTradeCount, KIND.personal, GROUP.serving],
    [reception.inServerTotalCount, KIND.mdt, GROUP.serving],
    [totalTradeCount - totalCount, KIND.personal, GROUP.all],
    [totalCount, KIND.mdt, GROUP.all],
  ]
  const [, kind = KIND.personal, status = GROUP.toServe] = tabs.find(([count]) => count) ?? []
  return orderList(kind, status)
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
