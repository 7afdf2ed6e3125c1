import { expect, test } from 'vitest'
import type { ParseNode, PatientMedicalRecord } from '../api'
import type { HostRole } from '../host'
import { fields, node, record } from '../testTrees'
import { treatmentGroups, treatmentOptions } from './treatments'

type Values = Parameters<typeof fields>[0]

const drugs = (kind: string, drug: Values, period: Values = {}) =>
  node(kind, [...fields(period), node('药物', [node('药', fields(drug))])])
const surgery = (日期: string) => node('手术', fields({ 名称: '肺叶切除', 日期 }))

/** One line for each block: its group, period, regimen and items with their records. */
const outline = (records: PatientMedicalRecord[], role: HostRole = 'doctor') =>
  treatmentGroups(records, role).flatMap(({ preTitle, blocks }) =>
    blocks.map(({ itemSubTitle, regimen, items }) =>
      [preTitle, itemSubTitle, regimen, ...items.map((item) => `${item.itemTitle}@${item.record.id}`)].join(
        '|',
      ),
    ),
  )

const START = '2025-01-02 00:00:00'
const area = (dose: number) => node('靶区', [node('实际总剂量', dose, { units: ['Gy'] })])

test.each<[ParseNode, HostRole, string[]]>([
  [drugs('化疗', { 通用名: '紫杉醇', 剂量: 240, 单位: 'mg' }), 'doctor', ['药物|2025-03-01||紫杉醇 240mg@a']],
  [drugs('化疗', { 通用名: '卡铂', 剂量: '130mg', 单位: 'mg' }), 'doctor', ['药物|2025-03-01||卡铂 130mg@a']],
  [drugs('靶向', { 商品名: '甲', 通用名: '乙', 用药开始日期: START }), 'doctor', ['药物|2025-01-02||甲@a']],
  [drugs('免疫', { 用药开始日期: START, 用药结束日期: '2025-01-02' }), 'doctor', ['药物|2025-01-02||@a']],
  [drugs('免疫', { 用药开始日期: START, 用药结束日期: '' }), 'doctor', ['药物|2025-01-02 至 --||@a']],
  [drugs('免疫', { 用药开始日期: '', 用药结束日期: '' }), 'doctor', ['药物|2025-03-01||@a']],
  [drugs('免疫', { 用药结束日期: null }), 'doctor', ['药物|2025-03-01||@a']],
  [drugs('免疫', { 用药开始日期: '2020-01-01' }, { 开始日期: START }), 'caseFile', ['免疫|2025-01-02||@a']],
  [drugs('免疫', { 通用名: '乙' }, { 结束日期: START }), 'caseFile', ['免疫|-- 至 2025-01-02||乙@a']],
  [drugs('靶向', {}, { 开始日期: START, 结束日期: '' }), 'caseFile', ['靶向|2025-01-02 至 --||@a']],
  [drugs('内分泌治疗', { 通用名: '乙' }), 'doctor', ['药物|2025-03-01||乙@a']],
  [drugs('化疗', { 通用名: '卡铂', 剂量: '', 单位: 'mg' }), 'dataManager', ['药物|2025-03-01||卡铂@a']],
  [node('介入治疗', fields({ 名称: 'TACE', 日期: START })), 'doctor', ['介入治疗|2025-01-02||TACE@a']],
  [node('化疗', fields({ 方案名称: 'TC' })), 'doctor', ['药物|2025-03-01||TC@a']],
  [node('化疗'), 'doctor', ['药物|2025-03-01||@a']],
  [node('冷冻消融', fields({ 治疗部位: '肝', 手术日期: START })), 'caseFile', ['冷冻消融|2025-01-02||肝@a']],
  [
    node('放疗', [...fields({ 开始日期: START, 结束日期: START }), node('靶区情况', [area(60), area(50)])]),
    'dataManager',
    ['放疗|2025-01-02 至 2025-01-02||总剂量 60Gy@a|总剂量 50Gy@a'],
  ],
])('treatment %#', (root, role, expected) => {
  expect(outline([record('a', [root])], role)).toEqual(expected)
})

test('drugs of one period share a block across records; nothing else does; the latest comes first', () => {
  const records = [
    record('a', [surgery(''), drugs('化疗', { 通用名: '紫杉醇', 用药开始日期: START })]),
    record('b', [surgery(START), drugs('化疗', { 通用名: '卡铂', 用药开始日期: START })]),
    record('c', [surgery(START), drugs('靶向', { 通用名: '乙', 用药开始日期: '2025年2月1日' })]),
  ]
  expect(outline(records)).toEqual([
    '手术|2025-03-01||肺叶切除@a',
    '手术|2025-01-02||肺叶切除@b',
    '手术|2025-01-02||肺叶切除@c',
    '药物|2025-02-01||乙@c',
    '药物|2025-01-02|TC|紫杉醇@a|卡铂@b',
  ])
})

test('a drug that bears no day, or one without its year, keeps its place among the others', () => {
  const given = (通用名: string, 用药开始日期: string, period = {}) =>
    drugs('化疗', { 通用名, 用药开始日期 }, period)
  const records = [
    record('older', [given('卡铂', '2025-02-01')], { diagnosisTime: '2025-02-01' }),
    record('undated', [given('顺铂', '', { 开始日期: '2025-03-08', 结束日期: '2025-03-09' })]),
    record('yearless', [given('紫杉醇', '2月20日')], { diagnosisTime: '2025-02-20' }),
    // A discharge summary tells of an old treatment.
    record('late', [given('吉西他滨', '', { 开始日期: '2025-01-05' })], { diagnosisTime: '2025-03-20' }),
  ]
  expect(outline(records)).toEqual([
    '药物|2025-03-08 至 2025-03-09||顺铂@undated',
    '药物|2月20日||紫杉醇@yearless',
    '药物|2025-02-01||卡铂@older',
    '药物|2025-01-05||吉西他滨@late',
  ])
  expect(outline(records, 'caseFile').at(-1)).toBe('化疗|2025-01-05||吉西他滨@late')
})

test('drugs without a day make up no regimen with those of another record', () => {
  const records = ['紫杉醇', '卡铂'].map((通用名) => record(通用名, [drugs('化疗', { 通用名 })]))
  expect(outline(records)).toEqual(['药物|2025-03-01||紫杉醇@紫杉醇', '药物|2025-03-01||卡铂@卡铂'])
})

test('the menu of the case file reaches every record', () => {
  const records = ['细胞治疗', '化疗', '化疗', '介入'].map((kind, id) =>
    record(`${id}`, [drugs(kind, { 通用名: '乙' })]),
  )
  expect(treatmentOptions(treatmentGroups(records, 'caseFile')).map(({ label }) => label)).toEqual([
    ...['免疫', '化疗 (2)', '靶向', '放疗', '手术', '抗血管治疗'],
    ...['细胞治疗 (1)', '介入 (1)'],
  ])
})
