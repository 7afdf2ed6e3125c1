/** @public True for a missing value and for an empty text or list; 0 and false are values. */
export function valueIsNull(value: unknown): boolean {
  return value == null || value === '' || (Array.isArray(value) && value.length === 0)
}

/** @public Whether a text is missing or empty. */
export const isStrEmpty = (text?: string | null) => !text

/** The first `length` characters and "...", or the whole text if it is no longer. */
export function retainString(text: string | null | undefined, length: number): string {
  return text && text.length > length ? `${text.slice(0, length)}...` : (text ?? '')
}

/** @public A position with two decimals, each coordinate split at its decimal point. */
export function formatLocation(longitude: number | string, latitude: number | string) {
  const split = (degrees: number | string) => Number(degrees).toFixed(2).split('.')
  return { longitude: split(longitude), latitude: split(latitude) }
}

/** A stored text with line breaks in place of its `<br>`. */
export const withLineBreaks = (content = '') => content.replace(/<br\s*\/?>/gi, '\n')

/** Letters, digits and signs of a Chinese keyboard in their plain form, without the invisible marks of a pasted text. */
export const halfWidth = (text: string) =>
  text.replace(/\p{Cf}/gu, '').replace(/[！-～]/g, (sign) => String.fromCharCode(sign.charCodeAt(0) - 0xfee0))
