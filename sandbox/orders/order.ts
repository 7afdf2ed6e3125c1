import dayjs from 'dayjs'
import type { UserInfo } from '@/common/user'
import type { Fees } from '@/features/orders/api'
import { dateText, weekdayText } from '../seed/dates'
import type { StoredOrder } from '../seed/orders'
import { memberOf } from '../seed/teams'
import { requireRow, refuse, type Context } from '../serve'

// Functions for all three kinds of order: inquiries, consultations and packages.

/** Fen as a yuan text. */
export const yuan = (fen = 0) => (fen / 100).toFixed(2)

export const secondsUntil = (moment: number) => Math.max(0, Math.ceil((moment - Date.now()) / 1000))

/** A moment's day, weekday and time, such as "2025-03-09", "周日", "14:05". */
export const dayParts = (moment: number) =>
  [dateText(moment), weekdayText(moment), dayjs(moment).format('HH:mm')] as const

/** The doctor's income in fen, after the platform's fifth. */
export const incomeOf = ({ fee }: StoredOrder) => Math.round(fee * 0.8)

/** An order is settled in the month after its end. */
export const isSettled = ({ endedAt, cancelledAt }: StoredOrder) =>
  !cancelledAt && !!endedAt && dayjs(endedAt).isBefore(dayjs(), 'month')

export const feesOf = (order: StoredOrder): Fees => ({
  totalFeeYuan: yuan(order.fee),
  personalAmountYuan: yuan(order.cancelledAt ? 0 : incomeOf(order)),
  settlementStatus: isSettled(order) ? 'Settlemented' : 'None',
  settlementStatusDesc: isSettled(order) ? '已结算' : '未结算',
})

/** The orders placed with the caller's teams, the latest first. */
export const ownOrders = <Order extends StoredOrder>(orders: Order[], { world, user }: Context) =>
  orders.filter(({ teamId }) => memberOf(world, teamId, user.id)).sort((a, b) => b.paidAt - a.paidAt)

export const isReviewer = ({ role }: UserInfo) => role === 'Pharmacist' || role === 'Dispense'

/** The order with that id. Refuses a caller who is neither in its team nor a reviewer of prescriptions. */
export function ownOrder<Order extends StoredOrder>(
  orders: Order[],
  id: string | undefined,
  context: Context,
) {
  const order = requireRow(orders, id)
  const maySee = isReviewer(context.user) || memberOf(context.world, order.teamId, context.user.id)
  return maySee ? order : refuse(-403, '无权查看该订单')
}
