import { expect, test } from 'vitest'
import { merge } from './merge'

const member = (userId: string, title = '', id = `m-${userId}`) => ({ id, userId, title })
const visit = (id: number, day: number) => ({ id, day })
const [a, b, c] = ['a', 'b', 'c'].map((userId) => member(userId))
const picked = { userId: 'b' }

test.each<[string, object, object, object, object, string[]?]>([
  ['two fields', { x: 1, y: 1 }, { x: 2, y: 1 }, { x: 1, y: 3 }, { x: 2, y: 3 }],
  ['one field', { x: 1, y: 1 }, { x: 2, y: 1 }, { x: 3, y: 1 }, { x: 2, y: 1 }, ['x']],
  ['one field alike', { x: 1 }, { x: 2 }, { x: 2 }, { x: 2 }],
  ['a field that was emptied here', { x: 1, y: 1 }, { y: 1 }, { x: 1, y: 2 }, { y: 2 }],
  ['what belongs together', { x: [1, 2] }, { x: [1, 3] }, { x: [4, 2] }, { x: [1, 3] }, ['x']],
  [
    'one thing each in a loose field',
    { loose: { x: [1], y: 1 } },
    { loose: { x: [2], y: 1 } },
    { loose: { x: [1], y: 3 } },
    { loose: { x: [2], y: 3 } },
  ],
  [
    'the same thing in a loose field',
    { loose: { x: 1 } },
    { loose: { x: 2 } },
    { loose: { x: 3 } },
    { loose: { x: 2 } },
    ['loose.x'],
  ],
  [
    'a list and a field',
    { x: 1, list: [a] },
    { x: 2, list: [a] },
    { x: 1, list: [a, b] },
    { x: 2, list: [a, b] },
  ],
  ['a list, by an addition each', [a], [a, picked], [a, c], [a, c, picked]],
  ['a list, by the same addition', [a], [a, picked], [a, b], [a, b]],
  ['a list, by a removal each', [a, b, c], [a, c], [a, b], [a]],
  ['two rows', [a, b], [member('a', 'x'), b], [a, member('b', 'y')], [member('a', 'x'), member('b', 'y')]],
  ['one row', [a], [member('a', 'x')], [member('a', 'y')], [member('a', 'x')], ['title']],
  [
    'one row of a field',
    { x: [a] },
    { x: [member('a', 'x')] },
    { x: [member('a', 'y')] },
    { x: [member('a', 'x')] },
    ['x'],
  ],
  [
    'a list, by a row without an id each',
    [{ day: 1 }],
    [{ day: 1 }, { day: 2 }],
    [{ day: 1 }, { day: 3 }],
    [{ day: 1 }, { day: 3 }, { day: 2 }],
  ],
  [
    'a list, by a new row in the place of one that was moved',
    [{ id: 1, day: 2 }],
    [{ day: 3 }, { id: 1, day: 2 }],
    [{ id: 1, day: 3 }],
    [{ id: 1, day: 3 }, { day: 3 }],
  ],
  [
    'members, who all got new ids',
    [a, b, c],
    [a, member('b', 'x')],
    [member('a', '', 'm-1'), member('b', '', 'm-2'), member('c', '', 'm-3')],
    [member('a', '', 'm-1'), member('b', 'x', 'm-2')],
  ],
  [
    'visits, which were put off here and got new ids elsewhere',
    [visit(1, 2), visit(2, 5)],
    [visit(1, 5), visit(2, 7)],
    [visit(3, 2), visit(4, 5), visit(5, 9)],
    [visit(3, 5), visit(4, 7), visit(5, 9)],
  ],
  [
    'a visit, which was put off here and replaced by another one elsewhere',
    [visit(1, 2), visit(2, 5)],
    [visit(1, 3), visit(2, 5)],
    [visit(3, 2), visit(2, 5)],
    [visit(3, 2), visit(2, 5), visit(1, 3)],
    [''],
  ],
  [
    'a visit, which was replaced here by a new one on the same day and put off elsewhere',
    [visit(1, 2), visit(2, 5)],
    [{ day: 2 }, visit(2, 5)],
    [visit(2, 5), visit(1, 9)],
    [visit(2, 5), { day: 2 }],
    [''],
  ],
  [
    'nothing but a visit, which was replaced here by a new one',
    [visit(1, 2)],
    [{ day: 2 }],
    [visit(1, 2)],
    [{ day: 2 }],
  ],
  [
    'a number and its unit',
    { count: 2, unit: 'week' },
    { count: 3, unit: 'week' },
    { count: 2, unit: 'month' },
    { count: 3, unit: 'week' },
    ['unit'],
  ],
  [
    'a new row, which was moved here and only got its ids elsewhere',
    { x: [{ day: 1, tasks: [{ name: 'a' }] }] },
    { x: [{ day: 2, tasks: [{ name: 'a' }] }] },
    { x: [{ id: 1, day: 1, tasks: [{ id: 2, name: 'a' }] }] },
    { x: [{ day: 2, tasks: [{ name: 'a' }] }] },
  ],
  [
    'a right, by taking away or granting another one each',
    [{ id: 1, rights: ['a', 'b', 'c'] }],
    [{ id: 1, rights: ['a', 'c', 'd'] }],
    [{ id: 1, rights: ['a', 'b', 'e'] }],
    [{ id: 1, rights: ['a', 'e', 'd'] }],
  ],
  ['a row that is gone here', { x: [a, b] }, { x: [a] }, { x: [a, member('b', 'y')] }, { x: [a] }, ['x']],
  [
    'a row that is gone elsewhere',
    { x: [a, b] },
    { x: [a, member('b', 'y')] },
    { x: [a] },
    { x: [a, member('b', 'y')] },
    ['x'],
  ],
])('here and elsewhere somebody changed %s', (_, before, edited, now, value, conflicts = []) => {
  const options = {
    mergeByPart: ['loose'],
    keyOf: (row: { day?: number }) => row.day,
    mergeByEntry: ['rights'],
    mergeTogether: [['count', 'unit']],
  }
  expect(merge(before, edited, now, options)).toEqual({ value, conflicts })
})

test.each<[string, object, object, object, string[]]>([
  [
    'the other limit',
    { of: 'a', min: 1, max: 8 },
    { of: 'a', min: 2, max: 9 },
    { of: 'a', min: 1, max: 9 },
    [],
  ],
  [
    'its indicator',
    { of: 'b', min: 2, max: 8 },
    { of: 'a', min: 2, max: 9 },
    { of: 'b', min: 2, max: 8 },
    ['max'],
  ],
])('a limit that was changed elsewhere is merged with a change of %s', (_, edited, now, value, conflicts) => {
  const options = { mergeTogether: [['of', 'min', 'max']], mergeSubject: 'of' }
  expect(merge({ of: 'a', min: 2, max: 8 }, edited, now, options)).toEqual({ value, conflicts })
})
