import type { Call } from '@/common/endpoints'

/** The wish lamps that a doctor has received, and whether their button shows. */
export interface WishLampCount {
  count?: number
  showIcon?: boolean
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/activityInvitation/getCount': Call<object, { data?: WishLampCount }>
  }
}
