import { write } from '@/common/server/httpClient'
import { isAsShown } from '@/composables/asShown'
import type { Loader } from '@/composables/useLoader'
import type { MeetingDetail } from './api'

/** Whoever is free at the time that was `shown` may not be at another, and a refusal is final. */
export async function answerInvitation(
  meeting: Loader<MeetingDetail>,
  shown: MeetingDetail,
  id: string,
  type: 'Agree' | 'Refuse',
) {
  await meeting.reload()
  if (!meeting.data || meeting.failed) return false
  if (!isAsShown(shown, meeting.data, ({ meetingTimeStr }) => meetingTimeStr, '会议时间已有变化'))
    return false
  const { success } = await write('/discuss-meeting/operate', { id, type })
  // Refused by the server, the meeting is no longer as it shows.
  if (!success) await meeting.reload()
  return success
}
