import type { ParseNode } from '../api'
import { fields, node, record } from '../testTrees'
import { NA, PD, PR, SD } from './conclusion'

// Evaluation trees for tests.

const OFFERED = { selectItems: [PR, SD, PD, NA] }
const SITES = { selectItems: [{ value: '肝', selectItems: [{ value: '右叶' }] }, { value: '脑' }] }

export const lesion = (
  position: string | string[],
  size: number | string = '',
  unit: ParseNode = { units: ['mm'] },
) =>
  node('病灶', [
    node('病灶位置', { value: position, ...SITES }),
    node('病灶直径', size, unit),
    node('评估方法', size ? 'CT' : ''),
  ])

interface Parts {
  target?: ParseNode[]
  fresh?: ParseNode[]
  hasNew?: string
  newSum?: number | string
  overall?: string
}

export function tree({
  target = [lesion(['肺', '上叶'], 20)],
  fresh = [lesion([])],
  hasNew = '无',
  newSum = '',
  overall = PR,
}: Parts = {}) {
  const nonTarget = node('病灶', fields({ 病灶位置: '胸膜', 病灶状态: '存在', 评估方法: 'CT' }))
  return node('疗效评价', [
    node('评价日期', '2025-03-01 00:00:00'),
    node('靶病灶评估', [
      node('评估结论', PR, OFFERED),
      node('直径总和', 20, { units: ['mm'] }),
      node('多项', target),
    ]),
    node('非靶病灶评估', [node('评估结论', SD, OFFERED), node('多项', [nonTarget])]),
    node('新病灶评估', [
      node('是否有新病灶', hasNew),
      node('新病灶直径总和', newSum, { units: ['mm'] }),
      node('多项', fresh),
    ]),
    node('总体结论', overall, OFFERED),
  ])
}

export const progression = () =>
  tree({
    hasNew: '有',
    overall: PD,
    fresh: [lesion(['肝', '右叶'], 14), lesion(['肝', '右叶'], 11), lesion(['脑'], 9)],
  })

export const shortForm = () => node('疗效评价', fields({ 评价日期: '2025-03-01', 方法: 'CT', 结论: SD }))

export function withOlderTitles(root: ParseNode): ParseNode {
  const text = JSON.stringify(root).replaceAll('病灶评估"', '病灶"').replaceAll('"评估方法', '"其他')
  return JSON.parse(text.replace(/"病灶(位置|直径)/g, '"$1'))
}

export const evaluation = (root: ParseNode, rest = {}) => record('e', [root], { patientId: 'p', ...rest })
