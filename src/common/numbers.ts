import { halfWidth } from './text'

/** A form's number field: its name, and which numbers it takes. */
export interface NumberField {
  label: string
  /** How many decimals the number may have; none unless given. */
  decimals?: number
  /** Whether the number may be negative. */
  signed?: boolean
  /** How many digits the number may have before its decimals; ten unless given. */
  digits?: number
}

const READABLE = /^([-−+]?)([1-9]\d{0,2}([,\s])\d{3}(?:\3\d{3})*|\d*)(?:\.(\d*))?$/
/** A number. Its fraction is taken without the zeros with which a server may fill up a price. */
const PLAIN = /^(-?)(\d+)(?:\.(?=\d)(\d*?)0*)?$/

function withoutEnding(text: string, unit: string) {
  const ending = halfWidth(unit).toLowerCase()
  return ending && text.toLowerCase().endsWith(ending) ? text.slice(0, -ending.length).trimEnd() : text
}

/** Removes the unit from a typed number. For a price, "￥199", "199元" and "199/月" all mean 199元/月. */
const withoutUnit = (text: string, unit: string) =>
  unit.startsWith('元')
    ? withoutEnding(withoutEnding(text, unit.slice(1)), '元').replace(/^[¥￥]\s*/, '')
    : withoutEnding(text, unit)

/**
 * The plain number that a person reads in what was typed: 1200 in "1，200 元", with the field's own `unit`. What is not
 * clearly one number, such as "1/2", "7-10" or "2周", stays as it is, for the form to refuse it.
 */
export function readTyped(typed: string, unit = '') {
  const text = halfWidth(typed).replace(/[。｡]/g, '.').trim()
  const [, sign = '', whole = '', , fraction = ''] = READABLE.exec(withoutUnit(text, unit)) ?? []
  if (!whole && !fraction) return text && typed
  const digits = whole.replace(/\D/g, '').replace(/^0+/, '') || '0'
  const rest = fraction.replace(/0+$/, '')
  return (sign && sign !== '+' ? '-' : '') + digits + (rest && `.${rest}`)
}

/**
 * Why a form must refuse the text in a number field; undefined if the text is fine. Whether the field may be empty is
 * up to the form.
 */
export function numberFault(
  { label, decimals = 0, signed, digits = 10 }: NumberField,
  value: number | string = '',
) {
  if (value === '') return undefined
  const [, sign, whole = '', fraction = ''] = PLAIN.exec(String(value)) ?? []
  if (!whole) return `${label}请只填一个数字`
  if (sign && !signed) return `${label}不能小于0`
  if (whole.length > digits) return `${label}过大`
  if (fraction.length > decimals) return decimals ? `${label}最多${decimals}位小数` : `${label}请输入整数`
}

/**
 * What a number field puts into the record: a number. A text that the field refuses stays a text, and so does an empty
 * one.
 */
export const typedValue = (field: NumberField, text: string) =>
  text === '' || numberFault(field, text) ? text : Number(text)
