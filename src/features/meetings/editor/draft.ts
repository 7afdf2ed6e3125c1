import type { Fault } from '@/runtime/fault'
import type { DiscussMeeting, DiscussMeetingUser, MeetingModel, MeetingReminder, MemberRole } from '../api'
import type { Members } from './members'
import { readReminder } from './reminders'
import { defaultSchedule, scheduleFault, type Schedule } from './schedule'

export interface MeetingDraft {
  /** As loaded; topic, password and remark are typed into it. */
  record: DiscussMeeting
  schedule: Schedule
  members: Members
  reminders: MeetingReminder[]
}

export const newDraft = (): MeetingDraft => ({
  record: { passwordEnable: false },
  schedule: defaultSchedule(),
  members: { sponsor: [], attendee: [] },
  reminders: [],
})

export function draftOf(record: DiscussMeeting): MeetingDraft {
  const {
    startTime = '',
    endTime = '',
    initiatorUsers = [],
    attendeeUsers = [],
    meetingNoticeList = [],
  } = record
  const isDelete = record.meetingState !== 'InProgress'
  return {
    record: { ...record },
    schedule: { date: startTime.slice(0, 10), start: startTime.slice(11, 16), end: endTime.slice(11, 16) },
    members: { sponsor: initiatorUsers, attendee: attendeeUsers.map((user) => ({ ...user, isDelete })) },
    reminders: meetingNoticeList.map(readReminder),
  }
}

export function draftFault({ record, schedule }: MeetingDraft): Fault | undefined {
  const { meetingTopic, passwordEnable, meetingPassword = '' } = record
  if (!meetingTopic?.trim()) return { field: 'topic', text: '请输入会议主题' }
  if (passwordEnable && !meetingPassword) return { field: 'password', text: '请输入会议密码' }
  if (passwordEnable && meetingPassword.length < 4)
    return { field: 'password', text: '入会密码必须是4-6位数字' }
  const text = record.meetingState === 'InProgress' ? undefined : scheduleFault(schedule, 'start')
  return text ? { field: 'schedule', text } : undefined
}

const inRole = (users: DiscussMeetingUser[], userType: MemberRole) =>
  users.map((user) => ({ ...user, userType, source: 'Hospital' }))

export const modelOf = ({ record, schedule, members, reminders }: MeetingDraft): MeetingModel => ({
  ...record,
  meetingPassword: record.passwordEnable ? record.meetingPassword : '',
  initiatorUsers: inRole(members.sponsor, 'Initiator'),
  attendeeUsers: inRole(members.attendee, 'Attendee'),
  startTime: `${schedule.date} ${schedule.start}`,
  endTime: `${schedule.date} ${schedule.end}`,
  meetingNotice: JSON.stringify(reminders),
  meetingSource: 'APP',
  helperEnable: false,
})
