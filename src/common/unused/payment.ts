import { requestPayment, type PaymentOrder } from '@/platform/payment'
import { showModal } from '@/runtime/dialog'
import type { Write } from '../server/endpoints'
import { write } from '../server/write'

interface UnifiedOrder {
  tradeNo?: string
  tradeNos?: string[]
  payType: 'JSAPI'
  tradeType?: string
  paymentPlatform: 'WxPay'
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/paas/wx/pay/unifiedorder': Write<{ model: UnifiedOrder }, { data?: PaymentOrder }>
  }
}

interface Payment {
  orderNo?: string
  orderNos?: string[]
  tradeType?: string
  success?: (result: unknown) => void
  /** Called if the payment fails, with the failed reply or the error. */
  fail?: (reason: unknown) => void
  /** Called once the WeChat payment has ended, paid or not. */
  complete?: () => void
}

/** Pays one order, or several, through WeChat. */
export async function wxPay({ orderNo, orderNos, tradeType, success, fail, complete }: Payment) {
  if (!orderNo && !orderNos?.length) return
  const reply = await write('/paas/wx/pay/unifiedorder', {
    model: { tradeNo: orderNo, tradeNos: orderNos, payType: 'JSAPI', tradeType, paymentPlatform: 'WxPay' },
  }).catch((error) => void fail?.(error))
  if (!reply) return
  if (!reply.success || !reply.data) {
    void showModal({ title: '提示', content: reply.message, showCancel: false, confirmText: '知道了' })
    return fail?.(reply)
  }
  await requestPayment(reply.data).then(success, (error) => fail?.(error))
  complete?.()
}
