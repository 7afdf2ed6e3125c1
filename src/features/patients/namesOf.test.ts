import { expect, test } from 'vitest'
import { nameOf, namesOf } from './namesOf'

const older = { name: '王秀英', age: 71 }
const younger = { patientName: '王秀英', age: 58 }

test.each([
  [older, '王秀英（71岁）'],
  [younger, '王秀英（58岁）'],
  [{ name: '王秀英' }, '王秀英'],
  [{}, '该患者'],
  [undefined, '该患者'],
])('%j is called %s', (patient, name) => {
  expect(nameOf(patient)).toBe(name)
})

test('a note stands behind the age', () => {
  expect(nameOf(older, '2026-12-30')).toBe('王秀英（71岁，2026-12-30）')
  expect(nameOf({ name: '王秀英' }, '2026-12-30')).toBe('王秀英（2026-12-30）')
})

test('of several, the first are named and the rest counted', () => {
  const rows = [older, younger, { name: '陈广白' }, { name: '沈南星' }].map((patient) => ({ patient }))
  expect(namesOf(rows)).toBe('王秀英（71岁）、王秀英（58岁）、陈广白等4人')
})
