import { expect, test } from 'vitest'
import type { HostRole } from '../host'
import type { AxisItem } from './api'
import { courseEvents } from './courseEvents'

const read = (title: string, dataItem?: AxisItem, role: HostRole = 'doctor') =>
  courseEvents([{ title, startTime: '2025-01-05 00:00:00', endTime: '2025-03-01', dataItem }], role)[0]

test('an unknown kind is left out, and for a data manager also those of the doctor alone', () => {
  expect(read('中药')).toBeUndefined()
  for (const title of ['基因检测', '内分泌治疗', '细胞治疗', '抗体偶联治疗']) {
    expect(read(title)?.label).toBe(title)
    expect(read(title, {}, 'dataManager')).toBeUndefined()
  }
})

test.each([
  ['疾病进展(PD)', 'doctor', '疾病进展(PD)', true],
  ['疾病稳定(SD)', 'doctor', '疾病稳定(SD)', false],
  ['', 'doctor', '疗效评价', false],
  ['', 'dataManager', '', false],
] as const)('an evaluation concluding "%s" for a %s', (总体结论, role, label, open) => {
  const event = read('疗效评价', { values: { 总体结论, 靶病灶评估: '部分缓解(PR)' } }, role)
  expect(event).toMatchObject({ label, open, date: '2025-01-05' })
  expect(event?.blocks[0]?.lines).toEqual([{ label: '靶病灶评估：', text: '部分缓解(PR)' }])
})

test.each([
  [
    '化疗',
    { 通用名: '卡铂', 商品名: '甲', 剂量: 200, 单位: 'mg', 用药开始日期: '01-05' },
    '卡铂：200mg',
    '(01-05)',
  ],
  ['靶向', { 商品名: '甲', 剂量: '80', 用药结束日期: '03-01' }, '甲:80', '(~03-01)'],
  ['免疫', { 通用名: '乙', 单位: 'mg' }, '乙', ''],
])('a drug line under %s', (title, values, text, note) => {
  const event = read(title, { children: [{ children: [{ values }] }] })
  expect(event?.courses?.[0]?.[0]?.lines).toEqual([{ text, note }])
})

test('a tap on a course opens the right record', () => {
  const children = [{ dataId: 'course', children: [{ dataId: 'a' }, { dataId: 'b' }] }]
  const opened = (title: string, dataId?: string) =>
    read(title, { dataId, children })?.courses?.[0]?.map(({ id }) => id)
  expect(opened('化疗', 'event')).toEqual(['event'])
  expect(opened('化疗')).toEqual(['course'])
  expect(opened('药物联合', 'event')).toEqual(['a', 'b'])
  expect(courseEvents([{ title: '手术', dataId: 'own' }], 'doctor')[0]?.blocks[0]?.id).toBe('own')
})

test('a finding shows its first filled field, and a dose of zero is no dose', () => {
  const finding = {
    values: { 模板名称: '病理', 诊断日期: '01-02', 分化程度: '', 病理结果: '一<br/>二', 检查所见: '三' },
  }
  expect(read('诊断', { children: [finding] })?.blocks[1]).toMatchObject({
    heading: '病理（01-02）',
    lines: [{ text: '一\n二' }],
  })
  const doses = (总剂量: string) => read('放疗', { values: { 总剂量, 单位: 'Gy' } })?.blocks[0]?.lines
  expect(doses('0')).toEqual([])
  expect(doses('60')).toEqual([{ label: '总剂量 :', text: '60Gy' }])
})
