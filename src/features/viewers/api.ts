import type { Call } from '@/common/server/endpoints'

declare module '@/common/user' {
  interface Physician {
    nickName?: string
    headPic?: string
    phoneNo?: string
    /**
     * The doctor's teams and their lead doctors, which the app hands to customer service. Each list is joined by "；".
     */
    physicianGetSobot?: { teamAdminUserName?: string; teamName?: string }
  }
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    /** A link that opens the hospital's WeChat mini-program. */
    '/we-chat/app/evocation': Call<object, { data?: string }>
  }
}
