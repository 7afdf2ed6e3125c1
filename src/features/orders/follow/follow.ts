import { momentText } from '@/common/dates'
import { request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { isUnchanged } from '@/composables/unchanged'
import type { Screen } from '@/composables/useScreen'
import { nameOf } from '@/features/patients/namesOf'
import type { FollowOrder } from '../api'
import { feeRow, joinText, numberRow, withoutEmpty, row, settlementRow, timeRow, timeRowIf } from '../rows'
import { isCancelled, STAGE_COLORS, wasCompleted } from '../stage'

/** Whether the order is paid, but its period has not begun. */
const isAhead = ({ status }: FollowOrder) => status === 'ToBeServered' || status === 'WaitService'

export const isQueuedRenewal = ({ status, isRenewalTrade }: FollowOrder) =>
  status === 'WaitService' && isRenewalTrade

export function followCardRows(order: FollowOrder) {
  const { status, payment, predictEndDate } = order
  const daysLeft = order.followupTradeProgress?.remainderServiceDays
  const times = {
    Init: [timeRowIf('付款时间：', payment?.payCompleteTime)],
    ToBeServered: [timeRowIf('付款时间：', payment?.payCompleteTime)],
    WaitService: [
      timeRowIf('续费时间：', payment?.payCompleteTime),
      timeRowIf('开始时间：', order.predictBeginDate),
      timeRowIf('结束时间：', predictEndDate),
    ],
    InServer: [
      timeRowIf('生效时间：', order.confirmDate),
      row('到期时间：', predictEndDate?.slice(0, 10), {
        note: daysLeft === undefined ? '' : `${daysLeft}天后到期`,
      }),
    ],
    Completed: [timeRow('完成时间：', order.endDate)],
    Cancel: [timeRow('取消时间：', order.cancelTime)],
  }
  return withoutEmpty(
    row('订单编号：', order.tradeNo),
    ...(status && status in times ? times[status as keyof typeof times] : []),
    feeRow('订单金额：', order),
    status === 'Cancel' && row('取消原因：', order.cancelReason),
  )
}

export function followTimeLine(order: FollowOrder) {
  const line = (label: string, time?: string) => `${label}：${momentText(time) || '--'}`
  if (isAhead(order)) return line('付款时间', order.payment?.payCompleteTime)
  if (isCancelled(order.status)) return line('取消时间', order.cancelTime)
  if (order.status === 'InServer') return line('服务包生效时间', order.confirmDate)
  return order.status === 'Completed' ? line('服务包结束时间', order.predictEndDate) : undefined
}

export function packageRows({ status, followupTradeProgress: progress }: FollowOrder) {
  const running = status === 'InServer'
  if (!progress || !(running || status === 'Completed')) return []
  const { residueDays = 0, totalServiceDays = 0, remainderServiceDays = 0 } = progress
  return [
    running
      ? row('服务时长', `已服务${residueDays}天`, { color: STAGE_COLORS.serving })
      : row('服务时长', `${residueDays}天`),
    row(
      '服务包套餐',
      joinText('', `随访服务包${totalServiceDays}天`, running && `（剩余${remainderServiceDays}天）`),
    ),
  ]
}

export function followOrderRows(order: FollowOrder) {
  const cancelled = isCancelled(order.status)
  return withoutEmpty(
    numberRow(order.tradeNo),
    timeRow('付款时间', order.payment?.payCompleteTime),
    isAhead(order) && timeRowIf('预计开始时间', order.predictBeginDate),
    isAhead(order) && timeRowIf('预计结束时间', order.predictEndDate),
    wasCompleted(order.status) && timeRow('完成时间', order.endDate),
    cancelled && timeRowIf('生效时间', order.confirmDate),
    cancelled && timeRow('取消时间', order.cancelTime),
    cancelled && row('取消原因', order.cancelReason),
    order.status !== 'Cancel' && settlementRow(order),
  )
}

async function readStatus(tradeId: string) {
  const reply = await request('/trade/unify-detail', { tradeId })
  return reply.success && reply.data?.status
}

type Shown = Pick<FollowOrder, 'tradeId' | 'status'>

/**
 * Whether orders still have the status in which the doctor saw them. An order that was listed without a status was
 * unconfirmed.
 */
async function areAsShown(orders: Shown[]) {
  const areUnchanged = await Promise.all(
    orders.map(({ tradeId, status = 'ToBeServered' }) => isUnchanged(status, readStatus(tradeId))),
  )
  return areUnchanged.every(Boolean)
}

/** Asks the doctor, then confirms the order. Resolves with whether the server has confirmed it. */
export async function confirmFollowOrder(
  order: FollowOrder,
  { ask, tellDone }: Pick<Screen, 'ask' | 'tellDone'>,
) {
  const { tradeId, status, patient, isRenewalTrade } = order
  const content = `是否确认订单？\n${nameOf(patient)}的${isRenewalTrade ? '续费' : ''}订单`
  if (!(await ask({ title: '提示', content, confirmText: '确认' }))) return false
  if (!(await areAsShown([{ tradeId, status }]))) return false
  const { success } = await write('/trade/action', { tradeId, actionType: 'Confirm' })
  if (success) tellDone('确认成功')
  return success
}

export async function refuseFollowOrders(
  orders: Shown[],
  refuseReason: string,
  { tellDone }: Pick<Screen, 'tellDone'>,
) {
  if (!(await areAsShown(orders))) return false
  const ids = orders.map(({ tradeId }) => tradeId)
  const named =
    ids.length > 1 ? { tradeId: null, tradeIds: ids } : { tradeId: ids[0] ?? null, tradeIds: null }
  const { success } = await write('/trade/action', { ...named, actionType: 'Refuse', refuseReason })
  if (success) tellDone('拒绝成功')
  return success
}
