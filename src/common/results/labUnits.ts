import { withoutMarkup } from './labScales'

interface Conversion {
  titles: string[]
  /** The unit in which screens show the indicator. */
  unit: string
  /** The units in which laboratories send the indicator, in lower case, each with its factor. */
  from: Record<string, number>
}

const CONVERSIONS: Conversion[] = [
  {
    titles: ['白细胞（WBC）', '血小板计数（PLT）', '中性粒细胞（ANC）'],
    unit: '×10^9/L',
    from: { '/mm³': 0.001, 'mm³': 0.001 },
  },
  { titles: ['红细胞（RBC）'], unit: '×10^12/L', from: { '×10^6/mm³': 1, '/mm³': 1e-6, 'mm³': 1e-6 } },
  { titles: ['血红蛋白（Hb）'], unit: 'g/L', from: { 'g/dl': 10, 'mmol/l': 16.11 } },
  {
    titles: ['总胆红素（TBIL或STB）', '直接胆红素（DBIL）', '间接胆红素（IBIL）'],
    unit: 'μmol/L',
    from: { 'mg/dl': 17.1 },
  },
  { titles: ['肌酐（Cre）'], unit: 'μmol/L', from: { 'mg/dl': 88.4 } },
  { titles: ['尿素氮（BUN）'], unit: 'mmol/L', from: { 'mg/dl': 0.357 } },
  { titles: ['D二聚体（D_D或DD）'], unit: 'ug/mL', from: { 'mg/l': 1, 'ng/ml': 0.001 } },
  { titles: ['游离三碘甲状腺原氨酸（FT3）'], unit: 'pmol/L', from: { 'pg/ml': 1.54 } },
  { titles: ['游离甲状腺素（FT4）'], unit: 'pmol/L', from: { 'pmol/l': 1, 'ng/dl': 12.87 } },
  { titles: ['三碘甲状腺原氨酸（TT3）'], unit: 'ng/ml', from: { 'ug/dl': 10, 'nmol/l': 1 / 1.54 } },
  { titles: ['甲状腺素（TT4）'], unit: 'ng/ml', from: { 'ug/dl': 10, 'nmol/l': 0.777 } },
  { titles: ['促甲状腺激素（TSH）'], unit: 'μlU/ml', from: { 'miu/l': 1 } },
  { titles: ['甲状腺球蛋白抗体（TG-Ab）'], unit: 'IU/ml', from: { 'iu/l': 0.001 } },
  {
    titles: [
      '癌胚抗原（CEA）',
      '鳞状上皮细胞癌抗原(SCC)',
      '角蛋白19片段(CYFRA21-1)',
      '神经元特异性烯醇化酶(NSE)',
      '胃泌素释放肽前体(proGRP)',
    ],
    unit: 'ng/mL',
    from: { 'μg/l': 1, 'μg/ml': 1000, 'ng/l': 0.001, 'pg/ml': 0.001 },
  },
]

/** A lab value with four decimals. A smaller one keeps four digits, so that a trace is never rounded to 0. */
const rounded = (value: number) => Number(value.toFixed(4)) || Number(value.toPrecision(4))

/** The number of a lab value that is nothing but a number. "<0.5" and "3-5" have none. */
function numberIn(value: number | string): number | undefined {
  const amount = String(value).trim() ? Number(value) : NaN
  return Number.isFinite(amount) ? amount : undefined
}

const SUPERSCRIPTS = '⁰¹²³⁴⁵⁶⁷⁸⁹'

/** A unit as screens show it: "×10⁹/L" for "×10^9/L", "10^9/L" and "10*9/L". */
export const unitText = (unit = '') =>
  withoutMarkup(unit).replace(
    /[x×*]?10[\^*](\d+)/gi,
    (_, power: string) => `×10${[...power].map((digit) => SUPERSCRIPTS[Number(digit)]).join('')}`,
  )

export interface NormalRange {
  minNormalValue?: number | string | null
  maxNormalValue?: number | string | null
  unit?: string | null
}

/** An indicator's normal range, such as "36-37.3 ℃". An upper bound of 0 means none. */
export function getWarningVaule(rule?: NormalRange | null): string {
  if (!rule) return ''
  const bounds = [rule.minNormalValue ?? '', rule.maxNormalValue || ''].filter((bound) => bound !== '')
  return `${bounds.join('-')} ${unitText(rule.unit ?? '')}`
}

/**
 * A lab value converted to the unit in which screens show its indicator. A value such as "<0.5" keeps its own unit, and
 * converting a result again changes nothing.
 */
export function formatUnit<Value extends number | string | null | undefined>(
  title: string | undefined,
  givenUnit: string | null | undefined,
  value: Value,
): { title: string | undefined; unit: string; value: Value | number } {
  // Laboratories write "micro" as U+00B5 or as the Greek letter U+03BC, and "cubic" with any kind of 3.
  const unit = givenUnit?.replace('\u00b5', '\u03bc').replace(/(mm)\^?3/i, '$1³') ?? ''
  if (!title || !unit || !value) return { title, unit, value }
  const conversion = CONVERSIONS.find(({ titles }) => titles.includes(title))
  const factor = conversion?.from[unit.toLowerCase()]
  const amount = numberIn(value)
  if (conversion && factor && amount !== undefined) {
    return { title, unit: conversion.unit, value: rounded(amount * factor) }
  }
  return { title, unit, value: typeof value === 'number' ? rounded(value) : value }
}
