import { expect, test } from 'vitest'
import { scaleGroups } from './filledForms'

test('scales are grouped by form, and a record without one is left out', () => {
  const scale = { formType: 'CommonScale', formScore: 6, createTime: '2026-03-01 09:00:00' } as const
  const groups = scaleGroups([
    { ...scale, id: 'a', form: { id: 'pain', title: '疼痛评分' } },
    { ...scale, id: 'b' },
    { ...scale, id: 'c', form: { id: 'pain', title: '疼痛评分' }, formType: 'Questionnaire' },
  ])
  expect(groups.map(({ title, kind, copies }) => [title, kind, copies.map(({ score }) => score)])).toEqual([
    ['疼痛评分', '量表', ['6分']],
    ['疼痛评分', '问卷', ['']],
  ])
})
