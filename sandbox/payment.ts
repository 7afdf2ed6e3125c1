import { refuse, serve } from './serve'
import { newId } from './world'

export const payment = serve({
  '/paas/wx/pay/unifiedorder': ({ model }, { world }) => {
    if (!model.tradeNo && !model.tradeNos?.length) refuse(-400, '订单不存在')
    const nonceStr = newId(world, 'payment')
    const timeStamp = String(Math.floor(Date.now() / 1000))
    return {
      data: { timeStamp, nonceStr, package: `prepay_id=${nonceStr}`, signType: 'RSA', paySign: 'sandbox' },
    }
  },
})
