import { expect, test } from 'vitest'
import { recordRows } from '../readers/recordRows'
import { fields, node, record } from '../testTrees'
import { fieldText, readTree } from '../tree'
import { answersIn, SURVIVAL_FORMS, survivalModel, type SurvivalAnswers } from './deathForm'
import { newestFirst, survivalEntries } from './survival'

const death: SurvivalAnswers = {
  values: {
    生存状态: '已死亡',
    死亡日期: '2025-03-01',
    死亡原因: '肺炎',
    信息提供人: '其他',
    获知渠道: '电话',
    随访日期: '2025-03-09',
  },
  others: { 信息提供人: '邻居', 获知渠道: '改选前写的' },
  pictures: ['a.png'],
}

test('a death is saved in nine fields and read back as it was entered', () => {
  const model = survivalModel(SURVIVAL_FORMS.doctor, death)
  const [root] = readTree(model)
  expect(model.diagnosisTimeObj).toBe('2025-03-01 00:00:00')
  expect(root?.children).toHaveLength(9)
  expect(root?.children?.slice(5, 7)).toMatchObject([
    { value: '其他', childrenValue: '邻居', children: [{ title: '其他', value: '邻居' }] },
    { value: '电话', childrenValue: null },
  ])
  const [entry] = survivalEntries(record('a', root ? [root] : []))
  expect(entry?.facts).toContainEqual({ name: '信息提供人', value: '其他：邻居' })
  expect(
    survivalModel(SURVIVAL_FORMS.doctor, answersIn(SURVIVAL_FORMS.doctor, root), readTree(model)),
  ).toEqual(model)
})

test("a living patient's record keeps what was typed about a death, and shows nothing of it", () => {
  const values = { ...death.values, 生存状态: '生存中' }
  const model = survivalModel(SURVIVAL_FORMS.doctor, { ...death, values })
  expect(model.diagnosisTimeObj).toBe('2025-03-01 00:00:00')
  expect(answersIn(SURVIVAL_FORMS.doctor, readTree(model)[0])).toMatchObject({ values, pictures: ['a.png'] })
  const stored = { ...model, id: 'a' }
  const shown = survivalEntries(stored).map(({ facts, pictures }) => [facts, pictures])
  expect(JSON.stringify([shown, recordRows(stored)])).not.toMatch(/2025-03-01|肺炎|邻居|a\.png/)
})

test("the data manager's record counts as a death, and keeps its own field through a doctor's edit", () => {
  const root = node('死亡记录', fields({ 死亡日期: '2025-03-01', 获知日期: '2025-03-04' }))
  const other = node('死亡记录', fields({ 生存状态: '生存中' }))
  const saved = survivalModel(SURVIVAL_FORMS.doctor, answersIn(SURVIVAL_FORMS.doctor, root), [other, root], 1)
  const [untouched, edited] = readTree(saved)
  expect(untouched).toEqual(other)
  expect(['生存状态', '死亡日期', '获知日期'].map((title) => fieldText(edited, title))).toEqual([
    '已死亡',
    '2025-03-01',
    '2025-03-04',
  ])
})

test.each([
  [{}, '请选择生存状态'],
  [{ 生存状态: '生存中' }, '请选择随访日期'],
  [{ 生存状态: '生存中', 随访日期: '2025-03-09' }, undefined],
  [{ 生存状态: '已死亡' }, undefined],
])("what the doctor's form misses in %j", (values, text) => {
  expect(SURVIVAL_FORMS.doctor.fault({ values, others: {}, pictures: [] })?.text).toBe(text)
})

test("the data manager's form asks for every field", () => {
  const values = { ...death.values, 是否与病程进展相关: '是', 是否与治疗相关: '否', 获知日期: '2025-03-04' }
  expect(SURVIVAL_FORMS.dataManager.fault(death)?.text).toBe('请选择是否与病程进展相关')
  expect(SURVIVAL_FORMS.dataManager.fault({ ...death, values, others: {} })?.text).toBe(
    '请输入信息提供人其他信息',
  )
  expect(SURVIVAL_FORMS.dataManager.fault({ ...death, values })).toBeUndefined()
})

test('entries are ordered by follow-up, else by when they were made', () => {
  const made = (id: string, 随访日期: string, createTime: string) =>
    record(id, [node('死亡记录', fields({ 生存状态: '生存中', 随访日期 }))], { createTime })
  const records = [made('a', '2025-01-01', '2025-06-01 08:00:00'), made('c', '', '2025-02-01 08:00:00')]
  expect(newestFirst(records.flatMap(survivalEntries)).map(({ day }) => day)).toEqual([
    '2025-02-01',
    '2025-01-01',
  ])
})
