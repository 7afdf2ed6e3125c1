import { serve } from './serve'

export const meetings = serve({
  '/discuss-meeting/meetingCount': () => ({ data: 0 }),
})
