import { formatDate } from '@/common/dates'
import type { BillItem, BusinessType, SubBill, UserBill } from './api'

export const BUSINESS_TABS: { name: string; types: BusinessType[] }[] = [
  { name: '全部', types: [] },
  { name: '个人问诊', types: ['Inquiry'] },
  { name: 'MDT问诊', types: ['Mdt'] },
  { name: '随访服务包', types: ['Followup'] },
  { name: '患者全程管理公益计划', types: ['Project'] },
]

export const monthText = (billPeriod?: string) => formatDate(billPeriod, 'YYYY年MM月')

export const isCancelled = (item: BillItem) =>
  item.billItemType === 'Refund' || item.settlementStatus === 'Returned'

/** The amount of an entry in the bill list, with its sign and look. */
export function amountOf({
  settlementStatus,
  billItemType,
  incomeAmountYuan = '--',
  refundAmountYuan = '--',
}: BillItem) {
  if (settlementStatus === 'Returned') return { text: `+ ${refundAmountYuan}`, look: 'cancelled' }
  return billItemType === 'Income'
    ? { text: `+${incomeAmountYuan}`, look: 'income' }
    : { text: incomeAmountYuan, look: 'refund' }
}

/** The business type that stands for the whole bill. */
export const WHOLE_BILL = 'All'

export const isSplit = (bill?: UserBill) => bill?.billVersion === 'V2'

/** The parts and the totals of a bill that show for a business type. An older bill is always shown whole. */
export function shareOf(bill: UserBill | undefined, businessType: string) {
  const parts = bill?.subBillList ?? []
  if (!isSplit(bill) || businessType === WHOLE_BILL) return { parts, totals: bill }
  const chosen = parts.filter(({ subBusinessType }) => subBusinessType === businessType)
  return { parts: chosen, totals: chosen[0] }
}

/** The title for a part of a bill from before "V2". */
export const olderPartTitle = ({ subBusinessType }: SubBill) =>
  subBusinessType === 'Project' ? '公益活动补贴' : '问诊收入'
