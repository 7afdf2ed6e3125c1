import { halfWidth } from './text'

/**
 * The digits of a phone number, card or code, without blanks and other signs, and without the country's code before a
 * phone number. Letters stay, for the form to refuse them.
 */
export const readDigits = (typed: string) =>
  halfWidth(typed)
    .replace(/[^\p{L}\p{N}]/gu, '')
    .replace(/^86(?=1\d{10}$)/, '')

/** Whether a text is so many digits and nothing else. */
export const isDigits = (text: string, least: number, most = least) =>
  /^\d+$/.test(text) && text.length >= least && text.length <= most
