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

/** Whether a text is so many digits and nothing else. */
export const isDigits = (text: string, least: number, most = least) =>
  /^\d+$/.test(text) && text.length >= least && text.length <= most
