import { consultationsIn } from '../seed/consultations'
import { inquiriesIn } from '../seed/inquiries'
import { serve, type Context } from '../serve'
import { ownOrders } from './order'
import { ownPackages } from './packages'

const count = <Status>(orders: { status: Status }[], ...statuses: NoInfer<Status>[]) =>
  orders.filter(({ status }) => statuses.includes(status)).length

export function countOrders(context: Context) {
  const personal = ownOrders(inquiriesIn(context.world), context)
  const mdt = ownOrders(consultationsIn(context.world), context)
  const follow = ownPackages(context)
  return {
    initInquiryTradeCount: count(personal, 'Init'),
    confirmInquiryTradeCount: count(personal, 'Confirm'),
    totalInquiryTradeCount: personal.length,
    toBeServeredTotalCount: count(mdt, 'ToBeServered'),
    inServerTotalCount: count(mdt, 'InServer', 'WaitFillInReport'),
    totalMdtTradeCount: mdt.length,
    toBeServeredFollowUpTradeCount: count(follow, 'WaitService', 'ToBeServered'),
    inServerFollowUpTradeCount: count(follow, 'InServer'),
    totalTradeFollowCount: follow.length,
  }
}

export const orderCounts = serve({ '/trade/mdt/count': (_, context) => ({ data: countOrders(context) }) })
