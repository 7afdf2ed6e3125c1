import { isUnit, normalisedText } from './labScales'
import { withoutNotes } from './labWords'

/**
 * A lab value or a normal range, from one number to another: 12 is from 12 to 12, "<0.5" from 0, and ">1000" to
 * Infinity.
 */
export interface Span {
  from: number
  to: number
  unit: string
}

/** The number that a lab value's text states. */
export interface Figure extends Span {
  /** What stands next to the number: marks such as "↑", and a footnote. */
  words: string
}

/** A number in a lab value. In "0.8E9/L" it is only 0.8: the power belongs to the unit. */
const NUMBER = '[+-]?\\.?\\d(?:[\\d.,]*\\d)?(?:e[+-]?\\d+(?!\\d|个?/))?'
const FIGURE = new RegExp(`^(.*?)(${NUMBER})(?:\\s*[-‐–—―─~∼∽〜至到一]+\\s*(${NUMBER}))?(.*)$`, 'is')
const GRADE = /^(\+[1-4]|[1-4]([-~][1-4])?\+)(?![\d.])/
const ABOVE = /([>≥≧》〉]|大于|高于|超过)(=|等于)?\s*$/
const BELOW = /([<≤≦《〈]|小于|低于|不足)(=|等于)?\s*$/
/**
 * The names of base excess, the only lab value that can be negative. Elsewhere, the "-" of "- 8.2" says that nothing
 * was found.
 */
const SIGNED = /剩余碱|碱剩余|碱过剩|\bS?BE(?![a-z])/i
/**
 * Numbers next to a lab value that say how often, how long after what, or when: "稀释10倍", "餐后2h", "培养5天", "13:20已报临床".
 */
const COUNTED = /(^|[^/\d.])\d[\d.]*\s*(倍|次(?!\/)|天|日|小?时|h(?![a-zA-Z\d])|:[0-5]\d(?!\d))/gu
/**
 * The pieces of the text next to a lab value: a unit such as "个/HP", signs, Chinese words, or anything else without a
 * blank in it.
 */
const TOKENS = /[个次万千百亿]+\/[^\s,;。]+|[*!↑▲△↓▼▽]+|\p{Script=Han}+|[^\s,;。*!↑▲△↓▼▽\p{Script=Han}]+/gu

/** Reads the digits of a lab value. A comma before three digits only groups them; any other is a decimal point. */
const amountOf = (digits: string) =>
  Number(
    digits
      .replace(/^[1-9]\d{0,2}(,\d{3})+(?!\d)/, (grouped) => grouped.replaceAll(',', ''))
      .replaceAll(',', '.'),
  )

/** Mends the misread digits of a lab value: "l3.4" is 13.4, "120。5" is 120.5, and "1.2×10^3" is 1200. */
const cleaned = (text: string, unit: string, isVolume: boolean) =>
  text
    .replace(/(^|[^\p{L}\d/])l(?=[l.]?\d)/gu, '$11')
    .replace(isVolume ? /$^/ : /(\d\.?)l(?![\p{L}/])/gu, '$11')
    .replace(/(\d)[。·](?=\d)/g, '$1.')
    .replace(/(\d)\.(?![\p{L}\d.])/gu, '$1')
    .replace(/\s*\/\s*/g, '/')
    .replace(/10\*(?=\d)/g, '10^')
    .replace(/\*(?=\s*10\^)/g, '×')
    // A power of ten before a "/" belongs to the unit and not to the number. So does one that the unit has too.
    .replace(/(\d)\s*[x×*]\s*10\^?([+-]?\d+)(?![\d.]|个?\/)/gi, (_, digit: string, power: string) =>
      normalisedText(unit).replace(/\D/g, '') === `10${power}` ? digit : `${digit}e${power}`,
    )
    .replace(/(^|[^\d×])10\^(\d+)(?![\d.]|个?\/)/g, '$11e$2')

/**
 * The number in a lab value's text, if there is nothing else but marks, its unit and a footnote. Undefined for "12OO",
 * "1:320" and "4.1→7.4", which give no certain number, and for "3+", which is a grade.
 */
export function figureIn(text: string, { title = '', unit = '' } = {}): Figure | undefined {
  // Whether an "L" after the number means litres, as for the volume of a lung, and not "low".
  const isVolume = /^l$/i.test(unit) || /[肺气]|尿量|^FE?V/i.test(title)
  const isMark = (word: string) => /^(h+|n)$/i.test(word) || (!isVolume && /^l+$/i.test(word))
  const signed = SIGNED.test(title) ? text.replace(/^([+-])\s+(?=\d)/, '$1') : text
  const [said, notes] = withoutNotes(cleaned(signed, unit, isVolume))
  if (GRADE.test(said)) return undefined
  const [, lead = '', first, second = first, after = ''] = FIGURE.exec(said.replace(COUNTED, '$1 ')) ?? []
  if (!first || !second) return undefined

  const before = lead.replace(ABOVE, '').replace(BELOW, '')
  const [touching = ''] = /[^\s,;。*!↑▲△↓▼▽\p{Script=Han}]*$/u.exec(before) ?? []
  if (touching && !isMark(touching)) return undefined

  const words = [before]
  let own = ''
  let isAbove = ABOVE.test(lead)
  let isBelow = BELOW.test(lead)
  for (const [index, token] of (after.match(TOKENS) ?? []).entries()) {
    if (/^(\+$|以上)/.test(token)) isAbove = true
    else if (/^以下/.test(token)) isBelow = true
    else if (!own && !isMark(token) && isUnit(token, unit)) own = token
    else if (/\d|^[万千百亿]/.test(token)) return undefined
    else if (index || isMark(token) || /^[\s,;。、*!↑▲△↓▼▽\p{Script=Han}]/u.test(after)) words.push(token)
    else return undefined
  }
  const [from, to] = [amountOf(first), amountOf(second)]
  // Without `from <= to` the text states no number, or its range runs backwards: "35-9.5" has lost a decimal point.
  if (!(from <= to)) return undefined
  return {
    from: isBelow ? Math.min(0, from) : from,
    to: isAbove ? Infinity : to,
    unit: own || unit,
    words: [...words, notes && `(${notes})`].join(' ').trim(),
  }
}
