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

/** Other names and abbreviations that laboratories print, each with the one by which the platform knows the indicator. */
const OTHER_NAMES: Partial<Record<string, string>> = {
  丙氨酸氨基转移酶: '谷丙转氨酶',
  丙氨酸转氨酶: '谷丙转氨酶',
  gpt: 'alt',
  天冬氨酸氨基转移酶: '谷草转氨酶',
  天门冬氨酸氨基转移酶: '谷草转氨酶',
  天冬氨酸转氨酶: '谷草转氨酶',
  got: 'ast',
  血肌酐: '肌酐',
  血清肌酐: '肌酐',
  crea: 'cre',
  cr: 'cre',
  scr: 'cre',
  血红蛋白浓度: '血红蛋白',
  hgb: 'hb',
  'neut#': 'anc',
  'neu#': 'anc',
  'ne#': 'anc',
  促甲状腺素: '促甲状腺激素',
  游离t3: '游离三碘甲状腺原氨酸',
  游离t4: '游离甲状腺素',
  细胞角蛋白19片段: '角蛋白19片段',
  神经元特异烯醇化酶: '神经元特异性烯醇化酶',
  糖链抗原199: '糖类抗原199',
}

/**
 * The title of a lab indicator in one spelling, so that titles can be compared. Hospitals differ in the kind of their
 * brackets, in blanks and in capitals; "★白细胞计数(WBC)" is 白细胞（WBC）, CA199 is CA19-9, and 血红蛋白(HGB) is
 * 血红蛋白（Hb）. 甲状腺素(FT4) is only the free part of 甲状腺素, and gets the name 游离甲状腺素; the F in 皮质醇(F)
 * is cortisol itself.
 */
export const normalisedTitle = memoize((title) =>
  normalisedText(title)
    .replace(/\s|^[*★☆]+/g, '')
    .replace(/(\w)-(?=\w)/g, '$1')
    .toLowerCase()
    .replace(/((绝对(值|计?数)|#)(?=\((\w+#|anc)\))|计?数|数目|测定)(?=\()/, '')
    .replace(/^(?!游离|皮质醇)(?=.+\(f(psa|t[34])?\)$)/, '游离')
    .replace(/[^()]+/g, (name) => OTHER_NAMES[name] ?? name),
)

/**
 * Matches an indicator's name that is followed by its abbreviations alone, unlike "红细胞(rbc)分布宽度", "淋巴细胞(%)" and
 * "葡萄糖(餐后)".
 */
const ABBREVIATED = /^([^()]+)\(([\w或]+)\)$/

/** What a title may add to the name of an indicator. */
const ADDITIONS = ['', '计数', '数目', '数', '测定', '绝对值', '绝对数', '绝对计数']

/** All names of the indicator with this title: 白细胞（WBC） is also called WBC, 白细胞 and 白细胞计数. */
const namesIn = memoize((spelt): string[] => {
  const [, name, abbreviations] = ABBREVIATED.exec(spelt) ?? []
  return name && abbreviations
    ? [...ADDITIONS.map((addition) => name + addition), ...abbreviations.split('或')]
    : [spelt]
})

/**
 * The fullest of the known titles for the same indicator: "CEA" and "癌胚抗原" give 癌胚抗原（CEA）, and 总胆红素（TBIL） gives
 * 总胆红素（TBIL或STB）. If the titles that would fit are of several indicators, the given one stays.
 */
export function fullTitle(title: string, known: readonly string[]): string {
  const spelt = normalisedTitle(title)
  const isAsFull = (full: string, other: string) =>
    namesIn(other).every((name) => namesIn(full).includes(name))
  const fuller = known.filter((other) => other !== spelt && isAsFull(other, spelt))
  return fuller.find((full) => fuller.every((other) => isAsFull(full, other))) ?? spelt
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
