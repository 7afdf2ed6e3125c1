import { isDigits } from '@/common/digits'
import type { Fault } from '@/runtime/fault'
import type {
  DiscussMeeting,
  DiscussMeetingUser,
  MeetingModel,
  MeetingReminder,
  MeetingState,
  MemberRole,
} from '../api'
import { hasUser, MEMBER_ROLES, type Members } from './members'
import { readReminder } from './reminders'
import { defaultSchedule, scheduleFault, type MeetingTime } from './schedule'

type TypedField = 'meetingTopic' | 'passwordEnable' | 'meetingPassword' | 'remark'

/** What the editor can change of a meeting. */
export interface MeetingDraft extends Pick<DiscussMeeting, TypedField> {
  schedule: MeetingTime
  members: Members
  reminders: MeetingReminder[]
}

/** The names of the draft's fields, as the doctor reads them. */
export const DRAFT_NAMES = {
  meetingTopic: '会议主题',
  passwordEnable: '入会密码',
  meetingPassword: '入会密码',
  remark: '备注',
  schedule: '会议时间',
  sponsor: MEMBER_ROLES.sponsor.name,
  attendee: MEMBER_ROLES.attendee.name,
  reminders: '会议提醒',
}

/** Turns fields of the draft into text, for dialogs that ask about changes to them. */
export const DRAFT_TEXTS = {
  schedule: ({ date, start, end }: MeetingTime) => `${date} ${start}-${end}`,
  reminders: (reminders: MeetingReminder[]) =>
    reminders.map(({ timeTypeDesc, noticeTypeDesc }) => `${timeTypeDesc} ${noticeTypeDesc}`).join('\n'),
}

export const newDraft = (): MeetingDraft => ({
  passwordEnable: false,
  schedule: defaultSchedule(),
  members: { sponsor: [], attendee: [] },
  reminders: [],
})

export function draftOf(record: DiscussMeeting): MeetingDraft {
  const { meetingTopic, passwordEnable, meetingPassword, remark } = record
  const {
    startTime = '',
    endTime = '',
    initiatorUsers = [],
    attendeeUsers = [],
    meetingNoticeList = [],
  } = record
  const isDelete = record.meetingState !== 'InProgress'
  return {
    meetingTopic,
    passwordEnable,
    meetingPassword,
    remark,
    schedule: { date: startTime.slice(0, 10), start: startTime.slice(11, 16), end: endTime.slice(11, 16) },
    members: { sponsor: initiatorUsers, attendee: attendeeUsers.map((user) => ({ ...user, isDelete })) },
    reminders: meetingNoticeList.map(readReminder),
  }
}

/** What is left of an edited draft once its meeting has begun: the new attendees. All else is as `stored`. */
export function onlyAdditions(stored: MeetingDraft, { members }: MeetingDraft): MeetingDraft {
  const { sponsor, attendee } = stored.members
  const added = members.attendee.filter(({ userId }) => !hasUser([...sponsor, ...attendee], userId))
  return { ...stored, members: { sponsor, attendee: [...attendee, ...added] } }
}

export function draftFault(draft: MeetingDraft, state?: MeetingState): Fault | undefined {
  // In a running meeting only attendees can be added, so no field needs a check.
  if (state === 'InProgress') return undefined
  const { meetingTopic, passwordEnable, meetingPassword = '', schedule } = draft
  if (!meetingTopic?.trim()) return { field: 'topic', text: '请输入会议主题' }
  if (passwordEnable && !meetingPassword) return { field: 'password', text: '请输入会议密码' }
  if (passwordEnable && !isDigits(meetingPassword, 4, 6))
    return { field: 'password', text: '入会密码必须是4-6位数字' }
  const text = scheduleFault(schedule, 'start')
  return text ? { field: 'schedule', text } : undefined
}

const inRole = (users: DiscussMeetingUser[], userType: MemberRole) =>
  users.map((user) => ({ ...user, userType, source: 'Hospital' }))

/** The draft as the server's model of a meeting. An update also sends back all other fields of the loaded `record`. */
export const modelOf = (
  { schedule, members, reminders, ...typed }: MeetingDraft,
  record?: DiscussMeeting,
): MeetingModel => ({
  ...record,
  ...typed,
  meetingPassword: typed.passwordEnable ? typed.meetingPassword : '',
  initiatorUsers: inRole(members.sponsor, 'Initiator'),
  attendeeUsers: inRole(members.attendee, 'Attendee'),
  startTime: `${schedule.date} ${schedule.start}`,
  endTime: `${schedule.date} ${schedule.end}`,
  meetingNotice: JSON.stringify(reminders),
  meetingSource: 'APP',
  helperEnable: false,
})
