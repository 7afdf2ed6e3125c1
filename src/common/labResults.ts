import { factorBetween, isUnit, plainText } from './labScales'
import type { NormalRange } from './labUnits'

/** A comma before three digits only groups them; any other is a decimal point. */
const GROUPED = /^[1-9]\d{0,2}(,\d{3})+(?!\d)/

/** Digits as a program reads them: "1,200.5" is 1200.5, and "12,5" is 12.5. */
const plainDigits = (text: string) =>
  text.replace(GROUPED, (digits) => digits.replaceAll(',', '')).replaceAll(',', '.')

/** How a result departs from what is normal. "abnormal" tells no side; "unclear" can't be judged. */
export type Flag = 'high' | 'low' | 'abnormal' | 'unclear'

/** Told by a sign as well as by colour. */
export const FLAG_SIGNS: Record<Exclude<Flag, 'unclear'>, { sign: string; name: string }> = {
  high: { sign: '↑', name: '偏高' },
  low: { sign: '↓', name: '偏低' },
  abnormal: { sign: '异常', name: '异常' },
}

export interface LabResult {
  /** The indicator. */
  title?: string
  value?: number | string
  unit?: string
  /** The report's own judgement, such as "偏低" or "未见异常". */
  word?: string
  /** The range that the laboratory goes by. */
  ownRange?: NormalRange
}

type Mark = Exclude<Flag, 'unclear'> | 'normal'

/** The first that fits counts. */
const MARKS: [mark: Mark, words: RegExp][] = [
  ['high', /^(h+|high|高)$|[↑▲△]|[偏过升增稍略]高|高于/],
  ['low', /^(l+|low|低)$|[↓▼▽]|[偏过降减稍略]低|低于/],
  [
    'abnormal',
    /^([*!]+|pos|positive|\d?[+±]+|\+[1-4]|\+\/?-)$|阳性|异常|[不非未][^见]*正常|abnormal|危急|检出|超出/,
  ],
  ['normal', /^(n|normal|neg|negative|-)$|阴性|正常|未见/],
]
const DENIALS =
  /(未(?!能?(排除|除外))|没有?|无(?!法)|非(?=异常))[^,;。、\s]*?(异常|不正常|阳性|检出|[偏过升增降减稍略][高低])+/g

/** Too little to be measured is neither low nor a finding by itself: "低于检测下限", "<检出限". */
const UNDETECTED = /(([<≤]|小于|低于)\s*[^上\s]*检[测出]|检[测出][^上\s]*以下).*/

const wordsOf = (text: string) =>
  text
    .replace(/[↑↓▲▼△▽]+/g, ' $& ')
    .split(/[\s(),;]+/)
    .filter(Boolean)

/** What a laboratory's words say of a result: "1200 H", "偏高" and "↑" are high. */
export function markIn(text: string): Mark | undefined {
  const words = wordsOf(plainText(text).toLowerCase().replace(UNDETECTED, '').replace(DENIALS, ' 正常 '))
  return MARKS.find(([, pattern]) => words.some((word) => pattern.test(word)))?.[0]
}

const SIGNS = {
  above: ['>', '>=', '≥', '≧', '》', '〉', '大于', '高于', '超过'],
  below: ['<', '<=', '≤', '≦', '《', '〈', '小于', '低于', '不足'],
}

/** The number of a text that says nothing else but a unit and marks. "3-5", "1:320", "3+" and "12OO" say more. */
function measuredIn(text: string, { title = '', unit = '' }: LabResult) {
  const [, before = '', digits, after = ''] = /^([^\d.]*?)([+-]?[\d.,]+(?:e[+-]?\d+)?)(.*)$/i.exec(text) ?? []
  // Without a unit, "+2" is a grade.
  if (digits?.startsWith('+') && !unit) return undefined
  const amount = Number(plainDigits(digits ?? '?'))
  const [signs, behind] = [wordsOf(before), wordsOf(after)]
  const beyond = (['above', 'below'] as const).find((side) =>
    signs.some((word) => SIGNS[side].includes(word)),
  )

  // Behind a lung's volume, L stands for litres.
  const isVolume = /^l$/i.test(unit) || /[肺气]|尿量|^FE?V/i.test(title)
  const isMark = (word: string) => !/^[+±-]/.test(word) && !(isVolume && /^l$/i.test(word)) && !!markIn(word)
  const isSign = (word: string) => !!beyond && SIGNS[beyond].includes(word)
  const ownUnit = behind.filter((word) => !isMark(word)).join('')
  const isPlain = signs.every((word) => isSign(word) || isMark(word)) && (!ownUnit || isUnit(ownUnit, unit))
  if (!isPlain || Number.isNaN(amount)) return undefined
  const marks = [...signs.filter((word) => !isSign(word)), ...behind].filter(isMark)
  return { amount, beyond, unit: ownUnit || unit, marks: marks.join(' ') }
}

export interface Reading {
  /** Beside the number, or else that of the result. */
  unit: string
  /** On the given scale. Undefined for words, and for a unit that measures something else. */
  amount?: number
  /** The amount is only the limit of what could be measured, as in ">1000". Never without an amount. */
  beyond?: 'above' | 'below'
  /** The laboratory's own judgement. */
  mark?: Mark
}

/** A range that was copied with its result: "1.2 (3.5-9.5)". */
const RANGE_BEHIND = /[([][^()[\]]*\d\s*[-–—~]+\s*\d[^()[\]]*[)\]]$/

/** What a result says on the scale of a unit, or else on its own. */
export function readResult(result: LabResult, scale?: string | null): Reading {
  const text = plainText(String(result.value ?? ''))
    .replace(RANGE_BEHIND, '')
    .replace(UNDETECTED, '<0')
  const measured = measuredIn(text, result)
  const mark = markIn(`${measured ? measured.marks : text} ${result.word ?? ''}`)
  const unit = measured?.unit ?? result.unit ?? ''
  const factor = factorBetween(unit, scale ?? unit, result.title)
  if (!measured || !factor) return { unit, mark }
  return { unit, amount: Number((measured.amount * factor).toPrecision(10)), beyond: measured.beyond, mark }
}

/** A range's bounds on its own scale. One of 0 means none. */
const boundsOf = (range?: NormalRange) =>
  [range?.minNormalValue, range?.maxNormalValue].map((bound) => Number(bound) || undefined)

/** Where a result lies in a range. Undefined if that can't be said, as of ">30" where 37 is the most. */
export function placeIn(result: LabResult, range?: NormalRange): 'high' | 'low' | 'normal' | undefined {
  const { amount, beyond } = readResult(result, range?.unit)
  const [min, max] = boundsOf(range)
  if (amount === undefined || !(min || max)) return undefined
  if (max && beyond !== 'below' && (beyond ? amount >= max : amount > max)) return 'high'
  if (min && beyond !== 'above' && (beyond ? amount <= min : amount < min)) return 'low'
  const isOpen = beyond === 'above' ? max || amount < (min ?? 0) : beyond && (min || amount > (max ?? 0))
  return isOpen ? undefined : 'normal'
}

const BOUND = '\\s*(\\d[\\d,]*(?:\\.\\d+)?)'
const PRINTED = new RegExp(
  `^(${[...SIGNS.above, ...SIGNS.below, '~'].join('|')})?=?${BOUND}(?:\\s*([-–—~∼〜至到]+)(?:${BOUND})?)?\\s*(.*)$`,
)

/** A range as reports print it beside a result: "3.5-9.5", "参考值：<37 U/mL". The unit is that of the result. */
export function printedRange(text: string, unit: string): NormalRange | undefined {
  const bare = plainText(text)
    .replace(/^((参考|正常)(值|范围|区间)?[:\s]*)+/, '')
    .replace(/^[([]([^()[\]]*)[)\]]$/, '$1')
  const [, sign = '', first, dash, second, own] = PRINTED.exec(bare) ?? []
  if (!first || !(sign || dash)) return undefined
  const isLeast = !sign || SIGNS.above.includes(sign)
  return {
    minNormalValue: isLeast ? plainDigits(first) : undefined,
    maxNormalValue: isLeast ? second && plainDigits(second) : plainDigits(first),
    unit: own || unit || undefined,
  }
}

/**
 * How a result departs from its range, else what its laboratory says of it. Undefined is normal, and nothing else:
 * what can't be judged is "unclear".
 */
export function flagOf(result: LabResult, range?: NormalRange): Flag | undefined {
  const place = placeIn(result, range)
  if (place === 'high' || place === 'low') return place
  if (!place && result.ownRange) return flagOf({ ...result, ownRange: undefined }, result.ownRange)
  const { mark } = readResult(result)
  const [min, max] = boundsOf(range)
  // Of a tumour marker, which has only an upper bound, less is never worse.
  const isHarmless = (mark === 'low' && max && !min) || (mark === 'high' && min && !max)
  if (mark && mark !== 'normal' && !isHarmless) return mark
  return mark || place ? undefined : 'unclear'
}

/** The sign that follows a result, unless the laboratory has put it there: "1200↑". */
export const signOf = (flag: keyof typeof FLAG_SIGNS, value: number | string) =>
  String(value).includes(FLAG_SIGNS[flag].sign) ? '' : FLAG_SIGNS[flag].sign

/** Where a result is drawn as plain text: "3.2↓". */
export const signed = (value: number | string, flag?: Flag) =>
  flag && flag !== 'unclear' ? `${value}${signOf(flag, value)}` : String(value)
