import type { Call, Create, Note, PagedCall, Write } from '@/common/server/endpoints'
import type { Team, TeamType } from '@/common/team'
import type { Patient, TeamPatientStatus } from '@/features/patients/api'
import type { SupervisorChange, SupervisorSetting } from '@/features/teams/supervisors'
import type { MsgExtData } from './cardRecords'
import type { MsgType } from './kinds'

/** The chat shows the first three. A `Signal`, such as a read receipt, only travels over the socket. */
export type MessageScene = 'SendMessage' | 'Reply' | 'SystemMessage' | 'Signal'

export interface ImMessage {
  id: string
  imChatRoomId?: string
  teamId?: string
  patientId?: string
  msgType?: MsgType
  msgTypeDesc?: string
  messageScene?: MessageScene
  /** The text (lines end in "<br/>"), the file's address or the card's title; a receipt's message id. */
  content?: string
  msgExtData?: MsgExtData
  /** The message in one line of text, for quotes. */
  msgDesc?: string
  /** Made by the sender. The server stores one message for a code, however often it is sent. */
  messageCode?: string
  createTime?: string
  createTimestamps?: number

  senderUserId?: string
  /** `User` is the patient's side. */
  senderRole?: 'Doctor' | 'User'
  senderName?: string
  senderHeadPic?: string
  senderTitle?: string
  patientRelationShip?: string
  patientReadStatus?: 'Unread' | 'Read'
  /** The members whom a `Transfer` mentions. */
  receiveUserList?: { userId?: string; name?: string }[]

  /** The order that was current when the message was made. */
  trade?: { id?: string; status?: string }
  beginInquiry?: boolean
  reachFiveRounds?: boolean

  referenceMessageId?: string
  referenceMessageType?: MsgType
  withdrawMessageId?: string

  imTaskStatus?: string
  formRecordId?: string
  parseTemplateName?: string
  diagnosisTypeDesc?: string
  /** The raw records that were extracted from this message. */
  patientMedicalRawIds?: string[]
  /** A picture that still waits for processing. */
  notProcessed?: boolean
  /** How a picture or a file was dealt with. */
  handleTypesDesc?: string[]

  /** Added by the searches: the text to show, and the date under which to list it. */
  showContentDesc?: string
  showPicDateDesc?: string
}

export interface OutgoingMessage {
  msgType: MsgType
  content: string
  msgExtData?: Omit<MsgExtData, 'textNode'> & { textNode?: string | null }
  /** It quotes the message `replyId`. */
  reply?: boolean
  replyId?: string | null
  receiveUserId?: string[] | null
  /** The outbox makes the code, and keeps it when the message is sent again. */
  messageCode?: string
}

export interface ImChatRoom {
  id: string
  teamId: string
  /** Absent in a doctors-only room. */
  patientId?: string
  patientName?: string
  teamName?: string
  teamType?: TeamType
  team?: Team
  patient?: Patient
  teamPatient?: { id?: string; remark?: string; status?: TeamPatientStatus }
  /** The member who handles the room at present. */
  teamUserId?: string
  unreadMsgId?: string
  /** Seconds left of a temporary chat. One runs as long as there are any. */
  temporaryExpireTime?: number
  physician?: { name?: string; userId?: string }
  webSocketUrl?: string
}

export interface RoomReply {
  data: ImChatRoom
  /** False: the patient can only be reached through a temporary chat. */
  currentBindTeam?: boolean
  /** The patient is bound to this team. */
  bind?: boolean
  bindTeamId?: string
  bindTeamName?: string
  /** How long a temporary chat lasts, in seconds. */
  offsetTime?: number
}

/** Up to, before, from and after the anchor `lastId`. */
export type Direction = 'loe' | 'lt' | 'goe' | 'gt'

export interface MessageQuery {
  imChatRoomId: string
  messageScenes?: readonly MessageScene[]
  /** Asks for a window around `lastId`, or for the newest without one, instead of a page. */
  direction?: Direction
  lastId?: string
  resultSort?: 'ASC'
  endTime?: string
  searchType?: 'Picture'
}

interface SuggestionSending {
  autoMsgId: string
  chatroomId?: string
  saveToTemplate: boolean
  model: { id?: string; title: string; content?: string; contentType?: string; extData?: MsgExtData }
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/im/chat-room/get-by-team': Call<
      { teamId: string; patientId?: string },
      RoomReply | { data?: undefined }
    >
    '/im/chat-room/update-temporary': Write<{ id: string }>
    '/im/supervisorSetting/get': Call<{ imChatroomId: string }, { data?: SupervisorSetting }>
    '/im/supervisorSetting/update': Write<SupervisorChange & { imChatroomId: string }>
    /** `lastSize`: how many messages are newer than those of the reply. */
    '/im-message/list': PagedCall<MessageQuery, ImMessage, { lastSize?: number }>
    '/im-message/get': Call<{ id: string }, { data?: ImMessage }>
    '/im-message/mark-read': Note<{ imChatRoomId: string }>
    '/im-message/send': Write<
      OutgoingMessage & { messageCode: string; chatroomId: string; teamId: string; patientId?: string },
      { data?: ImMessage[] }
    >
    '/im-message/reference/': Write<
      { messageId: string } & Pick<OutgoingMessage, 'msgType' | 'content' | 'msgExtData' | 'receiveUserId'>
    >
    '/im-message/withdraw': Write<{ messageId: string }>
    /** True while the picture may still be set aside. */
    '/im-message/isNotProcessed': Call<{ id: string }, { data?: boolean }>
    '/im-message/appendHandleType': Write<{
      imChatRoomId?: string
      imMessageIds: string[]
      handleType: 'NotProcessed'
      notProcessedReason: string
    }>
    /** Dismisses a suggested answer. */
    '/im-message/delete': Write<{ id: string }>
    '/orvenaReplyTemplate/send': Write<SuggestionSending>
    '/patientFreeUsage/addedCount': Create<{ count: number; patientId: string; teamId: string }>
  }
}

declare module '@/common/server/metaData' {
  interface MetaData {
    /** The reasons for setting a picture aside. */
    TaskNotProcessed: { value: string; name: string }[]
  }
}

declare module '@/common/server/webSocket' {
  interface ReceivedMessage extends ImMessage {}
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** A patient and a version of their records, once the chat's bar about it was closed. */
    [seenRecords: `${string}-${number}`]: string
  }
}
