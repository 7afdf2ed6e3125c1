import { expect, test } from 'vitest'
import { storage } from '@/common/storage'
import type { ImMessage } from '../api'
import type { Member } from './compose'
import { mentionDoubt, partnersOf, withoutBrokenNames } from './mentions'

const picked = [
  { value: 'a', name: '王明' },
  { value: 'b', name: '王明华' },
]

// "|" is the cursor.
test.each([
  ['请@王明看', '请@王|看', '请|看'],
  ['请@王明看', '请@王明|', undefined],
  ['请@王明看', '|@王明看', undefined],
  ['请@王明看', '请@王明先|看', undefined],
  ['请@王明看', '请@王小|明看', '请小|看'],
  ['@@王明', '@|王明', '@|'],
  ['@@王明', '|@王明', undefined],
  ['@王明华好', '@王明|好', '|好'],
  ['@王明@王明华好', '@王|华好', '|好'],
  ['请@王明看', '|', undefined],
])('"%s" edited to "%s" becomes %s', (before, edited, left) => {
  const kept = withoutBrokenNames(before, edited.replace('|', ''), edited.indexOf('|'), picked)
  expect(kept && `${kept.text.slice(0, kept.cursor)}|${kept.text.slice(kept.cursor)}`).toBe(left)
})

test.each([
  ['@王明看', [], '王明不在团队'],
  ['@王明华看', [{ value: 'b', name: '王明华' }], undefined],
  ['@王明华@王明', [{ value: 'b', name: '王明华' }], '王明不在团队'],
  ['@李四看', [], '“@”后面不是团队成员'],
  ['﹫李四看', undefined, undefined],
  ['先别说', undefined, '“@王明”已删除'],
])('of "%s" with the colleagues %j it is doubtful that %s', (text, colleagues, doubt) => {
  expect(mentionDoubt({ text, picked, removed: '@王明' }, colleagues)).toBe(doubt)
})

test('an answer to a note reaches its writer and receivers, as far as they are still there', () => {
  storage.set('user', { id: 'own', physician: { name: '林知远' } })
  const receiveUserList = [
    { userId: 'own', name: '林知远' },
    { userId: 'a', name: '王明' },
    { userId: 'b', name: '王明华' },
  ]
  const note = { id: '1', senderUserId: 'c', senderName: '苏婉清', receiveUserList }
  const valuesIn = (receivers: ImMessage['receiveUserList'], colleagues?: Member[]) =>
    partnersOf({ ...note, receiveUserList: receivers }, colleagues).map((group) =>
      group.map(({ value }) => value),
    )
  expect(valuesIn(receiveUserList)).toEqual([['c', 'a', 'b']])
  expect(valuesIn(receiveUserList, [{ value: 'a', name: '王明' }])).toEqual([['a']])

  const names = [{ name: '林知远' }, { name: '王明' }]
  const team = ['a', 'b', 'c'].map((value) => ({ value, name: value === 'c' ? '苏婉清' : '王明' }))
  expect(valuesIn(names, team)).toEqual([
    ['c', 'a'],
    ['c', 'b'],
  ])
})
