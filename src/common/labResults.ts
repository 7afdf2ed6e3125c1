import type { NormalRange } from './clinicalText'
import { formatUnit, isSameUnit, numberIn } from './labUnits'

/** How a result departs from what is normal. "abnormal" is the report's own word, where the range tells no side. */
export type Flag = 'high' | 'low' | 'abnormal'

/** Told by a sign as well as by colour. */
export const FLAG_SIGNS: Record<Flag, { sign: string; name: string }> = {
  high: { sign: '↑', name: '偏高' },
  low: { sign: '↓', name: '偏低' },
  abnormal: { sign: '异常', name: '异常' },
}

export interface LabResult {
  /** The indicator. */
  title?: string
  value?: number | string
  unit?: string
  /** The report calls it abnormal. */
  abnormal?: boolean
}

/** A result beyond what was measured, such as ">1000": on which side, and of what. */
export function beyondIn(value: number | string) {
  const [, sign, limit] = /^([<>≤≥＜＞])=?(.*)$/.exec(String(value).trim()) ?? []
  const amount = numberIn(limit ?? '')
  return sign && amount !== undefined
    ? { side: '>≥＞'.includes(sign) ? ('above' as const) : ('below' as const), amount }
    : undefined
}

/** Undefined within the range, and where nothing is known. A bound of 0 means none. */
export function flagOf(
  { title, value = '', unit = '', abnormal }: LabResult,
  range?: NormalRange,
): Flag | undefined {
  const beyond = beyondIn(value)
  const result = formatUnit(title, unit, beyond?.amount ?? numberIn(value))
  const boundOf = (bound: NormalRange['minNormalValue']) =>
    numberIn(formatUnit(title, range?.unit, bound).value ?? '') || undefined
  const [min, max] = [boundOf(range?.minNormalValue), boundOf(range?.maxNormalValue)]
  const rangeUnit = formatUnit(title, range?.unit, min ?? max).unit
  const isComparable = !result.value || !result.unit || !rangeUnit || isSameUnit(result.unit, rangeUnit)

  if (result.value !== undefined && isComparable) {
    const { value: amount } = result
    if (max && beyond?.side !== 'below' && (beyond ? amount >= max : amount > max)) return 'high'
    if (min && beyond?.side !== 'above' && (beyond ? amount <= min : amount < min)) return 'low'
  }
  return abnormal ? 'abnormal' : undefined
}

/** Where a result is drawn as plain text: "3.2↓". */
export const signed = (value: number | string, flag?: Flag) => `${value}${flag ? FLAG_SIGNS[flag].sign : ''}`
