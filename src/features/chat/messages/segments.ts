import { withLineBreaks } from '@/common/text'
import type { ImMessage } from '../api'

export interface Segment {
  type: 'text' | 'link' | 'mention'
  text: string
}

/** A link in a text. It ends before Chinese punctuation, which often follows without a space. */
const LINK = /(https?:\/\/[^\s<，。；：！？、（）《》【】“”‘’…]+)/i
const MENTION =
  /<span(?: data-id="[^"<>]*")? style="color: ?#386EF5;?"(?: data-id="[^"<>]*")?>[@＠﹫]([^<]*)<\/span>/i
const REFERENCES: Record<string, string> = { '&amp;': '&', '&lt;': '<', '&gt;': '>' }

const decoded = (markup: string) =>
  markup.replace(/&(amp|lt|gt);/g, (reference) => REFERENCES[reference] ?? '')

/** A text cut into plain runs and links. Whatever else looks like markup stays as it was written. */
export function textSegments(content?: string): Segment[] {
  return withLineBreaks(content)
    .split(LINK)
    .map((text, index): Segment => ({ type: index % 2 ? 'link' : 'text', text }))
    .filter(({ text }) => text)
}

const markedSegments = (textNode: string) =>
  textNode.split(MENTION).flatMap((part, index): Segment[] =>
    (index % 2 ? [{ type: 'mention' as const, text: `@${part}` }] : textSegments(part)).map((segment) => ({
      ...segment,
      text: decoded(segment.text),
    })),
  )

/**
 * The text of a message, cut into plain runs, links and mentions. Only a note has mentions, and it begins with that of
 * its first receiver.
 */
export function messageSegments({ msgType, content, msgExtData, receiveUserList }: ImMessage): Segment[] {
  if (msgType !== 'Transfer' || !content) return textSegments(content)
  const receiver = receiveUserList?.[0]?.name
  const text = msgExtData?.textNode ? markedSegments(msgExtData.textNode) : textSegments(content)
  // The first receiver's mention is put before the text, unless the text begins with it already.
  const isLed = !receiver || text[0]?.text.trim() === `@${receiver}`
  return isLed ? text : [{ type: 'mention', text: `@${receiver} ` }, ...text]
}
