import MarkdownIt from 'markdown-it'
import cjkFriendly from 'markdown-it-cjk-friendly'

const markdown = new MarkdownIt({ html: true, linkify: true, typographer: true, breaks: true }).use(
  cjkFriendly,
)

/** The HTML is not safe yet: draw it with `MarkupView`. */
export const renderMarkdown = (source: string) => markdown.render(source)

/**
 * The length of the part of a growing text that further words cannot change. That is all but the last two
 * blocks, since a half-written line may yet turn out to continue the list or table before it.
 */
export function settledLength(source: string) {
  const blockLines = markdown
    .parse(source, {})
    .flatMap(({ level, map }) => (level === 0 && map ? map[0] : []))
  const lines = source.split(/^/m)
  return blockLines.length > 2 ? lines.slice(0, blockLines.at(-2)).join('').length : 0
}
