import { serve } from './serve'

export const orders = serve({
  '/trade/mdt/count': () => ({ data: {} }),
})
