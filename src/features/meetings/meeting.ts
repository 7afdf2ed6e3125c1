import type { Tone } from '@/components/tone'
import type { DiscussMeetingFile, MeetingDetail, MeetingState } from './api'

export const MEETING_STATES = {
  NotStarted: { label: '未开始', tone: 'primary' },
  InProgress: { label: '进行中', tone: 'success' },
  Finished: { label: '已结束', tone: 'warning' },
  Canceled: { label: '已取消', tone: 'neutral' },
} satisfies Record<MeetingState, { label: string; tone: Tone }>

/** A meeting's state with the signed-in doctor's answer and role in it. */
type OwnMeetingState = Pick<MeetingDetail, 'meetingState' | 'status' | 'userType'>

export const isOver = ({ meetingState }: OwnMeetingState) =>
  meetingState === 'Finished' || meetingState === 'Canceled'

const isOut = ({ status }: OwnMeetingState) => status === 'Refuse' || status === 'Remove'
const neverAnswered = ({ userType, status }: OwnMeetingState) => userType === 'Attendee' && status === 'Init'

export type ExclusionReason = 'cancelled' | 'refused' | 'overdue'

/** Why the doctor takes no part, if so. A cancelled meeting's files stay open to those who were to come. */
export function exclusionOf(meeting: OwnMeetingState, tab: 'info' | 'files'): ExclusionReason | undefined {
  const cancelled = meeting.meetingState === 'Canceled'
  if (meeting.status === 'Remove') return 'cancelled'
  if (meeting.status === 'Refuse') return cancelled ? 'cancelled' : 'refused'
  if (meeting.meetingState === 'Finished' && neverAnswered(meeting)) return 'overdue'
  if (cancelled && (tab === 'info' || neverAnswered(meeting))) return 'cancelled'
}

/** Whether the doctor can still answer or join. */
export const isCheck = (meeting: OwnMeetingState) => !isOver(meeting) && !isOut(meeting)

/** Whether the entry password and the assistants are shown. */
export const showPassword = (meeting: OwnMeetingState) =>
  isCheck(meeting) || (meeting.meetingState === 'Finished' && meeting.status === 'Agree')

/** Whether the doctor may start a case-discussion file. */
export const isFiles = (meeting: OwnMeetingState) =>
  meeting.userType !== 'Assistant' && !neverAnswered(meeting) && !isOver(meeting)

export const isFileGenerating = (file: DiscussMeetingFile) =>
  file.discussMeetingMedicalRecordModel?.status === 'Doing'

/**
 * Whether the user may delete a file of the meeting. Sponsors delete any file, others their own finished ones, and
 * nobody once the meeting is over.
 */
export function isCanDel(meeting: MeetingDetail, file: DiscussMeetingFile, userId?: string) {
  if (!userId || isOver(meeting)) return false
  const isSponsor = meeting.initiatorList?.some((sponsor) => sponsor.userId === userId)
  return isSponsor || (file.userId === userId && !isFileGenerating(file))
}

export const isManagedBy = (meeting: MeetingDetail, userId?: string) =>
  !!userId && meeting.createBy === userId && meeting.meetingSource !== 'MP'
