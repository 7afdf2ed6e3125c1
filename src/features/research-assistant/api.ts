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
  /** HTML of the data and the reasoning, Markdown of the text. */
  content?: string
  title?: string
  /** "four" marks the data details. */
  iconType?: string
  msgId?: string
}

export interface HistoryRow {
  id: string
  /** "user" for a question. */
  role?: string
  /** Of an answer: Markdown, or "生成中" while it is being written. */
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
  /** The server's id of an answer. */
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
  /** The kind of the latest event, while the stream runs. */
  loadingType?: AiStreamEvent['type']
  isGiveLike?: boolean | null
  /** Whether the connection was lost before the end of the answer. */
  isBrokenOff?: boolean
  /** "Text" is a bubble without controls. */
  msgType?: string
  errorMsg?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    /**
     * Opens an empty conversation, which does no harm if the call arrives twice. The question itself goes out with the
     * stream.
     */
    '/api/llm/chatMsg/createSession': Call<{ query: string }, { data?: { chatSessionId?: string } }>
    '/api/llm/chatMsg/stopChat': Write<{ chatSessionId: string }>
    /** Newest first. */
    '/api/llm/researchMessage/historyMessage': PagedCall<{ chatSessionId: string }, HistoryRow>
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
