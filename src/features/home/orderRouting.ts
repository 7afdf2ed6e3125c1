import { ignoreNetworkError, request } from '@/common/httpClient'
import type { UserReception } from '@/common/user'
import type { OrderCounts } from '@/features/orders/api'
import { urls } from '@/urls/builders'
import { linkTo } from '@/urls/links'

export const KIND = { personal: 0, mdt: 1, followup: 2 }
export const STATUS = { toServe: 0, inService: 1, all: 2 }

export const orderList = (current2?: number, current?: number, teamId?: string) =>
  linkTo('pages/order/list', { current2, current, teamId: teamId || undefined })

export const isReceptionSetUp = (reception: UserReception) =>
  !!reception.esignStatus && !!reception.receptionAmountYuan

/** Opening the MDT orders puts out the mark that announced a new one. */
export function clearNewOrderMark(reception: UserReception) {
  if (isReceptionSetUp(reception) && reception.showHpoct)
    void request('/user/clearHomePageOnlineConsultation', {}).catch(ignoreNetworkError)
}

export function personalOrders(reception: UserReception) {
  const { inquiryTeamId, totalTradeCount = 0, totalCount = 0 } = reception
  if (!inquiryTeamId) return urls.onlineReceive(0)
  if (totalTradeCount === totalCount || reception.initInquiryTradeCount) return orderList()
  return orderList(KIND.personal, reception.confirmInquiryTradeCount ? STATUS.inService : STATUS.all)
}

function mdtOrders(reception: UserReception) {
  if (!isReceptionSetUp(reception)) return orderList(KIND.mdt, STATUS.all, reception.inquiryTeamId)
  const onlyInService =
    reception.totalCount && !reception.toBeServeredTotalCount && reception.inServerTotalCount
  return orderList(KIND.mdt, onlyInService ? STATUS.inService : STATUS.all)
}

function followupOrders(counts: OrderCounts) {
  const onlyInService = counts.inServerFollowUpTradeCount && !counts.toBeServeredFollowUpTradeCount
  return orderList(KIND.followup, onlyInService ? STATUS.inService : STATUS.all)
}

/** The kind of order that a shortcut names. It counts only at the very end of the target. */
export const orderKindOf = (target: string) => Number(/current2=([012])$/.exec(target)?.[1] ?? NaN)

/** The order list on the status tab that fits the doctor's open orders of that kind. */
export function ordersOfKind(kind: number, reception: UserReception, counts: OrderCounts) {
  if (kind === KIND.personal) return personalOrders(reception)
  if (kind === KIND.mdt) return mdtOrders(reception)
  return kind === KIND.followup ? followupOrders(counts) : orderList()
}
