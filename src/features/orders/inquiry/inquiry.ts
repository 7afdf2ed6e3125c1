import dayjs from 'dayjs'
import { hospitalTime, momentText } from '@/common/dates'
import { toneColors } from '@/components/tone'
import { unsentRecordProgress, prescriptionProgress } from '@/features/prescriptions/progress'
import { linkTo } from '@/urls/links'
import type { InquiryStatus, Trade } from '../api'
import {
  feeRow,
  joinText,
  numberRow,
  withoutEmpty,
  row,
  rowIf,
  settlementRow,
  timeRow,
  timeRowIf,
  type OrderAction,
} from '../rows'

interface StatusWords {
  cardTime: [label: string, field: 'paymentCompleteTime' | 'confirmDate' | 'endDate' | 'cancelTime']
  detailTime: string
  button: string
}

const WORDS: Partial<Record<InquiryStatus, StatusWords>> = {
  Init: { cardTime: ['付款时间：', 'paymentCompleteTime'], detailTime: '付款时间', button: '去接诊' },
  Confirm: { cardTime: ['开始交流：', 'confirmDate'], detailTime: '开始交流时间', button: '进入问诊' },
  DoctorComplete: { cardTime: ['问诊结束：', 'endDate'], detailTime: '接诊结束时间', button: '查看交流记录' },
  Cancel: { cardTime: ['取消时间：', 'cancelTime'], detailTime: '取消时间', button: '查看交流记录' },
}

const wordsOf = ({ status }: Trade) => status && WORDS[status]

export function inquiryCardRows(order: Trade) {
  const [label, field] = wordsOf(order)?.cardTime ?? ['问诊时间：', 'createTime']
  const { text, tone = 'neutral', step } = prescriptionProgress(order) ?? {}
  return withoutEmpty(
    row('订单编号：', order.outTradeNo),
    row('病情描述：', order.patientMedicalAdvice?.chiefComplaint, { clamp: true }),
    timeRow(label, order[field]),
    feeRow('问诊金额：', order),
    // The prescription's row, if the doctor still has to do something about the prescription.
    step && row('线上处方：', text, { color: toneColors(tone).strong }),
  )
}

export function statusTimeLine(order: Trade) {
  const label = wordsOf(order)?.detailTime
  const time = joinText(' ', order.showDate, order.showDateDayOfWeek, order.showDateHour)
  return label ? `${label}：${time}` : `问诊时间：${momentText(order.createTime) || '--'}`
}

/** The button that opens the chat of an inquiry. After the inquiry has ended, the chat opens read-only. */
export function chatAction(order: Trade): OrderAction | undefined {
  const text = wordsOf(order)?.button
  const isOver = order.status === 'DoctorComplete'
  const to = linkTo('pages/inquiry/index', {
    team_id: order.teamId,
    patient_id: order.patientId,
    source: 'order',
    hideFooter: isOver ? 'hideFooter' : undefined,
  })
  return text ? { text, kind: isOver ? 'plain' : undefined, to } : undefined
}

/**
 * How long the inquiry has lasted, in words. `now` is the server's time in seconds, so a wrong clock on the phone does
 * not matter.
 */
export function durationText({ status, confirmDate, updateTime }: Trade, now?: number) {
  const secondOf = (time?: string) => dayjs(time ?? null).unix()
  const span =
    (status === 'Confirm' ? hospitalTime((now ?? NaN) * 1000).unix() : secondOf(updateTime)) -
    secondOf(confirmDate)
  if (span > 0 && span < 60) return '--'
  const minutes = span > 0 ? Math.floor(span / 60) : 0
  const [days, hours] = [Math.floor(minutes / 1440), Math.floor(minutes / 60) % 24]
  return joinText('', days > 0 && `${days}天`, hours > 0 && `${hours}小时`, `${minutes % 60}分钟`)
}

const pictureLink = (tradeId: string, type: 'advice' | 'prescription'): OrderAction => ({
  text: '查看详情',
  to: linkTo('pages/order/report-detail', { tradeId, type }),
})

function recordRow(order: Trade) {
  const { id, fiveRounds, medicalRecordPngOssUrl } = order
  const ending = unsentRecordProgress(order)
  if (ending) return row('门诊病历', ending.text, { links: withoutEmpty(ending.step) })
  if (!fiveRounds) return row('门诊病历')
  if (medicalRecordPngOssUrl) return row('门诊病历', '已开具', { links: [pictureLink(id, 'advice')] })
  const to = linkTo('pages/inquiry/finish-inquiry', { tradeId: id, source: 'orderDetail' })
  return row('门诊病历', '待开具', { links: [{ text: '填写病历', to }] })
}

function prescriptionRow(order: Trade) {
  const { prescription, showStatusDesc } = order
  const { text = showStatusDesc, step } = prescriptionProgress(order) ?? {}
  const links = withoutEmpty<OrderAction>(
    prescription?.posterPdfUrl && pictureLink(prescription.id, 'prescription'),
    step,
  )
  return row('线上处方', text, { links })
}

export function inquiryInfoRows(order: Trade, now?: number) {
  const reason = order.prescription?.rejectReason
  return withoutEmpty(
    row('问诊时长', joinText('', durationText(order, now), order.status === 'Confirm' && '(进行中)')),
    recordRow(order),
    prescriptionRow(order),
    reason && row('失败原因', reason, { color: 'var(--color-danger)' }),
  )
}

export const inquiryOrderRows = (order: Trade) =>
  withoutEmpty(
    numberRow(order.outTradeNo),
    timeRow('付款时间', order.paymentCompleteTime),
    timeRowIf('问诊结束时间', order.endDate),
    timeRowIf('取消时间', order.cancelTime),
    order.status !== 'Cancel' && order.status !== 'AutoCancel' && settlementRow(order),
    rowIf('取消原因', order.cancelReason),
  )
