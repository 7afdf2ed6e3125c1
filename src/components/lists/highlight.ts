/** A part of a text that is highlighted as a whole (`hit`), or not at all. */
export interface TextRun {
  text: string
  hit: boolean
}

/**
 * Which parts of a text are highlighted for a keyword. Upper and lower case count as the same:
 * - `character`: every character that occurs anywhere in the keyword
 * - `match`: every occurrence of the keyword; `typed` also rewrites each as the keyword was typed
 * - `first`: the first occurrence of the keyword
 *
 * `exact` is like `match`, but upper and lower case differ.
 */
export type HighlightMode = 'character' | 'match' | 'typed' | 'first' | 'exact'

const literal = (text: string) => text.replace(/[\\^$.*+?()[\]{}|/]/g, '\\$&')

const FIRST_IN_VIEW = 8
const LEAD = 4

/**
 * Shortens the beginning of a text if the keyword is far from it. Otherwise the keyword could be hidden where the
 * text's end is cut off.
 */
export function fromHit(text = '', keyword = '') {
  const at = text.search(new RegExp(literal(keyword), 'iu'))
  return at > FIRST_IN_VIEW ? `…${[...text.slice(0, at)].slice(-LEAD).join('')}${text.slice(at)}` : text
}

/** Splits a text into the parts that are highlighted for a keyword and those that are not. */
export function highlightRuns(text: string, keyword: string, by: HighlightMode): TextRun[] {
  const sought =
    by === 'character' ? [...keyword.replace(/\s/g, '')].map(literal).join('|') : literal(keyword)
  if (!sought) return [{ text, hit: false }]

  const flags = by === 'exact' ? 'u' : 'iu'
  // Splitting at a captured pattern keeps the highlighted parts, at the odd places of the result.
  const pieces = text.split(new RegExp(by === 'character' ? `((?:${sought})+)` : `(${sought})`, flags))
  if (by === 'first') pieces.push(pieces.splice(2).join(''))
  return pieces
    .map((piece, index) => {
      const hit = index % 2 === 1
      return { text: hit && by === 'typed' ? keyword : piece, hit }
    })
    .filter((run) => run.text)
}
