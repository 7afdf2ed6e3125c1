import type { Span } from '@/common/results/labFigures'
import { flagOf, placeIn, rangesOf, readResult, spanOf, type LabResult } from '@/common/results/labResults'
import { normalisedText } from '@/common/results/labScales'
import { memoize } from '@/common/results/memoize'
import type { Indicator, IndicatorRange, WarningEntry } from './api'

/** An indicator as lab records title it: "白细胞（WBC）". */
export function indicatorLabel({ keyIndicators = '', shortKeyIndicators }: Indicator): string {
  return shortKeyIndicators ? `${keyIndicators}（${shortKeyIndicators}）` : keyIndicators
}

/** An indicator as the warning screens show it: "白细胞(WBC)". */
export function indicatorName({ keyIndicators = '', shortKeyIndicators }: Indicator): string {
  return keyIndicators && shortKeyIndicators ? `${keyIndicators}(${shortKeyIndicators})` : keyIndicators
}

/**
 * The title of a lab indicator in one spelling, so that titles can be compared. Hospitals differ in the kind of their
 * brackets, in blanks and in capitals; "★白细胞计数(WBC)" is 白细胞（WBC）, and CA199 is CA19-9.
 */
export const normalisedTitle = memoize((title) =>
  normalisedText(title)
    .replace(/\s|^[*★☆]+/g, '')
    .replace(/(\w)-(?=\w)/g, '$1')
    .replace(/(计数|测定)(?=\()/, '')
    .toLowerCase(),
)

/**
 * Matches an indicator's name that is followed by its abbreviations alone, unlike "红细胞(rbc)分布宽度", "淋巴细胞(%)" and
 * "葡萄糖(餐后)".
 */
const ABBREVIATED = /^([^()]+)\(([\w或]+)\)$/

/** All names of the indicator with this title: 白细胞（WBC） is also called WBC, 白细胞 and 白细胞计数. */
const namesIn = memoize((spelt): string[] => {
  const [, name, abbreviations] = ABBREVIATED.exec(spelt) ?? []
  return name && abbreviations ? [name, `${name}计数`, `${name}测定`, ...abbreviations.split('或')] : [spelt]
})

/**
 * The fullest of the known titles for the same indicator: "CEA" and "癌胚抗原" give 癌胚抗原（CEA）, and 总胆红素（TBIL） gives
 * 总胆红素（TBIL或STB）. If several titles would fit, the given one stays.
 */
export function fullTitle(title: string, known: readonly string[]): string {
  const spelt = normalisedTitle(title)
  const isFuller = (other: string) =>
    other !== spelt && namesIn(spelt).every((name) => namesIn(other).includes(name))
  const [full = spelt, ...others] = new Set(known.filter(isFuller))
  return others.length ? spelt : full
}

const titleOf = (range: Indicator) => normalisedTitle(indicatorLabel(range))

/** The ranges or settings for the indicator that a lab record calls `title`, in any spelling. */
export function entriesTitled<Entry extends Indicator>(title: string, entries: readonly Entry[]): Entry[] {
  const full = fullTitle(title, entries.map(titleOf))
  return entries.filter((entry) => titleOf(entry) === full)
}

/** Whether a range is the platform's reference range. Any other was set by the team. */
export const isReference = ({ earlyWarningSettingType }: Indicator) => earlyWarningSettingType === 'System'

/**
 * The ranges for an indicator with this title in a lab record: the reference range, and the limits that the team has
 * set. Outside of a panel, the whole title must match.
 */
export function rangesFor(title = '', ranges: readonly IndicatorRange[], inPanel = true) {
  const own = inPanel
    ? entriesTitled(title, ranges)
    : ranges.filter((range) => titleOf(range) === normalisedTitle(title))
  return { reference: own.find(isReference), limits: own.find((range) => !isReference(range)) }
}

export const rangeName = (range: IndicatorRange) => (isReference(range) ? '参考范围：' : '自定义范围：')

/**
 * How a lab result is marked as too high or too low, and the range behind the mark if the doctor may not expect it: the
 * team's own limits, or a reference range that the report disagrees with.
 */
export function judge(result: LabResult, ranges: readonly IndicatorRange[]) {
  const { reference, limits } = rangesFor(result.title, ranges, !!result.inPanel)
  const [usual, teamLimits] = [spanOf(reference), spanOf(limits)]
  const { figure, mark } = readResult(result)
  const isOutside = (range?: Span) =>
    !!figure && !!range && ['high', 'low'].includes(placeIn(figure, range, result.title) ?? '')
  const isNews = mark === 'normal' || !!result.ownRange
  const isByReference = rangesOf(result, usual).some((range) => range === usual) && isOutside(usual)
  return {
    flag: flagOf(result, usual, teamLimits),
    markedBy: isOutside(teamLimits) ? limits : isNews && isByReference ? reference : undefined,
  }
}

/**
 * The mark of a lab result that raised a warning. The server has compared it with its range, so it counts as abnormal
 * even if the range does not tell whether it is too high or too low.
 */
export function warningFlag({ keyIndicatorsCTCAE: range, ...entry }: Omit<WarningEntry, 'id'>) {
  const unit = entry.unit ?? range?.unit
  return flagOf({ ...entry, unit, title: indicatorLabel(entry), word: '异常' }, spanOf({ unit, ...range }))
}
