import { requireProvider } from './providers'

/** The order that the server has signed for a payment, as WeChat takes it. */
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

/**
 * Has the doctor pay an order. Resolves once it is paid; rejects when the payment fails, is cancelled or is not
 * available.
 */
export const requestPayment = async (order: PaymentOrder) => requireProvider('payment').pay(order)
