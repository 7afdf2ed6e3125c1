import { flagOf, placeIn, readResult, type LabResult } from '@/common/labResults'
import { plainText } from '@/common/labScales'
import { getWarningVaule } from '@/common/labUnits'
import { remembered } from '@/common/remembered'
import type { Indicator, IndicatorRange, WarningEntry } from './api'

/** An indicator as lab records title it: "白细胞（WBC）". */
export function indicatorLabel({ keyIndicators = '', shortKeyIndicators }: Indicator): string {
  return shortKeyIndicators ? `${keyIndicators}（${shortKeyIndicators}）` : keyIndicators
}

/** An indicator as the warning screens show it: "白细胞(WBC)". */
export function indicatorName({ keyIndicators = '', shortKeyIndicators }: Indicator): string {
  return keyIndicators && shortKeyIndicators ? `${keyIndicators}(${shortKeyIndicators})` : keyIndicators
}

/** Hospitals differ in the kind of their brackets, in blanks and in capitals. */
const spelt = remembered((title) => plainText(title).replace(/\s/g, '').toLowerCase())

/** The range of an indicator that a lab record titles so. */
export const rangeFor = (title = '', ranges: readonly IndicatorRange[]) =>
  ranges.find((range) => spelt(indicatorLabel(range)) === spelt(title))

/** "参考范围：3.5-9.5 ×10⁹/L" */
export const rangeText = (range: IndicatorRange) =>
  (range.earlyWarningSettingType === 'System' ? '参考范围：' : '自定义范围：') + getWarningVaule(range)

/**
 * How a result is marked, and the range to be named with it: a team's own, or one that disagrees with the laboratory.
 */
export function judge(result: LabResult, ranges: readonly IndicatorRange[]) {
  const range = rangeFor(result.title, ranges)
  const isOutside = ['high', 'low'].includes(placeIn(result, range) ?? '')
  const isNews = range?.earlyWarningSettingType !== 'System' || readResult(result).mark === 'normal'
  return {
    flag: flagOf(result, range),
    rangeNote: range && isOutside && isNews ? rangeText(range) : undefined,
  }
}

/** What raised a warning is abnormal, even where its range does not tell the side. The server has compared the two. */
export function warningFlag({ keyIndicatorsCTCAE: range, ...entry }: Omit<WarningEntry, 'id'>) {
  const unit = entry.unit ?? range?.unit
  return flagOf({ ...entry, unit, title: indicatorLabel(entry), word: '异常' }, { unit, ...range })
}
