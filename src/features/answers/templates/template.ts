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

/** A stored template, or a chat message, as the editor shows it. */
export function answerOf({
  contentType,
  content,
  title = '',
  extData,
}: MessageTemplate & Pick<ReplyTemplate, 'extData'>): Answer {
  const voiceLength = extData?.voiceLength ?? extData?.voiceTime
  return {
    ...answerFrom({ contentType, content, extData: { ...extData, voiceLength } }),
    voiceTitle: title,
  }
}

export function faultOf(answer: Answer) {
  if (answer.contentType === 'Text') return isBlank(answer) ? '请输入模板内容' : undefined
  if (!answer.voiceTitle.trim()) return '请输入语音标题'
  return isBlank(answer) ? '请录入语音' : undefined
}
