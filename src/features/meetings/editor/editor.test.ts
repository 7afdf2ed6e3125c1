import dayjs from 'dayjs'
import { expect, test } from 'vitest'
import type { DiscussMeeting } from '../api'
import { draftFault, draftOf, modelOf } from './draft'
import { lockReason } from './members'
import { nextReminder, readReminder } from './reminders'
import { defaultSchedule, scheduleFault } from './schedule'

const date = '2025-03-09'
const at = (time: string) => dayjs(`${date} ${time}`)

test.each([
  ['10:00', '10:05', '10:35', undefined],
  ['10:01', '10:10', '10:40', undefined],
  ['10:56', '11:05', '11:35', undefined],
  ['23:30', '23:35', '23:59', undefined],
  ['23:55', '00:00', '00:30', '会议时间不能小于当前时间'],
])('at %s a new meeting runs from %s to %s', (now, start, end, fault) => {
  const schedule = defaultSchedule(at(now))
  expect(schedule).toEqual({ date, start, end })
  expect(scheduleFault(schedule, 'start', at(now))).toBe(fault)
})

test.each([
  ['09:00', '09:00', 'start', undefined],
  ['08:59', '10:30', 'start', '会议时间不能小于当前时间'],
  ['10:40', '10:30', 'start', '开始时间需小于结束时间'],
  ['10:30', '10:20', 'end', '结束时间需大于开始时间'],
] as const)('%s to %s, picked at nine', (start, end, picked, fault) => {
  expect(scheduleFault({ date, start, end }, picked, at('09:00'))).toBe(fault)
})

test('a meeting on a past day is refused, whatever its hour', () => {
  const schedule = { date: '2025-03-08', start: '15:00', end: '16:00' }
  expect(scheduleFault(schedule, 'start', at('09:00'))).toBe('会议时间不能小于当前时间')
})

test.each([
  [undefined, '开会前15分钟'],
  ['Minutes30', '开会前1小时'],
  ['Day7', '开会前7天'],
  ['Customize', '开始时'],
])('after a reminder at %s comes %s', (timeType, timeTypeDesc) => {
  const next = nextReminder(timeType ? [readReminder({ timeType })] : [])
  expect(next).toMatchObject({ timeTypeDesc, noticeType: 'System', isMessage: false, specificTime: '' })
})

test.each([
  ['sponsor', ['me'], 'me', '会议创建者即为发起人，暂不支持修改'],
  ['sponsor', ['me'], 'guest', '参会人不可被添加为发起人'],
  ['sponsor', ['me', 'a', 'b'], 'me', '发起人最多可选3位'],
  ['sponsor', ['me', 'a', 'b'], 'c', '发起人最多可选3位'],
  ['sponsor', ['me', 'a', 'b'], 'b', undefined],
  ['attendee', ['me'], 'me', '发起人不可被添加为参会人'],
  ['attendee', ['me'], 'guest', undefined],
] as const)('picking a %s with sponsors %j: %s', (role, sponsors, userId, reason) => {
  const members = { sponsor: sponsors.map((id) => ({ userId: id })), attendee: [{ userId: 'guest' }] }
  expect(lockReason(role, members, { userId }, 'me')).toBe(reason)
})

test('a running meeting goes back whole, unchecked for its start, without a switched-off password', () => {
  const today = dayjs().format('YYYY-MM-DD')
  const record: DiscussMeeting = {
    id: '1',
    meetingTopic: '阅片',
    meetingState: 'InProgress',
    meetingSource: 'PC',
    startTime: `${today} 00:00:00`,
    endTime: `${today} 01:00:00`,
    meetingPassword: '12',
    attendeeUsers: [{ userId: 'a' }],
  }
  const draft = draftOf(record)
  expect(draftFault({ ...draft, passwordEnable: true }, 'InProgress')).toBeUndefined()
  expect(modelOf(draft, record)).toMatchObject({
    id: '1',
    meetingState: 'InProgress',
    meetingSource: 'APP',
    startTime: `${today} 00:00`,
    meetingPassword: '',
    meetingNotice: '[]',
    attendeeUsers: [{ userId: 'a', userType: 'Attendee', source: 'Hospital', isDelete: false }],
  })
})
