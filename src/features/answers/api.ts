import type { Call } from '@/common/endpoints'

declare module '@/common/endpoints' {
  interface Endpoints {
    /** The transcript of the recording at the address `content`. */
    '/orvenaReplyTemplate/getVoiceText': Call<{ model: { content: string } }, { data?: { content?: string } }>
  }
}

/** A reply template as its list hands it on. `title` is the text, or the recording's address. */
export interface PickedTemplate {
  title?: string
  type?: 'Text' | 'Voice'
  extData?: { voiceLength?: number; pictureUrl?: string[] }
  voiceTitle?: string
}

/** A chat message on its way to the template editor. */
export interface MessageTemplate {
  contentType?: 'Text' | 'Voice'
  content?: string
  title?: string
  extData?: { pictureUrl?: string[]; voiceTime?: number }
}

declare module '@/common/storage' {
  interface StorageKeys {
    remind: PickedTemplate
    imTemplate: MessageTemplate
  }
}
