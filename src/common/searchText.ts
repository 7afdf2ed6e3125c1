import { plainNumber } from './digits'

/**
 * The text to search for when `text` was typed or dictated: "陈广白。" gives 陈广白, and "138 0000 0001" the number without
 * blanks. Punctuation alone gives an empty text.
 */
export function searchTextOf(text: string) {
  const words = text.replace(/^[\s。．，、？！,.?!]+|[\s。．，、？！,.?!]+$/g, '')
  const number = plainNumber(words)
  // A text of seven or more digits is a phone number, or most of one.
  return /^\d{7,}$/.test(number) ? number : words
}

/**
 * Like `searchTextOf`, for a search for patients. Removes the blanks within a short name, which forms often have: "王
 * 芳".
 */
export function patientSearchTextOf(text: string) {
  const words = searchTextOf(text)
  // Only a name has a single character between blanks. Two words of two characters each are a remark.
  const isSpaced = /(^|\s)\S(\s|$)/.test(words)
  const name = words.replace(/\s/g, '')
  return isSpaced && /^\p{Script=Han}{2,4}$/u.test(name) ? name : words
}
