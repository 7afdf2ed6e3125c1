import { Fragment, Slice, type ResolvedPos } from '@tiptap/pm/model'

/**
 * Changes the editor's HTML so that a page draws it as the editor does. A page would give an empty line no height, and
 * would show several blanks as one.
 */
export const forReaders = (html: string) =>
  html
    .replace(/(<(?:p|h\d)(?: [^>]*)?>|<br>)(?=<\/(?:p|h\d)>)/g, '$1<br>')
    .replace(/ {2,}/g, (blanks) => `${'&nbsp;'.repeat(blanks.length - 1)} `)

/**
 * Changes stored markup so that this editor can read it. The editor would draw the `<br>` at the end of a line as an
 * empty line. It also doesn't know how other editors write empty lines (`<div><br></div>`) and underlining (`<ins>`).
 */
export const forEditor = (markup: string) =>
  markup
    .replace(/<br>(?=<\/(?:p|h\d)>)/g, '')
    .replace(/<div(?: [^>]*)?><br[^>]*><\/div>/gi, '<p></p>')
    .replace(/(<\/?)ins(?=[ >])/gi, '$1u')

/** Pasted text with one paragraph for each line. By itself, the editor would leave out empty lines. */
export function linesOf(text: string, place: ResolvedPos) {
  const { schema } = place.doc.type
  const lines = text
    .split(/\r\n?|\n/)
    .map((line) => schema.node('paragraph', null, line ? schema.text(line, place.marks()) : undefined))
  return Slice.maxOpen(Fragment.from(lines))
}
