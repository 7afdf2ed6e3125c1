import type { Call } from '@/common/endpoints'

declare module '@/common/endpoints' {
  interface Endpoints {
    /** The case discussions that lie ahead of the doctor. */
    '/discuss-meeting/meetingCount': Call<object, { data?: number }>
  }
}
