import { expect, test } from 'vitest'
import { nameAmong, namesOf } from './namesOf'

const older = { name: '王秀英', sex: 'Woman', age: 71 } as const
const younger = { patientName: '王秀英', sexDesc: '女', age: 58 }
const others = [older, { name: '石决明', sexDesc: '男', age: 67 }, undefined]

test.each([
  [{ patientName: '石决明', sexDesc: '男', age: 67 }, '石决明'],
  [younger, '王秀英（女，58岁）'],
  [older, '王秀英'],
  [{ ...younger, patientName: '王\u200b秀英' }, '王\u200b秀英（女，58岁）'],
  [{ name: '王秀英' }, '王秀英'],
  [{}, '该患者'],
  [undefined, '该患者'],
])('%j is called %s', (patient, name) => {
  expect(nameAmong(patient, others)).toBe(name)
})

test('of several, the first are named and the rest counted', () => {
  const rows = [older, younger, { name: '陈广白' }, { name: '沈南星' }].map((patient) => ({ patient }))
  expect(namesOf(rows)).toBe('王秀英（女，71岁）、王秀英（女，58岁）、陈广白等4人')
  expect(namesOf(rows.slice(0, 1), rows)).toBe('王秀英（女，71岁）')
})
