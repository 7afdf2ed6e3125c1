import type { Call, PagedCall } from '@/common/server/endpoints'
import type { ImMessage } from '@/features/chat/api'
import type { RoomSummary, SystemMessage } from '@/features/messages/api'

/** The kinds of message that a search can ask for. The empty one finds every message, for the search by date. */
export type ServerSearchType = 'Text' | 'File' | 'RefUrl' | 'Notice' | ''

/** A chat room or a group of system messages in which something was found. */
export interface MessageSearchHit {
  itemType?: 'Im' | 'Group'
  matchMessageId?: string
  /** How many messages in the room or group match the search. */
  matchCunt?: number
  matchStr?: string
  /** The room's first match on the searched day. */
  firstMessageId?: string
  /** A category that the app only passes on, when it asks for all matches in the room or group. */
  msgCategoryGroup?: string
  imChatroomModel?: RoomSummary
  matchMessageType?: string
  messageTypeDesc?: string
  /** The system message that was found. It has no id: that is `matchMessageId`. */
  messageModel?: Omit<SystemMessage, 'id'>
}

export interface CalendarDay {
  date: number
  /** The day of the week: 1 is Monday, 7 Sunday. */
  week?: number
  /** How many messages the day has. */
  cunt?: number
  /** The message at which the chat opens for this day. */
  lastId?: string
}

export interface MessageCalendarMonth {
  year: number
  month: number
  dateCuntModelList?: CalendarDay[]
}

export interface RoomSearchQuery {
  imChatRoomId?: string
  searchType: ServerSearchType
  keywords?: string
  msgCategoryGroup?: string
  /** The day on which the messages were sent, such as "2025-3-5". */
  createDate?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/im/group/search': PagedCall<
      { allTeam: boolean; keyword: string; searchType: ServerSearchType; createDate?: string },
      MessageSearchHit
    >
    '/im/group/searchByFilter': PagedCall<RoomSearchQuery, ImMessage>
    /**
     * Counts the messages of each day, in the months before `startDate` or up to the current one, oldest first. `id`
     * narrows the search to one chat room.
     */
    '/im-message/searchByDate': Call<
      { startDate: string; monthCount: number; id?: string },
      { dateList?: MessageCalendarMonth[] }
    >
  }
}
