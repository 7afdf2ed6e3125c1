import { answerFrom, type Answer } from '@/features/answers/answer'
import type { FormRecord } from './api'
import { applyDisplayRules, suggestedReply } from './items'

/** What the reply input starts with: the stored reply, else the form's suggestion. */
export function startingAnswer({ reply, msgType, voiceTime, formInput = [] }: FormRecord): Answer {
  return reply
    ? answerFrom({ contentType: msgType, content: reply, extData: { voiceLength: voiceTime } })
    : answerFrom({ content: suggestedReply(applyDisplayRules(formInput)) })
}

/**
 * Whether the answer is the doctor's own, written or recorded. Texts from the form or from a template are passed as
 * `given`, and do not count.
 */
export function isOwnAnswer({ contentType, content, voiceUrl }: Answer, ...given: string[]) {
  const present = contentType === 'Voice' ? voiceUrl : content
  return !!present.trim() && !given.includes(present)
}

/** What keeps a reply from being sent. */
export function replyFault({ contentType, content, voiceUrl, voiceTitle }: Answer, saveToTemplate: boolean) {
  const isVoice = contentType === 'Voice'
  if (isVoice && saveToTemplate && !voiceTitle) return "'保存到模板'请输入语音标题"
  return (isVoice ? voiceUrl : content.trim()) ? undefined : '回复内容不能为空'
}

export function replyFields({
  contentType: msgType,
  content,
  voiceUrl,
  voiceTime,
  voiceTitle: title,
}: Answer) {
  return msgType === 'Voice'
    ? { msgType, title, reply: voiceUrl, msgExtData: { voiceTime } }
    : { msgType, title, reply: content, msgExtData: null }
}
