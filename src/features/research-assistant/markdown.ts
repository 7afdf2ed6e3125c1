import MarkdownIt from 'markdown-it'
import cjkFriendly from 'markdown-it-cjk-friendly'

const markdown = new MarkdownIt({ html: true, linkify: true, typographer: true, breaks: true }).use(
  cjkFriendly,
)

const SIGNS = /^[-+*\d.) \t]*>(?=[^\s>])|\d\*(?=\d)|\((?=(?:c|r|tm)\))/gim
const HIDDEN = 0xe000

/**
 * Hides signs that Markdown would misread, by letters of no meaning: ">65岁" is no quotation, "0.5*2*3" stresses no 2,
 * and class "(C)" is no copyright.
 */
const hideSigns = (source: string) =>
  source.replace(
    SIGNS,
    (found) => found.slice(0, -1) + String.fromCharCode(HIDDEN + found.charCodeAt(found.length - 1)),
  )
const showSigns = (html: string) =>
  html.replace(/[\ue000-\ue07f]/g, (letter) => String.fromCharCode(letter.charCodeAt(0) - HIDDEN))

/** Turns Markdown into HTML. The HTML is not safe yet: draw it with `MarkupView`. */
export const renderMarkdown = (source: string) => showSigns(markdown.render(hideSigns(source)))

/**
 * The length of the part of a growing text that further words cannot change. That is all but the last two
 * blocks, since a half-written line may yet turn out to continue the list or table before it.
 */
export function settledLength(source: string) {
  const blockLines = markdown
    .parse(hideSigns(source), {})
    .flatMap(({ level, map }) => (level === 0 && map ? map[0] : []))
  const lines = source.split(/^/m)
  return blockLines.length > 2 ? lines.slice(0, blockLines.at(-2)).join('').length : 0
}
