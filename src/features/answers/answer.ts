export type ContentType = 'Text' | 'Voice'

/** An answer being written. It holds both kinds, so that switching between them loses nothing. */
export interface Answer {
  contentType: ContentType
  content: string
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
  picList: [],
  voiceUrl: '',
  voiceTime: 0,
  voiceTitle: '',
  voiceText: '',
})

export function answerFrom({ contentType, content, extData }: StoredAnswer): Answer {
  if (contentType !== 'Voice') {
    return { ...emptyAnswer(), content: content ?? '', picList: [...(extData?.pictureUrl ?? [])] }
  }
  return {
    ...emptyAnswer('Voice'),
    voiceUrl: content ?? '',
    voiceTime: extData?.voiceLength ?? 0,
    voiceText: extData?.text ?? '',
  }
}

/** The chosen kind alone; the other kind's fields are emptied. */
export function storedAnswer({ contentType, content, picList, voiceUrl, voiceTime, voiceText }: Answer) {
  return contentType === 'Voice'
    ? { contentType, content: voiceUrl, extData: { pictureUrl: [], voiceLength: voiceTime, text: voiceText } }
    : { contentType, content, extData: { pictureUrl: picList, voiceLength: 0, text: '' } }
}

/** Whether the chosen kind holds nothing. Pictures alone are an answer. */
export const isBlank = ({ contentType, content, picList, voiceUrl }: Answer) =>
  contentType === 'Voice' ? !voiceUrl : !content.trim() && picList.length === 0
