import { flagOf, placeIn, readResult, type LabResult } from '@/common/labResults'
import { plainText } from '@/common/labScales'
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

/** A title in one spelling: hospitals differ in the kind of their brackets, in blanks and in capitals. */
export const speltTitle = remembered((title) => plainText(title).replace(/\s/g, '').toLowerCase())

/** The range of an indicator that a lab record titles so. */
export const rangeFor = (title = '', ranges: readonly IndicatorRange[]) =>
  ranges.find((range) => speltTitle(indicatorLabel(range)) === speltTitle(title))

export const rangeName = ({ earlyWarningSettingType }: IndicatorRange) =>
  earlyWarningSettingType === 'System' ? '参考范围：' : '自定义范围：'

/** How a result is marked, and by which range if that is news: a team's own, or one that the laboratory disagrees with. */
export function judge(result: LabResult, ranges: readonly IndicatorRange[]) {
  const range = rangeFor(result.title, ranges)
  const isOutside = ['high', 'low'].includes(placeIn(result, range) ?? '')
  const isNews = range?.earlyWarningSettingType !== 'System' || readResult(result).mark === 'normal'
  return { flag: flagOf(result, range), markedBy: isOutside && isNews ? range : undefined }
}

/** What raised a warning is abnormal, even where its range does not tell the side. The server has compared the two. */
export function warningFlag({ keyIndicatorsCTCAE: range, ...entry }: Omit<WarningEntry, 'id'>) {
  const unit = entry.unit ?? range?.unit
  return flagOf({ ...entry, unit, title: indicatorLabel(entry), word: '异常' }, { unit, ...range })
}
