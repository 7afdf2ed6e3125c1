import type { Call, PagedCall } from '@/common/server/endpoints'
import type { ImMessage } from '@/features/chat/api'
import type { RoomSummary, SystemMessage } from '@/features/messages/api'

/** The empty one finds every message, for the search by date. */
export type ServerSearchType = 'Text' | 'File' | 'RefUrl' | 'Notice' | ''

/** A chat room or a group of system messages in which something was found. */
export interface MessageSearchHit {
  itemType?: 'Im' | 'Group'
  matchMessageId?: string
  /** How many messages match. */
  matchCunt?: number
  matchStr?: string
  /** The room's first match on the searched day. */
  firstMessageId?: string
  /** Handed on to the lists of related matches as it is. */
  msgCategoryGroup?: string
  imChatroomModel?: RoomSummary
  matchMessageType?: string
  messageTypeDesc?: string
  /** It has no id: that is `matchMessageId`. */
  messageModel?: Omit<SystemMessage, 'id'>
}

export interface CalendarDay {
  date: number
  /** 1 is Monday, 7 Sunday. */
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
  /** Such as "2025-3-5". */
  createDate?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/im/group/search': PagedCall<
      { allTeam: boolean; keyword: string; searchType: ServerSearchType; createDate?: string },
      MessageSearchHit
    >
    '/im/group/searchByFilter': PagedCall<RoomSearchQuery, ImMessage>
    /** The months before `startDate`, or up to the current one, oldest first. `id` narrows them to a room. */
    '/im-message/searchByDate': Call<
      { startDate: string; monthCount: number; id?: string },
      { dateList?: MessageCalendarMonth[] }
    >
  }
}
