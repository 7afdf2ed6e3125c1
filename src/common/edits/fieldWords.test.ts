import { expect, test } from 'vitest'
import { shortSidesOf, inWords, withoutShared } from './fieldWords'

test.each<[unknown, string]>([
  ['每日一次<br/>每次一粒', '每日一次\n每次一粒'],
  [false, '否'],
  [
    [
      { id: '1', name: '化疗中' },
      { userId: '2', userName: '苏婉清' },
    ],
    '化疗中、苏婉清',
  ],
  [undefined, ''],
])('%j reads "%s"', (value, text) => expect(inWords(value)).toBe(text))

test('two long texts are shortened around the part in which they differ', () => {
  const [begin, end] = ['始'.repeat(50), '终'.repeat(50)]
  const short = [`…${'始'.repeat(20)}`, `${'终'.repeat(20)}…`] as const
  expect(withoutShared(`${begin}青霉素过敏${end}`, begin + end)).toEqual([
    short.join('青霉素过敏'),
    short.join(''),
  ])
  expect(withoutShared('青霉素过敏', '青霉素')).toEqual(['青霉素过敏', '青霉素'])
})

test('fields with the same label are shown as one', () => {
  const words = {
    names: { count: '间隔', unit: '间隔' },
    texts: { unit: (code: string) => ({ Week: '周' })[code] ?? '天' },
  }
  const conflicts = [
    { path: 'count', there: 2, here: 3 },
    { path: 'unit', there: 'Week', here: 'Day' },
  ]
  expect(shortSidesOf(words, conflicts)).toMatchObject([
    { name: '间隔', there: { text: '2 周' }, here: { text: '3 天' } },
  ])
})
