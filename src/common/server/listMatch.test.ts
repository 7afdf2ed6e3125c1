import { expect, test } from 'vitest'
import { dateDiff, formatDate, serverTime } from '../dates'
import { matchInList } from './listMatch'

interface Event {
  name?: string
  grade?: number | string
  note?: string
  createTime?: string
}

const SENT: Event = { name: '甲沟炎', grade: 2, note: '' }
const AS_SENT = { id: '1', name: '甲沟炎', grade: '2' }
const OTHER = { id: '2', name: '腹泻', grade: '2' }

/** The records that were sent and got no answer, as `entered` is about to go out. */
const sentBefore = (entered: Event, ...models: Event[]) =>
  models.map((model) => ({ model, at: Date.now(), isFromHere: true, isRepeat: model === entered }))
const RULES = {
  isSame: (row: Event, other: Event) => row.name === other.name,
  update: async () => ({ success: true }),
}

test.each<[what: string, rows: (Event & { id: string })[], entered: Event, standing?: string]>([
  ['the same again', [OTHER, AS_SENT], SENT, '1'],
  ['a correction', [AS_SENT], { ...SENT, grade: 4 }, '1 更正刚才那条'],
  ['what a colleague has changed or made', [{ ...AS_SENT, grade: 3 }], SENT, '1 另存一条'],
  [
    'an older one that looks the same',
    [{ ...AS_SENT, createTime: '2020-01-05 10:00:00' }],
    SENT,
    '1 另存一条',
  ],
  [
    'another thing, entered on the same page',
    [AS_SENT],
    { ...SENT, name: '便秘' },
    '1 更正刚才那条 另存一条',
  ],
  ['what is not there', [OTHER], SENT],
])('after a lost reply, %s', (_, rows, entered, standing) => {
  const { row, ways = [] } = matchInList(rows, entered, sentBefore(entered, SENT), RULES)
  expect(row && [row.id, ...ways].join(' ')).toBe(standing)
})

test('another thing from another page is another record', () => {
  const sent = [{ model: SENT, at: Date.now() }]
  expect(matchInList([AS_SENT], { name: '便秘' }, sent, RULES)).toEqual({})
})

test('a correction that may be lost goes out again, though the list does not show what it changed', () => {
  const corrected = { ...SENT, note: '已停药' }
  const found = { row: AS_SENT, ways: ['更正刚才那条'], isOwn: true }
  expect(matchInList([AS_SENT], corrected, sentBefore(corrected, SENT, corrected), RULES)).toEqual(found)
})

test('what has arrived is found, however fast the phone’s clock is', () => {
  dateDiff(Date.now() - 3_600_000)
  const row = { ...AS_SENT, createTime: formatDate(serverTime(), 'YYYY-MM-DD HH:mm:ss') }
  expect(matchInList([row], SENT, sentBefore(SENT, SENT), RULES)).toEqual({ row })
})
