import { Fragment, Slice, type ResolvedPos } from '@tiptap/pm/model'

/**
 * An editor's HTML as a page draws it the same way: there, an empty line has no height and several blanks
 * are one.
 */
export const forReaders = (html: string) =>
  html
    .replace(/(<(?:p|h\d)(?: [^>]*)?>|<br>)(?=<\/(?:p|h\d)>)/g, '$1<br>')
    .replace(/ {2,}/g, (blanks) => `${'&nbsp;'.repeat(blanks.length - 1)} `)

/**
 * The reverse for what a page doesn't draw, and the editor would: the break that ends a line. What other editors write
 * for an empty line and for underlined words, this one doesn't know.
 */
export const forEditor = (markup: string) =>
  markup
    .replace(/<br>(?=<\/(?:p|h\d)>)/g, '')
    .replace(/<div(?: [^>]*)?><br[^>]*><\/div>/gi, '<p></p>')
    .replace(/(<\/?)ins(?=[ >])/gi, '$1u')

/** Pasted text, line by line. By itself the editor leaves out the empty ones. */
export function linesOf(text: string, place: ResolvedPos) {
  const { schema } = place.doc.type
  const lines = text
    .split(/\r\n?|\n/)
    .map((line) => schema.node('paragraph', null, line ? schema.text(line, place.marks()) : undefined))
  return Slice.maxOpen(Fragment.from(lines))
}
