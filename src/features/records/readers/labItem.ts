import { getUnit } from '@/common/clinicalText'
import { printedRange, type LabResult } from '@/common/labResults'
import type { ParseNode } from '../api'
import { child, fieldText, textOf } from '../tree'

/** What a laboratory reported of one item. */
export function labResultOf(item: ParseNode | undefined, title = item?.title): LabResult {
  const result = child(item, '检查结果')
  const unit = getUnit(result)
  const reported = { title, value: textOf(result).trim(), unit, word: fieldText(item, '定性结果') }
  const range = fieldText(item, '参考范围', '参考区间', '参考值', '正常范围', '正常值')
  return { ...reported, ownRange: printedRange(range, reported) }
}
