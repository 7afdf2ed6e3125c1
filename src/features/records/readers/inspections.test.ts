import { expect, test } from 'vitest'
import type { IndicatorRange } from '@/features/warnings/api'
import type { ParseNode, PatientMedicalRecord } from '../api'
import { fields, labItem, node, panel, record } from '../testTrees'
import { inspectGroups } from './inspections'
import { indicatorsOf, trendOf } from './trend'

const WBC = '白细胞（WBC）'
const blood = (value: string | number, unit: string) => panel('血常规', labItem(WBC, value, unit))
const entryOf = (root: ParseNode) => inspectGroups([record('a', [root])])[0]?.items[0]
const indicators = (records: PatientMedicalRecord[]) => indicatorsOf(inspectGroups(records)[0]?.items ?? [])

const markers = panel(
  '肿瘤标志物',
  labItem('标志物', '4200', 'pg/mL', node('肿瘤标志物名称', '癌胚抗原（CEA）')),
  labItem('无名', '7', 'U/mL'),
)
const immunology = node('免疫学检测', [labItem('CD4', '38', '%')])
const clotting = node('凝血功能', [
  node('检验日期', '2025-03-01'),
  node('检验项目', [labItem('INR', '6.2'), labItem('凝血酶原时间（PT）', '58', 's')]),
])
const urine = node('尿常规', [labItem('尿蛋白', '', '', node('定性结果', '++'))])
const staining = node('免疫组化', [
  node('报告日期', '2025-03-01'),
  node('标记', { controlType: 'MultiBlock', value: '已选' }, fields({ HER2: '3+', 'Ki-67': '', ER: '阴性' })),
])
const lungOf = (day: string) =>
  node('肺功能', [
    node('报告日期', day),
    node('深吸气量(IC)', '', { unitValue: 'L' }),
    node('通气', [node('用力肺活量(FVC)', '2.40', { unitValue: 'L' }), node('其他', '1')]),
    node('肺功能检查备注', '配合欠佳'),
  ])
const lung = lungOf('2025-02-20 08:00:00')

test.each<[string, ParseNode, string[] | undefined]>([
  ['converted', blood('5600', '/mm³'), [`${WBC} 5.6 ×10^9/L`]],
  ['zero', blood(0, '×10^9/L'), [`${WBC} 0 ×10^9/L`]],
  ['no number, in its own unit', blood('<500', '/mm³'), [`${WBC} <500 /mm³`]],
  ['unanswered', blood('', '×10^9/L'), []],
  ['the only unit', panel('血生化', node('钾', [node('检查结果', 4, { units: ['mM'] })])), ['钾 4 mM']],
  ['markers by name', markers, ['癌胚抗原（CEA） 4.2 ng/mL']],
  ['immunology', immunology, ['CD4 38 %']],
  ['of any other sheet', clotting, ['INR 6.2', '凝血酶原时间（PT） 58 s']],
  ['told in words', urine, ['尿蛋白 ++']],
  ['plain answers', staining, ['HER2 3+', 'ER 阴性']],
  ['lung function', lung, ['深吸气量(IC)  L', '用力肺活量(FVC) 2.40 L', '备注 配合欠佳']],
])('results: %s', (_, root, rows) => {
  expect(
    entryOf(root)?.points?.map((point) => `${point.title} ${point.value} ${point.unit}`.trimEnd()),
  ).toEqual(rows)
})

test.each([
  ['CT', { 检查部位: '胸部', 诊断结果: '占位' }, { checkPart: ['胸部'], checkResult: '占位' }],
  [
    '病理',
    { 检查部位: '胸部', 诊断结果: '占位', 病理诊断: '腺癌' },
    { checkPart: undefined, checkResult: '腺癌' },
  ],
  ['穿刺', { 诊断结果: '占位', 病理诊断: '', 分化程度: '中' }, { checkResult: '占位' }],
])('findings of %s', (title, values, findings) => {
  expect(entryOf(node(title, fields(values)))).toMatchObject({ findings, points: [] })
})

test.each([
  ['男130-175；女115-150', '130-175'],
  ['女性:115～150 男性:130～175 g/L', '130～175 g/L'],
  ['男:130-175/女:115-150', '130-175'],
  ['新生儿170-200 男130-175 女115-150', '130-175'],
  ['成年男性（13-17.5g/dL） 成年女性（11.5-15g/dL）', '13-17.5g/dL'],
  ['130-175(男) 115-150(女)', '130-175'],
  ['≥130(男) ≥115(女)', '≥130'],
  ['男≥130, 女≥115', '≥130'],
])('of "%s" a man has the range %s', (printed, range) => {
  const hb = (text: string) =>
    panel('血常规', labItem('血红蛋白（Hb）', '118', 'g/L', node('参考范围', text)))
  const ownRange = (text: string) =>
    inspectGroups([record('a', [hb(text)])], 'Man')[0]?.items[0]?.points?.[0]?.ownRange
  expect(ownRange(range)).toBeDefined()
  expect(ownRange(printed)).toEqual(ownRange(range))
})

test('each root of a record is an entry of its own group', () => {
  const records = [record('a', [blood(4, ''), panel('血生化')]), record('b', [blood(5, '')])]
  const groups = inspectGroups(records).map(({ key, items }) => [key, ...items.map((e) => e.record.id)])
  expect(groups).toEqual([
    ['血常规', 'a', 'b'],
    ['血生化', 'a'],
  ])
})

test('lung function offers what was measured, under its report day if that names its year', () => {
  expect(indicators([record('a', [lung]), record('b', [lungOf('2月20日')])])).toMatchObject([
    { title: '用力肺活量(FVC)', points: [{ day: '2025-02-20' }, { day: '2025-03-01' }] },
  ])
})

const [whiteCells = { title: '', points: [] }] = indicators([
  record('d', [blood('溶血', '×10^9/L')], { diagnosisTime: '2025-04-01' }),
  // The same indicator as another hospital writes it.
  record('c', [panel('血常规', labItem('★白细胞计数 (WBC)', '6', '×10^9/L'))], {
    diagnosisTime: '2025-03-01',
  }),
  record('b', [blood('4200', '/mm³')], { diagnosisTime: '2025-02-01' }),
  record('a', [blood('0', '/mm³')], { diagnosisTime: '2025-01-01' }),
])

test('an indicator has one trend under all names by which hospitals call it, and no other has a part in that', () => {
  const named = (day: number, ...titles: string[]) =>
    record(`${day}`, [panel('血生化', ...titles.map((title) => labItem(title, `${day}`, 'U/L')))], {
      diagnosisTime: `2025-01-0${day}`,
    })
  const trends = indicators([
    named(4, '糖类抗原199(CA199)', 'TBIL', '载脂蛋白(A)', '载脂蛋白(B)', '肌酸激酶(CK)同工酶', '淋巴细胞(%)'),
    named(3, 'CA19-9', '总胆红素', '载脂蛋白', '肌酸激酶(CK)', '淋巴细胞'),
    named(2, '糖类抗原19-9', '总胆红素（TBIL）'),
    named(1, '糖类抗原19-9（CA19-9）', '中性粒细胞（ANC）'),
    record('0', [panel('血生化', labItem('中性粒细胞', '62', '%'))]),
  ])
  const valuesOf = (points: { value: unknown }[]) => points.map(({ value }) => value).sort()
  expect(trends.map(({ title, points }) => `${title} ${valuesOf(points).join(' ')}`)).toEqual([
    '糖类抗原199(CA199) 1 2 3 4',
    'TBIL 2 3 4',
    '载脂蛋白(A) 4',
    '载脂蛋白(B) 4',
    '肌酸激酶(CK)同工酶 4',
    '淋巴细胞(%) 4',
    '载脂蛋白 3',
    '肌酸激酶(CK) 3',
    '淋巴细胞 3',
    '中性粒细胞（ANC） 1',
    '中性粒细胞 62',
  ])
})

test('a short name joins the trend of the fullest one, but a total is not joined to its free part', () => {
  const sheet = (day: string, ...titles: string[]) =>
    record(day, [panel('血生化', ...titles.map((title) => labItem(title, day, 'U/L')))])
  const trends = indicators([
    sheet('3', '总胆红素（TBIL或STB）', '前列腺特异性抗原(FPSA)'),
    sheet('2', '总胆红素(TBIL)', '前列腺特异性抗原'),
    sheet('1', '总胆红素'),
  ])
  expect(trends.map(({ points }) => points.map(({ value }) => value))).toEqual([
    ['3', '2', '1'],
    ['3'],
    ['2'],
  ])
})

test('cells that are counted and given in per cent under one name are in the trend of the counted ones', () => {
  const cells = (title: string, value: string, unit = '×10^9/L') => labItem(title, value, unit)
  const trends = indicators([
    record('2', [panel('血常规', cells('中性粒细胞', '35', '%'), cells('中性粒细胞', '1.1'))]),
    record('1', [panel('血常规', cells('中性粒细胞（ANC）', '4'))]),
  ])
  expect(trends.map(({ points }) => points.map(({ value }) => value))).toEqual([['35', '1.1', '4']])
})

test('a trend goes from the oldest to the newest on one scale; what is no number stands at an edge', () => {
  const { points, unit } = trendOf(whiteCells, [])
  expect(points.map(({ day, value, label }) => `${day} ${value} ${label}`)).toEqual([
    '2025-01-01 0 0?',
    '2025-02-01 4.2 4.2?',
    '2025-03-01 6 6?',
    '2025-04-01 undefined 溶血?',
  ])
  expect(unit).toBe('×10^9/L')
})

test('results beyond what can be measured are judged and shown, also without any number', () => {
  const marker = (value: string) => ({ title: 'CA19-9', value, unit: 'U/mL', day: value })
  const range = {
    keyIndicators: 'CA19-9',
    maxNormalValue: 37,
    unit: 'U/mL',
    earlyWarningSettingType: 'System',
  }
  const trend = trendOf(
    { title: 'CA19-9', points: ['>1000', '<2', '阴性', '12（已稀释，14:30已报告医生）'].map(marker) },
    [range],
  )
  expect(trend.points).toMatchObject([
    { label: '<2', edge: 'bottom', alarming: false },
    { label: '>1000↑', edge: 'top', alarming: true },
    { label: '12（已稀释…', value: 12 },
    { label: '阴性', edge: undefined, alarming: false },
  ])
  expect(trend.top).toBe(50)
  // Without a range, the result itself gives the scale.
  expect(trendOf({ title: 'CA19-9', points: [marker('>1000')] }, []).top).toBe(1500)
})

test('results in several units stand on the scale of the range; what is not on it has no height', () => {
  const title = '血小板计数（PLT）'
  const sent = [
    ['190', '×10^9/L'],
    ['180', '*10^9/L'],
    ['9000', '/μL'],
    ['12', '%'],
  ]
  const points = sent.map(([value = '', unit = ''], day) => ({ title, value, unit, day: `2025-03-0${day}` }))
  const range = {
    keyIndicators: '血小板计数',
    shortKeyIndicators: 'PLT',
    minNormalValue: 125,
    unit: '×10^9/L',
    earlyWarningSettingType: 'System',
  }
  expect(trendOf({ title, points }, [range]).points).toMatchObject([
    { value: 190, label: '190', alarming: false },
    { value: 180, label: '180', alarming: false },
    { value: 9, label: '9000↓\n/μL', alarming: true },
    { value: undefined, edge: undefined, label: '12?\n%', alarming: false },
  ])
})

test('of two results of one day, the later one ends the trend', () => {
  const sheets = ['18:00', '08:00'].map((time) =>
    record(time, [blood(time === '18:00' ? 65 : 20, '×10^9/L')], { createTime: `2025-03-01 ${time}:00` }),
  )
  const [platelets = whiteCells] = indicators(sheets)
  expect(trendOf(platelets, []).points.map(({ value }) => value)).toEqual([20, 65])
})

test('days stand in their order however they are written', () => {
  const sheet = (day: string, value: string) =>
    record(day, [node('肺功能', fields({ 报告日期: day, '用力肺活量(FVC)': value }))])
  const [capacity = whiteCells] = indicators([sheet('2026/10/2', '1.9'), sheet('2026/9/30', '2.4')])
  expect(trendOf(capacity, []).points.map(({ day, value }) => [day, value])).toEqual([
    ['2026-09-30', 2.4],
    ['2026-10-02', 1.9],
  ])
})

test('a point that cannot be brought onto the scale names its own unit', () => {
  const points = [
    { title: '血糖', value: 5.1, unit: '', day: '2024-12-01' },
    { title: '血糖', value: 5.4, unit: 'mmol/L', day: '2025-01-01' },
    { title: '血糖', value: 97, unit: 'mg/dL', day: '2025-02-01' },
  ]
  expect(trendOf({ title: '血糖', points }, [])).toMatchObject({
    unit: 'mmol/L',
    points: [{ value: undefined, label: '5.1?' }, { value: 5.4 }, { label: '97?\nmg/dL' }],
  })
})

test('the band is the range of the newest result; limits of the team are lines', () => {
  const title = '血小板计数（PLT）'
  const sheet = (day: string, value: string, ...more: ParseNode[]) =>
    record(day, [panel('血常规', labItem(title, value, '×10^9/L', ...more))], {
      diagnosisTime: day,
      createTime: '2025-05-06 08:00:00',
    })
  const indicator = { keyIndicators: '血小板计数', shortKeyIndicators: 'PLT', unit: '/mm³' }
  const usual = {
    ...indicator,
    earlyWarningSettingType: 'System',
    minNormalValue: 125000,
    maxNormalValue: 350000,
  }
  const limits = {
    ...indicator,
    earlyWarningSettingType: 'Patient',
    minNormalValue: 50000,
    maxNormalValue: 350000,
  }
  const trend = (ranges: IndicatorRange[], ...sheets: PatientMedicalRecord[]) =>
    trendOf(indicators(sheets)[0] ?? whiteCells, ranges)

  expect(trend([limits, usual], sheet('2025-03-01', '58'), sheet('', '231'))).toMatchObject({
    unit: '×10^9/L',
    points: [{ label: '58↓', alarming: true }],
    undated: [{ value: '231', createTime: '2025-05-06 08:00:00', flag: undefined }],
    band: { from: 125, to: 350 },
    lines: [50, 350],
    top: 500,
  })
  const printed = sheet('2025-03-02', '110', node('参考范围', '100-300'))
  expect(trend([usual], sheet('2025-03-01', '110'), printed)).toMatchObject({
    points: [{ label: '110↓' }, { label: '110' }],
    band: { from: 100, to: 300 },
    lines: [],
    rangeText: '100-300 ×10⁹/L',
  })
  expect(trend([], sheet('2025-03-01', '110'))).toMatchObject({ band: undefined, top: undefined })
})
