import { halfWidth } from './text'

const PHONE_LENGTH = 11

/**
 * What was typed into the field of a phone number, card or code, without blanks, other signs, and the country's code
 * before a phone number. `most` is the greatest number of digits. Letters stay, for the form to refuse them.
 */
export function readDigits(typed: string, most: number) {
  const digits = halfWidth(typed).replace(/[^\p{L}\p{N}]/gu, '')
  return most === PHONE_LENGTH ? digits.replace(/^86(?=1\d{10}$)/, '') : digits
}

/** A mobile number, as it is written in a chat. */
const MOBILE = /^(?:\+?86\p{Pd}?)?(1\d{2})\p{Pd}?(\d{4})\p{Pd}?(\d{4})$/u

/**
 * The number of a card or phone as it is sent: without blanks and in plain digits, so that the server recognises the
 * same number. The dash of a landline stays.
 */
export const plainNumber = (typed: string) =>
  halfWidth(typed)
    .replace(/\s/g, '')
    .replace(MOBILE, '$1$2$3')
    .replace(/^\d{17}x$/, (idCard) => idCard.toUpperCase())

/** Whether a text is nothing but digits, from `least` to `most` of them. */
export const isDigits = (text: string, least: number, most = least) =>
  /^\d+$/.test(text) && text.length >= least && text.length <= most
