import { withLineBreaks } from '@/common/text'

export type ContentType = 'Text' | 'Voice'

/** The notice to a doctor who may only answer with templates. */
export const NO_CUSTOM_REPLY = '您没有自定义回复权限，请选择模板'

/** An answer being written. It has fields for both kinds, so that switching between text and voice loses nothing. */
export interface Answer {
  contentType: ContentType
  content: string
  /**
   * The line break in the stored text: "<br/>" in texts from the chat and in templates made of them, "\n" in others.
   */
  lineBreak: string
  picList: string[]
  voiceUrl: string
  /** The length of the recording in whole seconds. */
  voiceTime: number
  voiceTitle: string
  /** The transcript of the recording. */
  voiceText: string
}

/** An answer as templates and messages keep it: `content` is the text, or the recording's address. */
export interface StoredAnswer {
  contentType?: string
  content?: string
  extData?: { pictureUrl?: string[]; voiceLength?: number; text?: string }
}

export const emptyAnswer = (contentType: ContentType = 'Text'): Answer => ({
  contentType,
  content: '',
  lineBreak: '\n',
  picList: [],
  voiceUrl: '',
  voiceTime: 0,
  voiceTitle: '',
  voiceText: '',
})

export function answerFrom({ contentType, content = '', extData }: StoredAnswer): Answer {
  if (contentType !== 'Voice') {
    const text = withLineBreaks(content)
    const lineBreak = text === content ? '\n' : '<br/>'
    return { ...emptyAnswer(), content: text, lineBreak, picList: [...(extData?.pictureUrl ?? [])] }
  }
  return {
    ...emptyAnswer('Voice'),
    voiceUrl: content,
    voiceTime: extData?.voiceLength ?? 0,
    voiceText: extData?.text ?? '',
  }
}

/** The answer as it is stored. The fields of the kind that was not chosen are empty. */
export function storedAnswer({ contentType, ...answer }: Answer) {
  return contentType === 'Voice'
    ? {
        contentType,
        content: answer.voiceUrl,
        extData: { pictureUrl: [], voiceLength: answer.voiceTime, text: answer.voiceText },
      }
    : {
        contentType,
        content: answer.content.replaceAll('\n', answer.lineBreak),
        extData: { pictureUrl: answer.picList, voiceLength: 0, text: '' },
      }
}

/** An answer in words, for a question that shows two versions of it. */
export const answerText = ({ contentType, content, picList, voiceTime, voiceText }: Answer) =>
  contentType === 'Voice'
    ? `语音${voiceTime}秒 ${voiceText}`.trim()
    : [content, picList.length && `${picList.length}张图片`].filter(Boolean).join('\n')

/** Whether the answer is empty. Pictures without a text are an answer. */
export const isBlank = ({ contentType, content, picList, voiceUrl }: Answer) =>
  contentType === 'Voice' ? !voiceUrl : !content.trim() && picList.length === 0
