import { plainText } from '@/common/text'
import { answerFrom, isBlank, type Answer } from '../answer'
import type { MessageTemplate, PickedTemplate, ReplyTemplate } from '../api'

export const pickOf = ({
  contentType = 'Text',
  content,
  extData,
  title = '',
}: ReplyTemplate): PickedTemplate => ({
  type: contentType,
  title: content,
  extData,
  voiceTitle: title,
})

type Source = MessageTemplate & Pick<ReplyTemplate, 'extData'>

/** A stored template, or a chat message, as the editor shows it. */
export function answerOf({ contentType, content, title = '', extData }: Source): Answer {
  const voiceLength = extData?.voiceLength ?? extData?.voiceTime
  const answer = answerFrom({ contentType, content, extData: { ...extData, voiceLength } })
  return { ...answer, content: plainText(answer.content), voiceTitle: title }
}

/** A text that came with the chat's line-break marks is saved with them. */
export function contentOf({ contentType, content, voiceUrl }: Answer, { content: original = '' }: Source) {
  if (contentType === 'Voice') return voiceUrl
  return plainText(original) === original ? content : content.replaceAll('\n', '<br/>')
}

export function faultOf(answer: Answer) {
  if (answer.contentType === 'Text') return isBlank(answer) ? '请输入模板内容' : undefined
  if (!answer.voiceTitle.trim()) return '请输入语音标题'
  return isBlank(answer) ? '请录入语音' : undefined
}
