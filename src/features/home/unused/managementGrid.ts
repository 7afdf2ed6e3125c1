import type { UserInfo, UserReception } from '@/common/user'
import type { OrderCounts } from '@/features/orders/api'
import { GROUP, isReceptionSetUp, KIND, orderList } from '@/features/orders/routing'
import { linkTo } from '@/urls/links'

export function followupAddress(counts: OrderCounts) {
  const { toBeServeredFollowUpTradeCount: toServe, inServerFollowUpTradeCount: inService } = counts
  if (!toServe && inService) return orderList(KIND.follow, GROUP.serving)
  return orderList(KIND.follow, !toServe && counts.totalTradeFollowCount ? GROUP.all : GROUP.toServe)
}

export function mdtAddress(reception: UserReception) {
  if (!isReceptionSetUp(reception))
    return linkTo('pages/user/onlineReceive', { current: KIND.mdt, teamId: reception.inquiryTeamId })
  if (!reception.totalCount || reception.toBeServeredTotalCount) return orderList(KIND.mdt)
  return orderList(KIND.mdt, reception.inServerTotalCount ? GROUP.serving : GROUP.all)
}

/** The open orders that each entry of the grid announces. */
export function badgesOf(user: Partial<UserInfo>, counts: OrderCounts, newInquiries = 0) {
  const takesMdt = user.physician?.isAudited && isReceptionSetUp(user.userReception ?? {})
  return {
    mdt: takesMdt ? (counts.toBeServeredTotalCount ?? 0) + (counts.inServerTotalCount ?? 0) : 0,
    grwz: user.physicianWhiteList ? newInquiries : 0,
    follow: (counts.toBeServeredFollowUpTradeCount ?? 0) + (counts.inServerFollowUpTradeCount ?? 0),
    tdgl: 0,
  }
}
