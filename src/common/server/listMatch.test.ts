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
  models.map((model) => ({ model, at: Date.now(), isRepeat: model === entered }))
const isSame = (row: Event, other: Event) => row.name === other.name

test.each<[what: string, rows: (Event & { id: string })[], entered: Event, standing?: string]>([
  ['the same again', [OTHER, AS_SENT], SENT, '1 sent'],
  ['a correction', [AS_SENT], { ...SENT, grade: 4 }, '1 corrected'],
  ['what a colleague has changed or made', [{ ...AS_SENT, grade: 3 }], SENT, '1 other'],
  ['an older one that looks the same', [{ ...AS_SENT, createTime: '2020-01-05 10:00:00' }], SENT, '1 other'],
  ['another thing', [AS_SENT], { ...SENT, name: '便秘' }],
  ['what is not there', [OTHER], SENT],
])('after a lost reply, %s', (_, rows, entered, standing) => {
  const { row, match } = matchInList(rows, entered, sentBefore(entered, SENT), isSame)
  expect(row && `${row.id} ${match}`).toBe(standing)
})

test('a correction that may be lost goes out again, though the list does not show what it changed', () => {
  const corrected = { ...SENT, note: '已停药' }
  const found = { row: AS_SENT, match: 'corrected' }
  expect(matchInList([AS_SENT], corrected, sentBefore(corrected, SENT, corrected), isSame)).toEqual(found)
})

test('what has arrived is found, however fast the phone’s clock is', () => {
  dateDiff(Date.now() - 3_600_000)
  const row = { ...AS_SENT, createTime: formatDate(serverTime(), 'YYYY-MM-DD HH:mm:ss') }
  expect(matchInList([row], SENT, sentBefore(SENT, SENT), isSame)).toEqual({ row, match: 'sent' })
})
