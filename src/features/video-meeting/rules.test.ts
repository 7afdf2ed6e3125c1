import { expect, test } from 'vitest'
import type { MeetingToken, MemberRow } from './api'
import { clockText, meetingTitle, membersButtonText, shortName } from './labels'
import { getVoiceVolume, listMembers } from './members'
import { commandFor, isOnOtherDevice, mayFinish } from './ticket'

const ticket: MeetingToken = { uid: 100001, appId: 'a', token: 't', meetingCode: 'code' }

test.each([
  ['FinishMeeting', { senderUid: 7 }, true],
  ['FinishMeeting', { senderUid: 100001 }, false],
  ['FinishMeeting', { senderUid: 7, channelName: 'other' }, false],
  ['DisableAudio', { userIds: ['me'] }, true],
  ['DisableCamera', { userIds: ['you'] }, false],
  ['MemberLeave', { senderUid: '100001', clientPlatform: 2 }, true],
  ['MemberLeave', { senderUid: 100001, clientPlatform: 1 }, false],
  ['MoveOut', { senderUid: 100001, commandId: 51 }, true],
  ['MoveOut', { senderUid: 100001, commandId: '50' }, false],
  ['toString', {}, false],
])('%s with %o is followed: %s', (meetingCommand, fields, followed) => {
  const receiver = { ticket, userId: 'me', platform: 'android', commandId: 50 }
  const command = commandFor({ channelName: 'code', meetingCommand, ...fields }, receiver)
  expect(command).toBe(followed ? meetingCommand : undefined)
})

test('only another platform counts as another device', () => {
  const on = (platformStr?: string) =>
    isOnOtherDevice({ ...ticket, online: true, result: { platformStr } }, 'ios')
  expect([on('Android'), on('iOS'), on()]).toEqual([true, false, false])
})

test.each([
  ['Initiator', 'APP', true],
  ['Initiator', 'MP', false],
  ['Assistant', 'MP', true],
  ['Attendee', 'APP', false],
] as const)('%s of a meeting from %s may finish it: %s', (userType, meetingSource, may) => {
  expect(mayFinish({ ...ticket, userType, meetingSource })).toBe(may)
})

test('members stand by role, title and id, behind the shares of known members', () => {
  const rows: MemberRow[] = [
    { uid: 1 },
    { uid: 2, userType: 'Assistant' },
    { uid: 40, userType: 'Attendee' },
    { uid: 5, userType: 'Attendee' },
    { uid: 6, userType: 'Attendee', positionName: '主任医师' },
    { uid: 7, userType: 'Initiator' },
  ]
  const present = new Map([
    [40_000, {}],
    [9000, { video: true }],
    [5000, { video: false }],
    [6, { volume: 255 }],
  ])
  const list = listMembers(rows, present)
  expect(list.map(({ uid }) => uid)).toEqual([40_000, 7, 6, 5, 40, 2, 1])
  expect(list.filter(({ showM }) => showM)).toMatchObject([
    { showUser: true, showV: true },
    { uid: 6, showA: false, vn: 0 },
  ])
})

test.each([
  [2, 0, 0],
  [3, 12, 5],
  [53, 12, 5],
  [54, 7, 4],
  [204, 28, 16],
  [207, 36, 20],
])('volume %i gives bars of %i and %i', (volume, footer, member) => {
  expect([getVoiceVolume(volume, 36), getVoiceVolume(volume, 20)]).toEqual([footer, member])
})

test.each([
  [meetingTitle(''), '会议'],
  [meetingTitle('题'.repeat(13)), '题'.repeat(13)],
  [meetingTitle('题'.repeat(14)), `${'题'.repeat(12)}...`],
  [shortName({ userName: 'Alexander12' }, 12), 'Alexande'],
  [shortName({ userName: '阿依古丽娜扎', isSelf: true }), '阿依古丽(我)'],
  [shortName({}), '用户'],
  [clockText(100 * 60 + 5), '100:05'],
  [membersButtonText(3, 5), '管理成员(8)'],
  [membersButtonText(0, 5), '管理成员(0)'],
])('%s reads %s', (text, expected) => expect(text).toBe(expected))
