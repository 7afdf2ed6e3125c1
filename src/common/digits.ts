import { halfWidth } from './text'

const PHONE_LENGTH = 11

/**
 * The digits of a phone number, card or code that has at most so many, without blanks and other signs, and without the
 * country's code before a phone number. Letters stay, for the form to refuse them.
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

/** Whether a text is so many digits and nothing else. */
export const isDigits = (text: string, least: number, most = least) =>
  /^\d+$/.test(text) && text.length >= least && text.length <= most
