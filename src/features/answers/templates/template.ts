import type { Fault } from '@/runtime/fault'
import { answerFrom, isBlank, type Answer } from '../answer'
import type { MessageTemplate, PickedTemplate, ReplyTemplate } from '../api'

/** A reply template in the form in which its list hands it to the page that asked for one. */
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

export function faultOf(answer: Answer): Fault | undefined {
  const fault = (text: string) => ({ field: 'answer', text })
  const isText = answer.contentType === 'Text'
  if (!isText && !answer.voiceTitle.trim()) return fault('请输入语音标题')
  return isBlank(answer) ? fault(isText ? '请输入模板内容' : '请录入语音') : undefined
}
