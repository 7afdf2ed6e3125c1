/** A phone number, or most of one, as people write or dictate it. */
const PHONE = /^\d(\s?\d){6,}$/

/**
 * What to look for when this was typed or dictated: "陈广白。" means 陈广白, and "138 0000 0001" a number without blanks.
 * Stops alone mean nothing.
 */
export function soughtWords(text: string) {
  const words = text.replace(/^[\s。．，、？！,.?!]+|[\s。．，、？！,.?!]+$/g, '')
  return PHONE.test(words) ? words.replace(/\s/g, '') : words
}
