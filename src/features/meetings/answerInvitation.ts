import { write } from '@/common/server/write'
import { isUnchanged } from '@/composables/unchanged'
import { loadNewest, type Loader } from '@/composables/useLoader'
import type { MeetingDetail } from './api'

/**
 * Sends the answer to an invitation, unless the meeting's time is no longer the one that was `shown`: the doctor may
 * not be free then, and a refusal is final.
 */
export async function answerInvitation(
  meeting: Loader<MeetingDetail>,
  shown: MeetingDetail,
  id: string,
  type: 'Agree' | 'Refuse',
) {
  const timeOf = ({ meetingTimeStr }: MeetingDetail) => meetingTimeStr
  const what = `${type === 'Agree' ? '接受' : '拒绝'}会议邀请`
  const prepare = () => isUnchanged(shown, loadNewest(meeting), timeOf, '会议时间已有变化')
  const options = { what, unsentNotice: { whom: shown.meetingTopic }, prepare }
  return (await write('/discuss-meeting/operate', { id, type }, options)).success
}
