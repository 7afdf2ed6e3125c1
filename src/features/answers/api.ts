import type { Call } from '@/common/endpoints'

declare module '@/common/endpoints' {
  interface Endpoints {
    /** The transcript of the recording at the address `content`. */
    '/orvenaReplyTemplate/getVoiceText': Call<{ model: { content: string } }, { data?: { content?: string } }>
  }
}
