import { getUnit } from '@/common/clinicalText'
import { printedRange, type LabResult } from '@/common/results/labResults'
import type { Sex } from '@/features/patients/api'
import type { ParseNode } from '../api'
import { child, fieldText, textOf } from '../tree'

const RANGES = ['参考范围', '参考区间', '参考值', '正常范围', '正常值']

/**
 * The part of a printed range that applies to the patient's sex, as in "男130-175；女115-150" or "130-175(男) 115-150(女)".
 * Any other text stays as it is.
 */
function rangeFor(sex: Sex, text: string) {
  const isNamedLast = /[男女]\D*$/.test(text)
  const parts = isNamedLast
    ? text.matchAll(/(?<range>[<>≤≥＜＞]?\d[^男女;；,，、(（]*)[(（\s]*(?<name>[男女])/g)
    : text.matchAll(/(?<name>[男女])性?[^男女\d<>≤≥＜＞]*(?<range>[^男女;；,，、]*)/g)
  const own = [...parts].find(({ groups }) => groups?.name === (sex === 'Man' ? '男' : '女'))
  return own?.groups?.range?.replace(/[)）/\s]*(成[年人])?\s*$/, '') || text
}

/** The tree of a lab sheet, with each printed range cut to the part for the patient's sex. */
export const ofSex = (sex: Sex | undefined, nodes: ParseNode[]): ParseNode[] =>
  sex
    ? nodes.map((node) => ({
        ...node,
        ...(RANGES.includes(node.title ?? '') && { value: rangeFor(sex, textOf(node)) }),
        ...(node.children && { children: ofSex(sex, node.children) }),
      }))
    : nodes

/** What a laboratory reported of one item. */
export function labResultOf(item: ParseNode | undefined, title = item?.title): LabResult {
  const result = child(item, '检查结果')
  const unit = getUnit(result)
  const reported = { title, value: textOf(result).trim(), unit, word: fieldText(item, '定性结果') }
  const range = fieldText(item, ...RANGES)
  return { ...reported, ownRange: printedRange(range, reported) }
}
