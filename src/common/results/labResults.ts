import { figureIn, type Figure, type Span } from './labFigures'
import { factorBetween, normalisedText, withoutMarkup, withoutNamesakes } from './labScales'
import type { NormalRange } from './labUnits'
import { markIn, withoutNotes, type Mark } from './labWords'

/** How a lab result departs from what is normal. "abnormal" does not say to which side; "unclear" can't be judged. */
export type Flag = 'high' | 'low' | 'abnormal' | 'unclear'

/** The sign that a flagged result gets besides its colour, and the name of the flag. */
export const FLAG_SIGNS: Record<Exclude<Flag, 'unclear'>, { sign: string; name: string }> = {
  high: { sign: '↑', name: '偏高' },
  low: { sign: '↓', name: '偏低' },
  abnormal: { sign: '异常', name: '异常' },
}

export interface LabResult {
  /** The name of the indicator, such as "白细胞". */
  title?: string
  value?: number | string
  unit?: string
  /** The laboratory's own judgement, such as "偏低" or "未见异常". */
  word?: string
  /** The normal range that the lab report prints next to the result. */
  ownRange?: Span
  /**
   * Whether the result belongs to a blood panel, where "白细胞" is short for 白细胞（WBC）. In urine the same word means
   * something else.
   */
  inPanel?: boolean
}

/** Results that say that there was too little to be measured: "未检出", "低于检测下限". */
const ABSENT =
  /^((未|没有?)能?检(出|到|测[出到])|([<≤]|小于|低于)[^上\d]*检[测出][^\d]*|检[测出][^上\d]*以下)(\s|\d|$)/
/** Tests in which nothing should be found, so that "未检出" is normal. */
const FOREIGN = /dna|rna|病毒|抗[原体]|菌|毒素|虫|尿|便|隐血|潜血|培养|涂片/i

/** Reads a lab result: its number, if it states one, and how the laboratory judges it. */
export function readResult(result: LabResult): { figure?: Figure; mark?: Mark } {
  const { title = '', unit = '', word = '' } = result
  const text = normalisedText(String(result.value ?? ''))
  // Whether the result is "未检出", which counts as 0. For a clotting time it does not.
  const isAbsent = !title.includes('时间') && ABSENT.test(withoutNotes(text)[0])
  const figure = isAbsent ? { from: 0, to: 0, unit, words: '' } : figureIn(text, result)
  const marks = (figure ? [figure.words, word] : [`${text} ${word}`]).map((words) => markIn(words, title))
  if (isAbsent && FOREIGN.test(title)) marks.push('normal')
  return { figure, mark: marks.find((mark) => mark && mark !== 'normal') ?? marks.find(Boolean) }
}

/** Substances that never fall below a hundredth of their normal value. If a result does, its unit was misread. */
const STEADY = /肌酐|胆红素|[钾钠氯钙镁磷]/

/** A lab value converted to the unit of a range. Undefined if the two units don't measure the same. */
export function onScale({ from, to, unit }: Span, range: Span, title = '') {
  const factor = factorBetween(unit, range.unit, title)
  if (!factor) return undefined
  const least = Math.min(range.from || Infinity, range.to)
  const isMisread =
    factor !== 1 && least < Infinity && to * factor < least / 100 && STEADY.test(withoutNamesakes(title))
  const scaled = (amount: number) => Number((amount * (isMisread ? 1 : factor)).toPrecision(10))
  return { from: scaled(from), to: scaled(to), isMisread }
}

/**
 * Whether a lab value is above, below or within a range. Undefined if that can't be said, as for ">30" with an upper
 * limit of 37.
 */
export function placeIn(figure: Span, range: Span, title?: string): 'high' | 'low' | 'normal' | undefined {
  const { from, to, isMisread } = onScale(figure, range, title) ?? { from: NaN, to: NaN }
  if (from > range.to || (from === range.to && to > from)) return 'high'
  if (to < range.from || (to === range.from && to > from)) return 'low'
  // A result that equals its range is probably the range, read in place of the result. Only a count, such as "0-5" in
  // urine, is really written like its range.
  const isRange = from > 0 && from < to && from === range.from && to === range.to
  return from >= range.from && to <= range.to && !isMisread && !isRange ? 'normal' : undefined
}

/** An indicator's normal range, as the server sends it: 0 stands for no bound. */
export function spanOf(range?: NormalRange | null): Span | undefined {
  const [from = 0, to = Infinity] = [range?.minNormalValue, range?.maxNormalValue].map(
    (bound) => Number(bound) || undefined,
  )
  return from || to < Infinity ? { from, to, unit: range?.unit ?? '' } : undefined
}

/**
 * Reads the normal range that a lab report prints beside a result: "3.5-9.5", "参考值：<37 U/mL". A printed 0 is a bound.
 */
export function printedRange(text: string, result: LabResult): Span | undefined {
  if (!text) return undefined
  const { title = '' } = result
  const unit = result.unit || (readResult(result).figure?.unit ?? '')
  const bare = normalisedText(text)
    .replace(/^((参考|正常)(值|范围|区间)?[:\s]*)+/, '')
    .replace(/^~/, '<')
    .replace(/[-~]$/, '以上')
  const range = figureIn(bare, { unit })
  if (!range || range.words || (range.from === range.to && range.to)) return undefined
  // If only the result or only its range has a unit, it counts for both.
  const ownUnit = unit && range.unit
  if (!factorBetween(unit, ownUnit, title)) return undefined
  // Whether the result is in per cent and its range in fractions. Laboratories write only haematocrit and oxygen
  // saturation so.
  const isFraction =
    range.to <= 1 && /红细胞压积|比容|HCT|氧饱和/i.test(title) && (readResult(result).figure?.from ?? 0) > 1
  const scale = isFraction ? 100 : 1
  return { from: range.from * scale, to: range.to * scale, unit: ownUnit }
}

/**
 * Whether the range that a lab report prints is so far from the usual one that it must have lost a digit or its point.
 */
function isFarOff(own: Span, reference: Span, title?: string) {
  const { from, to } = onScale(own, { ...reference, from: 0, to: Infinity }, title) ?? reference
  const isFar = (bound: number, usual: number) => bound / usual > 3 || usual / bound > 3
  return (
    (from && reference.from && isFar(from, reference.from)) ||
    (reference.to < Infinity && isFar(to, reference.to))
  )
}

/**
 * The normal ranges by which a lab result is judged. The range that the report prints replaces the usual one, since it
 * fits the patient's sex and the laboratory's method. If the printed range looks misread, both count.
 */
export function rangesOf({ ownRange, title }: LabResult, reference?: Span): Span[] {
  if (!ownRange || !reference) return [ownRange ?? reference ?? []].flat()
  return isFarOff(ownRange, reference, title) ? [reference, ownRange] : [ownRange]
}

/** The second figure of a repeated or corrected measurement, as in "158（复查58）"; no time, date or per cent. */
const REPEATED =
  /(?:复[查测核检]|重[查测做]|[更修校]正|[手人]工|镜检)[^\d,;]{0,4}(\d+(?:\.\d+)?)(?![\d.]*[-:/%次倍月日])/

function repeatOf(figure: Figure): Figure[] {
  const [, digits] = REPEATED.exec(figure.words) ?? []
  return digits ? [{ ...figure, from: Number(digits), to: Number(digits) }] : []
}

/**
 * Words that judge a result, such as "正常", "N" or "未见升高". For a substance that everybody should have, only these words
 * make a result normal. "未见" alone does not: nobody is well without platelets.
 */
const JUDGEMENT = /[常高低超]|\bn(?!eg)/i

/** The names of an antibody that is no bad sign: a patient who has it is protected, as after a vaccination. */
const WELCOME = /表面抗体|HBsAb|抗-?HBs/i

/**
 * The flag of a lab result: how it departs from its range or from the team's `limits`, else what its laboratory says of
 * it. Undefined always means normal: what can't be judged is "unclear".
 */
export function flagOf(result: LabResult, reference?: Span, limits?: Span): Flag | undefined {
  const { figure, mark } = readResult(result)
  const ranges = rangesOf(result, reference)
  const figures = figure ? [figure, ...repeatOf(figure)] : []
  const placesIn = (range: Span) => figures.map((read) => placeIn(read, range, result.title))
  const places = ranges.flatMap(placesIn)
  const outside = [...places, ...(limits ? placesIn(limits) : [])].find(
    (place) => place && place !== 'normal',
  )
  // Whether the laboratory's mark is on a side where the range has no bound. A tumour marker has only an upper bound:
  // less is never worse.
  const isHarmless =
    ranges.length > 0 &&
    ((mark === 'low' && ranges.every(({ from }) => !from)) ||
      (mark === 'high' && ranges.every(({ to }) => to === Infinity)))
  const flag = outside ?? (mark === 'normal' || isHarmless ? undefined : mark)
  if (flag && flag !== 'normal') return flag !== 'low' && WELCOME.test(result.title ?? '') ? undefined : flag
  // A number that can't be compared with the result's range stays unclear, even if a word next to it says "normal".
  const isNormal =
    figure && places.length
      ? places.every((place) => place === 'normal')
      : mark && (JUDGEMENT.test(`${result.value} ${result.word}`) || !ranges.some(({ from }) => from > 0))
  return isNormal ? undefined : 'unclear'
}

/** The sign that a flag puts behind a lab value; empty if the laboratory has put it there: "1200↑". */
export const signOf = (flag: keyof typeof FLAG_SIGNS, value: number | string) =>
  String(value).includes(FLAG_SIGNS[flag].sign) ? '' : FLAG_SIGNS[flag].sign

/**
 * Splits a lab value such as "12 H（已复查）" into the number with its mark, and the footnote. The sign of a flag is drawn
 * between them.
 */
export function withFootnote(value: number | string): [number: string, footnote: string] {
  const text = withoutMarkup(String(value))
  const [, number = text, footnote = ''] =
    /^([^\p{Script=Han}]*?\d[^\s（([]*(?:\s+[HLN*!↑↓]+)?)(\s*[（([].*|\s+\p{Script=Han}.*)$/su.exec(text) ??
    []
  return [number, footnote]
}

/** A lab value with the sign of its flag, as plain text: "3.2↓". */
export function withFlagSign(value: number | string, flag?: Flag) {
  const [number, footnote] = withFootnote(value)
  return `${number}${flag === 'unclear' ? '?' : flag ? signOf(flag, value) : ''}${footnote}`
}
