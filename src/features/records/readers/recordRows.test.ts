import { expect, test } from 'vitest'
import { flagOf } from '@/common/results/labResults'
import type { ParseNode } from '../api'
import { fields, labItem, node, panel, record } from '../testTrees'
import { recordRows, type RecordLine, type RecordRow } from './recordRows'

function textOf({ label, value, result, qualitative, note }: RecordLine) {
  const measured =
    result && `|${result.value}${result.unit && ` ${result.unit}`}${flagOf(result) === 'abnormal' ? '!' : ''}`
  const column = qualitative === undefined ? '' : `|${qualitative}`
  return `${label}${value === undefined ? '' : `=${value}`}${measured ?? ''}${column}${note ? `(${note})` : ''}`
}
const flat = (rows: RecordRow[]): string[] =>
  rows.flatMap((row) => [...row.lines.map(textOf), ...flat(row.children)])
const drawn = (root: ParseNode, loading = false) => flat(recordRows(record('a', [root], { loading })))

test.each<[ParseNode, string[]]>([
  [node('次数', 0, { units: ['次'] }), ['次数=0次']],
  [node('剂量', null, { unitValue: 'mg' }), ['剂量=--mg']],
  [node('剂量', 5, { units: ['mg', 'g'] }), ['剂量=5']],
  [node('部位', { value: ['左肺', '右肺'] }), ['部位=左肺,右肺']],
  [node('日期', '2023-05-01 08:00:00'), ['日期=2023-05-01']],
  [node('所见', '2023-05-01复查，较前缩小'), ['所见=2023-05-01复查，较前缩小']],
  [node('选择侵及部位', { fieldCode: 'x' }), ['侵及情况=--']],
  [node('分期', 'II', { loadingField: true }), ['分期(数据更新中...)']],
  [
    node('组', { controlType: 'None' }, [node('无类型', { controlType: undefined }, fields({ 甲: 1 }))]),
    ['甲=1'],
  ],
  [
    node('样本', '组织', { controlType: 'Cascader' }, fields({ 血液: '血浆', 组织: '穿刺' })),
    ['样本=组织 穿刺'],
  ],
])('a generic field %#', (field, lines) => {
  expect(drawn(node('其他', [field]))).toEqual(['其他', ...lines])
})

test('the short form keeps emphasised and filled nodes, also below one that it drops', () => {
  const root = node('其他', [
    node('甲', '', { emphasize: true }),
    node('乙', ''),
    node('丙', 1, { existValue: true }),
  ])
  expect(drawn(root)).toEqual(['甲=--', '丙=1'])
})

test('a record in which no node is marked for the short form is drawn in full', () => {
  const marks = { emphasize: false, existValue: false }
  expect(drawn(node('其他', marks, [node('甲', 1, marks)]))).toEqual(['其他', '甲=1'])
})

test('a lab item is one table row, in the unit of its report', () => {
  const items = [
    labItem('白细胞', '2600', '/mm³', node('定性结果', '异常')),
    labItem('嗜碱', 0, '%', node('定性结果', '未见异常')),
    labItem('血小板', '', 'x'),
    labItem('血红蛋白', 98, 'g/L', node('定性结果', ''), node('参考范围', '115-150')),
  ]
  expect(drawn(panel('血常规', ...items), true)).toEqual([
    '血常规(完整数据更新中...)',
    '项目',
    '白细胞|2600 /mm³!|异常',
    '嗜碱|0 %|未见异常',
    '血小板| x|--',
    ...['血红蛋白|98 g/L|--', '参考范围=115-150'],
  ])
  const acid = labItem('酸碱度', 9, '', node('定性结果', '异常'))
  expect(drawn(panel('尿常规', acid))).toEqual(['尿常规', '项目', '酸碱度', '检查结果|9!', '定性结果=异常'])
})

test('a tumour marker is titled with its name', () => {
  const item = node('标志物', fields({ 肿瘤标志物名称: 'CEA', 检查结果: 4.1 }))
  expect(drawn(panel('肿瘤标志物', item))).toEqual(['肿瘤标志物', 'CEA|4.1|--'])
})

test('an imaging report hides its grouping rows and shows each lesion as one block', () => {
  const lesion = (blockIndex: number, answer: string) => [
    node(`病灶${blockIndex}`, { controlType: 'MultiBlock', blockIndex }, fields({ 部位: '右肺' })),
    node('是否存在', answer, { blockIndex }, [node('数目', answer === '是' ? 2 : '', { unitValue: '个' })]),
  ]
  const size = node('大小', [node('长径', 16, { unitValue: 'mm' }), node('短径', 9, { unitValue: 'mm' })])
  const root = node('CT', '不显示', [
    node('所见', [node('肿瘤情况', [size])]),
    ...lesion(1, '是'),
    ...lesion(2, '否'),
  ])
  expect(drawn(root)).toEqual([
    ...['CT', '所见=--', '长径=16mm', '=9mm'],
    ...['病灶1', '是否存在=是', '数目=2个', '部位=右肺'],
    ...['病灶2', '是否存在=否'],
  ])
})

test('an older gene test shows only the options that were chosen', () => {
  const type = node('突变类型', '错义', [
    node('位点名称', '甲', fields({ 甲: 1, 乙: 2 })),
    ...fields({ 缺失: 3, 错义: 4 }),
  ])
  const root = node('基因检测', [node('基因', [node('基因名称', 'KRAS', [type])])])
  expect(drawn(root).slice(3)).toEqual(['突变类型=错义', '位点名称=甲', '甲=1', '错义=4'])
})
