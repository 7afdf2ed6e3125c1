import { expect, test } from 'vitest'
import { distinctPatientName, namesOf } from './namesOf'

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
  expect(distinctPatientName(patient, others)).toBe(name)
})

test('where sex and age are the same too, remark, disease or phone number tell two patients apart', () => {
  const twin = { name: '王秀英', sex: 'Woman', age: 58 } as const
  const rows = [
    { patient: older },
    { patient: { ...twin, disease: '肺癌' }, remark: '住3床' },
    { patient: { ...twin, disease: '胃癌' } },
  ]
  expect(namesOf(rows)).toBe('王秀英（女，71岁）、王秀英（女，58岁，住3床）、王秀英（女，58岁，胃癌）')
  expect(namesOf(rows.slice(2), rows.slice(1))).toBe('王秀英（胃癌）')

  const added = ['13700000001', '057187654321'].map((phoneNo) => ({ patient: { ...twin, phoneNo } }))
  expect(namesOf(added)).toBe('王秀英（电话尾号0001）、王秀英（电话尾号4321）')
})

test('of several, the first are named and the rest counted', () => {
  const rows = [older, younger, { name: '陈广白' }, { name: '沈南星' }].map((patient) => ({ patient }))
  expect(namesOf(rows)).toBe('王秀英（女，71岁）、王秀英（女，58岁）、陈广白等4人')
  expect(namesOf(rows.slice(0, 1), rows)).toBe('王秀英（女，71岁）')
})
