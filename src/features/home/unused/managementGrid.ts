import type { UserInfo, UserReception } from '@/common/user'
import type { OrderCounts } from '@/features/orders/api'
import { STATUS_TAB, isReceptionSetUp, ORDER_KIND, orderListAddress } from '@/features/orders/routing'
import { linkTo } from '@/urls/links'

export function followupAddress(counts: OrderCounts) {
  const { toBeServeredFollowUpTradeCount: toServe, inServerFollowUpTradeCount: inService } = counts
  if (!toServe && inService) return orderListAddress(ORDER_KIND.follow, STATUS_TAB.serving)
  return orderListAddress(
    ORDER_KIND.follow,
    !toServe && counts.totalTradeFollowCount ? STATUS_TAB.all : STATUS_TAB.toServe,
  )
}

export function mdtAddress(reception: UserReception) {
  if (!isReceptionSetUp(reception))
    return linkTo('pages/user/onlineReceive', { current: ORDER_KIND.mdt, teamId: reception.inquiryTeamId })
  if (!reception.totalCount || reception.toBeServeredTotalCount) return orderListAddress(ORDER_KIND.mdt)
  return orderListAddress(ORDER_KIND.mdt, reception.inServerTotalCount ? STATUS_TAB.serving : STATUS_TAB.all)
}

/** The number on the badge of each entry in the grid, mostly of open orders. */
export function badgesOf(user: Partial<UserInfo>, counts: OrderCounts, newInquiries = 0) {
  const takesMdt = user.physician?.isAudited && isReceptionSetUp(user.userReception ?? {})
  return {
    mdt: takesMdt ? (counts.toBeServeredTotalCount ?? 0) + (counts.inServerTotalCount ?? 0) : 0,
    grwz: user.physicianWhiteList ? newInquiries : 0,
    follow: (counts.toBeServeredFollowUpTradeCount ?? 0) + (counts.inServerFollowUpTradeCount ?? 0),
    tdgl: 0,
  }
}
