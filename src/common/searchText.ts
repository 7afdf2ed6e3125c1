import { plainNumber } from './digits'

/**
 * The text to search for when this was typed or dictated: "陈广白。" means 陈广白, and "138 0000 0001" a number without
 * blanks. Stops alone mean nothing.
 */
export function searchTextOf(text: string) {
  const words = text.replace(/^[\s。．，、？！,.?!]+|[\s。．，、？！,.?!]+$/g, '')
  const number = plainNumber(words)
  // A phone number, or most of one.
  return /^\d{7,}$/.test(number) ? number : words
}

/**
 * Like `searchTextOf`, in a search for patients: a name may have blanks between its characters, as forms have it, "王 芳".
 */
export function patientSearchTextOf(text: string) {
  const words = searchTextOf(text)
  // Two words of two characters each are a remark rather than a name.
  const isSpaced = /(^|\s)\S(\s|$)/.test(words)
  const name = words.replace(/\s/g, '')
  return isSpaced && /^\p{Script=Han}{2,4}$/u.test(name) ? name : words
}
