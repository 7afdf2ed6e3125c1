import type { Call, PagedCall, Write } from '@/common/server/endpoints'

export interface Question {
  query: string
  chatSessionId: string
  /** Whether the server first compiles figures from the doctor's own patients. */
  dataThinkingEnabled: boolean
}

/** One piece of an answer, as the server streams it. */
export interface AiStreamEvent {
  type?: 'data' | 'think' | 'text' | 'meta'
  /** The text of this piece: HTML for the data and the reasoning, Markdown for the answer itself. */
  content?: string
  /** The title of the data or the reasoning. It stays until a later piece has another. */
  title?: string
  /** The icon for this piece of the data; "four" stands for the data details. */
  iconType?: string
  msgId?: string
}

/** A question or answer of a past conversation, as the server stores it. */
export interface HistoryMessage {
  id: string
  /** Who wrote the message: "user" for a question. */
  role?: string
  /** The text of the question or answer. An answer is Markdown, or "生成中" while it is being written. */
  content?: string
  dataContent?: string
  thinkingContent?: string
  isGiveLike?: boolean | null
  errorMsg?: string
}

export interface ResearchChatSession {
  id: string
  title?: string
  createTime?: string
  userId?: string
}

/** One question, answer or welcome text of the conversation. */
export interface ResearchMessage {
  type?: 'User' | 'Ai'
  /** The id that the server has given to the answer. */
  id?: string
  /** A question's text, or a welcome text's HTML. */
  content?: string
  /** The Markdown of an answer, as far as it has arrived. */
  contentHistory?: string
  dataTitle?: string
  dataContent?: string
  showData?: boolean
  thinkTitle?: string
  thinkContent?: string
  showThink?: boolean
  /** The kind of the piece that has arrived last, while the answer is being written. */
  loadingType?: AiStreamEvent['type']
  isGiveLike?: boolean | null
  /** Whether the connection was lost before the end of the answer. */
  isBrokenOff?: boolean
  /** How the message is drawn: "Text" is a bubble without buttons. */
  msgType?: string
  errorMsg?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    /**
     * Opens an empty conversation with the assistant, which does no harm if the call arrives twice. The question itself
     * goes out with the stream.
     */
    '/api/llm/chatMsg/createSession': Call<{ query: string }, { data?: { chatSessionId?: string } }>
    '/api/llm/chatMsg/stopChat': Write<{ chatSessionId: string }>
    /** The questions and answers of a past conversation, newest first. */
    '/api/llm/researchMessage/historyMessage': PagedCall<{ chatSessionId: string }, HistoryMessage>
    '/api/llm/researchMessage/giveLike': Write<{ isGiveLike: boolean | null; msgId?: string }>
    '/api/llm/researchChatSession/sessionList': PagedCall<never, ResearchChatSession>
    '/api/llm/researchChatSession/removeSession': Write<{ chatSessionId: string; userId?: string }>
  }
}

declare module '@/common/server/metaData' {
  interface MetaData {
    AiChatWelcomeMsg: ResearchMessage[]
  }
}
