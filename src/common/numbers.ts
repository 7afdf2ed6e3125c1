/** A comma before three digits only groups them; any other is a decimal point. */
const GROUPED = /^[1-9]\d{0,2}(,\d{3})+(?!\d)/

/** Digits as a program reads them: "1,200.5" is 1200.5, and "12,5" is 12.5. */
export const plainDigits = (text: string) =>
  text.replace(GROUPED, (digits) => digits.replaceAll(',', '')).replaceAll(',', '.')

/**
 * What a doctor typed into a number field: the `text` to show while it is typed, and the plain `number`, which is
 * empty for none. "1,200" is 1200, and "1。5" is 1.5. More than the given decimals are rounded, in the text too.
 */
export function readTyped(typed: string, decimals = Infinity) {
  const text = typed
    .normalize('NFKC')
    .replaceAll('。', '.')
    .replace(/[^\d.,]/g, '')
  const plain = plainDigits(text)
  const [read] = /^\d*\.?\d*/.exec(plain) ?? ['']
  const isTooLong = (read.split('.')[1]?.length ?? 0) > decimals
  // Shifting the point in the text rounds 1.005 to 1.01, which no binary fraction would.
  const rounded = isTooLong ? `${Math.round(Number(`${read}e${decimals}`))}e-${decimals}` : read
  const number = /\d/.test(read) ? String(Number(rounded)) : ''
  return { text: isTooLong || read !== plain ? number : text, number }
}

/** Said where only whole numbers count. */
export const NOT_WHOLE = '请输入整数'

export const isWhole = (value: number | string = '') => Number.isInteger(Number(value))
