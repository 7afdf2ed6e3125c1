import { expect, test } from 'vitest'
import type { MeetingDetail } from './api'
import { exclusionOf, isCanDel, isFiles, showPassword } from './meeting'

// prettier-ignore
test.each([
  ['NotStarted', 'Attendee', 'Init', undefined, undefined, true, false],
  ['InProgress', 'Attendee', 'Agree', undefined, undefined, true, true],
  ['InProgress', 'Assistant', 'Agree', undefined, undefined, true, false],
  ['Finished', 'Attendee', 'Remove', 'cancelled', 'cancelled', false, false],
  ['Finished', 'Attendee', 'Refuse', 'refused', 'refused', false, false],
  ['Canceled', 'Attendee', 'Refuse', 'cancelled', 'cancelled', false, false],
  ['Finished', 'Attendee', 'Init', 'overdue', 'overdue', false, false],
  ['Finished', 'Initiator', 'Init', undefined, undefined, false, false],
  ['Finished', 'Attendee', 'Agree', undefined, undefined, true, false],
  ['Canceled', 'Attendee', 'Init', 'cancelled', 'cancelled', false, false],
  ['Canceled', 'Attendee', 'Agree', 'cancelled', undefined, false, false],
] as const)('%s meeting, %s who answered %s', (meetingState, userType, status, ...expected) => {
  const meeting = { meetingState, userType, status }
  const found = [exclusionOf(meeting, 'info'), exclusionOf(meeting, 'files'), showPassword(meeting), isFiles(meeting)]
  expect(found).toEqual(expected)
})

test.each([
  ['sponsor', 'InProgress', 'Doing', true],
  ['sponsor', 'Finished', 'Done', false],
  ['owner', 'NotStarted', 'Fail', true],
  ['owner', 'NotStarted', 'Doing', false],
  ['other', 'NotStarted', 'Done', false],
] as const)(
  'the %s deleting in a %s meeting a file that is %s: %s',
  (userId, meetingState, status, allowed) => {
    const meeting: MeetingDetail = { meetingState, initiatorList: [{ userId: 'sponsor' }] }
    const file = { id: '1', userId: 'owner', discussMeetingMedicalRecordModel: { status } }
    expect(isCanDel(meeting, file, userId)).toBe(allowed)
  },
)
