import { withLineBreaks } from '@/common/text'

export type ContentType = 'Text' | 'Voice'

export const NO_CUSTOM_REPLY = '您没有自定义回复权限，请选择模板'

/** An answer being written. It holds both kinds, so that switching between them loses nothing. */
export interface Answer {
  contentType: ContentType
  content: string
  /** How the text parts its lines where it is stored: the chat's texts, and what is made of them, with "<br/>". */
  lineBreak: string
  picList: string[]
  voiceUrl: string
  /** Whole seconds. */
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

/** The chosen kind alone; the other kind's fields are emptied. */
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

/** For a question that shows two of them. */
export const answerText = ({ contentType, content, picList, voiceTime, voiceText }: Answer) =>
  contentType === 'Voice'
    ? `语音${voiceTime}秒 ${voiceText}`.trim()
    : [content, picList.length && `${picList.length}张图片`].filter(Boolean).join('\n')

/** Whether the chosen kind holds nothing. Pictures alone are an answer. */
export const isBlank = ({ contentType, content, picList, voiceUrl }: Answer) =>
  contentType === 'Voice' ? !voiceUrl : !content.trim() && picList.length === 0
