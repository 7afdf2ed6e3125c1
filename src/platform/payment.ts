import { requireProvider } from './providers'

/** The server's signed order, as WeChat takes it. */
export interface PaymentOrder {
  timeStamp: string
  nonceStr: string
  package: string
  signType: string
  paySign: string
}

declare module '@/platform/providers' {
  interface Providers {
    payment: { pay(order: PaymentOrder): Promise<unknown> }
  }
}

/** Resolves once paid; rejects when the payment fails, is cancelled or is not available. */
export const requestPayment = async (order: PaymentOrder) => requireProvider('payment').pay(order)
