import { expect, test } from 'vitest'
import { storage } from '@/common/storage'
import { categoryFilter, isBlankBody, unpick } from './article'
import { openingChoice } from './news/columns'

test('“未分类” is sent in a field of its own, not as a category', () => {
  expect([[], ['a'], ['noCategoryStr']].map(categoryFilter)).toEqual([
    {},
    { categoryIds: ['a'] },
    { categoryIds: [], noCategoryStr: 'true' },
  ])
})

test('a body of blank lines is empty, a picture alone is not', () => {
  expect(['', '<p> </p><p><br></p>', '<p><img src="a.png"></p>'].map(isBlankBody)).toEqual([
    true,
    true,
    false,
  ])
})

test('after “取消收录”, the copy of an article is no longer picked, but its original still is', () => {
  storage.set('patientEducation', [{ id: 'copy', refId: 'public' }, { id: 'public' }])
  storage.set('patientEducation_mass', [{ id: 'copy', refId: 'public' }, { id: 'public' }])
  unpick(({ refId }) => refId === 'public')
  expect(storage.get('patientEducation')).toEqual([{ id: 'public' }])
  expect(storage.get('patientEducation_mass')).toEqual([{ id: 'public' }])
})

test.each([
  [undefined, undefined, { parentId: 'a', id: 'a1' }],
  ['b', 'b2', { parentId: 'b', id: 'b2' }],
  ['b', 'b', { parentId: 'b', id: 'b1' }],
  ['gone', 'x', { id: 'x' }],
  ['gone', '', {}],
])('a link to the columns %s and %s opens %o', (parentId, id, choice) => {
  const columns = ['a', 'b'].map((name) => ({
    id: name,
    name,
    children: [1, 2].map((n) => ({ id: name + n, name })),
  }))
  expect(openingChoice(columns, parentId, id)).toEqual(choice)
})
