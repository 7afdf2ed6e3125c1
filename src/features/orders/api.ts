import type { Call } from '@/common/endpoints'

/** The doctor's orders by kind: those to serve, those in service, and all. */
export interface OrderCounts {
  initInquiryTradeCount?: number
  confirmInquiryTradeCount?: number
  totalInquiryTradeCount?: number

  toBeServeredTotalCount?: number
  inServerTotalCount?: number
  totalMdtTradeCount?: number

  toBeServeredFollowUpTradeCount?: number
  inServerFollowUpTradeCount?: number
  totalTradeFollowCount?: number
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/trade/mdt/count': Call<object, { data?: OrderCounts }>
  }
}
