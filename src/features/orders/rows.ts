import { momentText } from '@/common/dates'
import { copy } from '@/platform/clipboard'
import { msg } from '@/runtime/toast'
import type { Fees } from './api'
import { STAGE_COLORS } from './stage'

/** A button or link. `run` is called first; then the page `to` opens, unless `run` has returned false. */
export interface OrderAction {
  text: string
  run?(): unknown
  to?: string
  kind?: 'plain' | 'danger'
  disabled?: boolean
}

/** A line of an order's card or detail. */
export interface OrderRow {
  label: string
  value?: string
  color?: string
  /** Whether the value is cut off after two lines. */
  clamp?: boolean
  /** A grey note after the value. */
  note?: string
  links?: OrderAction[]
}

type Absent = false | '' | undefined

/** The given items without the empty ones, such as a row whose condition did not hold. */
export const withoutEmpty = <Item>(...items: (Item | Absent)[]) =>
  items.filter((item): item is Item => !!item)

export const row = (label: string, value?: string, rest?: Partial<OrderRow>): OrderRow => ({
  label,
  value,
  ...rest,
})

export const timeRow = (label: string, time?: string) => row(label, time && momentText(time))

/** A row only if there is a value. */
export const rowIf = (label: string, value?: string) => value && row(label, value)
export const timeRowIf = (label: string, time?: string) => time && timeRow(label, time)

export const joinText = (separator: string, ...parts: (string | Absent)[]) =>
  withoutEmpty(...parts).join(separator)

export const ageText = (age?: number) => (age === undefined ? undefined : `${age}岁`)

/** Copies a text to the clipboard. Its line breaks may arrive as a backslash and an "n". */
export async function copyText(text?: string) {
  if (!text) return
  msg((await copy(text.replaceAll('\\n', '\n').replaceAll('\\r', '\r'))) ? '复制成功' : '复制失败')
}

export const numberRow = (number?: string) =>
  row('订单编号', number, { links: [{ text: '复制', run: () => copyText(number) }] })

export const feeRow = (label: string, { totalFeeYuan }: Fees) =>
  row(label, totalFeeYuan && `${totalFeeYuan}元`)

const SETTLEMENT_COLORS = { None: STAGE_COLORS.awaiting, Settlemented: STAGE_COLORS.completed }

export const settlementRow = ({ settlementStatus, settlementStatusDesc }: Fees) =>
  row('费用状态', settlementStatusDesc, { color: settlementStatus && SETTLEMENT_COLORS[settlementStatus] })
