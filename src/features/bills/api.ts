import type { Call, PagedCall, Write } from '@/common/server/endpoints'

// Amounts are yuan texts, shown as they come. A `billPeriod` is a month's first moment: "2025-03-01 00:00:00".

export type BusinessType = 'Inquiry' | 'Mdt' | 'Followup' | 'Project'
export type BillGrouping = 'TradeCompletedTime' | 'SettleCompletedTime'

export interface BillItem {
  patientName?: string
  billItemType?: 'Income' | 'Refund'
  /** Whether the income was paid out. `Returned`: the order was cancelled before that. */
  settlementStatus?: 'None' | 'Settlemented' | 'Returned'
  businessTags?: string
  incomeAmountYuan?: string
  refundAmountYuan?: string
  tradeDesc?: string
  tradeUpdateTime?: string
}

/** One month of the bill list. */
export interface BillGroup {
  billPeriod: string
  totalIncomeAmountYuan?: string
  totalBeforeTaxIncomeAmountYuan?: string
  items?: BillItem[]
}

export interface BillSummary {
  totalBeforeTaxIncomeAmountYuan?: string
  totalSettledIncomeAmountYuan?: string
  totalUnSettleIncomeAmountYuan?: string
}

/** An income before tax, the tax, and what is left. */
export interface Settlement {
  totalBeforeTaxIncomeAmountYuan?: string
  taxFeeYuan?: string
  totalAfterTaxIncomeAmountYuan?: string
}

/** The part of a bill that belongs to one business type. */
export interface SubBill extends Settlement {
  subBusinessType?: string
}

export interface ProjectBill extends Settlement {
  projectName?: string
}

/** The doctor's bill for one month. */
export interface UserBill extends Settlement {
  /** The version of the bill. A "V2" bill is split by the configured business types. */
  billVersion?: string
  subBillList?: SubBill[]
  completedTime?: string
  companyName?: string
}

export interface BillFilter {
  keyword: string
  /** The business types to find; empty for all. */
  businessType: BusinessType[]
}

export interface BankAccount {
  bankCardNo: string
  bankName: string
  bankBranch: string
  bankProvince: string
  bankCity: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/bill/user/list': PagedCall<
      object,
      BillGroup,
      object,
      BillFilter & { groupType: BillGrouping; lastBillPeriod: string }
    >
    '/bill/user/summary': Call<BillFilter, { data?: BillSummary }>
    '/bill/user/get': Call<{ billPeriod: string }, { data?: UserBill }>
    '/bill/user/sub/list': Call<{ billPeriod: string; subBusinessType: string }, { data?: ProjectBill[] }>
    '/physician/updateAccountInformation': Write<BankAccount>
  }
}
