import type { Call, PagedCall, Write } from '@/common/server/endpoints'

// Amounts are yuan texts, shown as they come. A `billPeriod` is a month's first moment: "2025-03-01 00:00:00".

export type BusinessType = 'Inquiry' | 'Mdt' | 'Followup' | 'Project'
export type BillGrouping = 'TradeCompletedTime' | 'SettleCompletedTime'

export interface BillItem {
  patientName?: string
  billItemType?: 'Income' | 'Refund'
  /** `Returned`: cancelled before it was settled. */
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

export interface Settlement {
  totalBeforeTaxIncomeAmountYuan?: string
  taxFeeYuan?: string
  totalAfterTaxIncomeAmountYuan?: string
}

export interface SubBill extends Settlement {
  subBusinessType?: string
}

export interface ProjectBill extends Settlement {
  projectName?: string
}

export interface UserBill extends Settlement {
  /** "V2" bills are split by the configured business types. */
  billVersion?: string
  subBillList?: SubBill[]
  completedTime?: string
  companyName?: string
}

export interface BillFilter {
  keyword: string
  /** Empty for all business types. */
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
