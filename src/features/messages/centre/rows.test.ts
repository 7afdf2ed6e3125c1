import { expect, it } from 'vitest'
import type { MessageListItem } from '../api'
import { listRowKey, merged, refreshed, roomLine } from './rows'

const room = (id: string, at = 1, rest: MessageListItem = {}): MessageListItem => ({
  topConifg: false,
  isFollowupVip: false,
  ...rest,
  imChatroomModel: { id, physicLastMsgSenderDateTimestamp: at },
})
const order = (rows: MessageListItem[]) => rows.map(listRowKey).join(' ')

it.each([
  ['newer first', [room('a', 1)], [room('b', 2), room('a', 3)], 'a b'],
  ['among equals, the later arrival first', [room('a')], [room('b'), room('c')], 'c b a'],
  [
    'pin, then package, then time',
    [room('a', 9), room('b', 1, { isFollowupVip: true })],
    [room('c', 0, { topConifg: true })],
    'c b a',
  ],
  [
    'a pinned one before one without the mark',
    [room('a', 9, { topConifg: undefined })],
    [room('b', 1, { topConifg: true })],
    'b a',
  ],
  ['the later pin first', [room('a', 9, { configTopDate: 1 })], [room('b', 1, { configTopDate: 2 })], 'b a'],
  [
    'a missing key first',
    [room('a', 9, { isFollowupVip: true })],
    [room('b', 1, { isFollowupVip: undefined })],
    'b a',
  ],
])('merges %s', (_, shown, arrivals, expected) => expect(order(merged(shown, arrivals))).toBe(expected))

it('a refresh drops the chats that the server no longer lists', () => {
  const reply = [room('c', 5), { messageGroupModel: { messageType: 'SharePlan' } }]
  expect(order(refreshed([room('a'), room('b'), room('c')], ['b', 'c'], reply))).toBe('c a')
})

it('writes the last message in one line, but not an unread record', () => {
  const last = {
    id: 'a',
    physicLastSenderName: '林半夏',
    physicLastMsgContent: '您好<br/>在吗',
    hasUnreadMedicalRecord: true,
  }
  expect(roomLine(last)).toBe('林半夏：您好 在吗')
  expect(roomLine({ ...last, msgType: 'MedicalRecord' })).toBe('林半夏：')
})
