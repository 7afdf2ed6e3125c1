import type { Call, Create, MinorWrite, PagedCall, Write } from '@/common/server/endpoints'
import type { Team, TeamType } from '@/common/team'
import type { Patient, TeamPatientStatus } from '@/features/patients/api'
import type { SupervisorChange, SupervisorSetting } from '@/features/teams/supervisors'
import type { MsgExtData } from './cardRecords'
import type { MsgType } from './kinds'

/**
 * The broad class of a message: an ordinary one, one that quotes another, one from the system, or a `Signal`, such as a
 * read receipt. Signals only travel over the socket, and the chat doesn't show them.
 */
export type MessageScene = 'SendMessage' | 'Reply' | 'SystemMessage' | 'Signal'

export interface ImMessage {
  id: string
  imChatRoomId?: string
  teamId?: string
  patientId?: string
  msgType?: MsgType
  msgTypeDesc?: string
  messageScene?: MessageScene
  /**
   * What the message contains: its text (lines end in "<br/>"), the address of its file, or the title of its card. In a
   * read receipt, the id of the message that was read.
   */
  content?: string
  msgExtData?: MsgExtData
  /** The message in one line of text, for quotes. */
  msgDesc?: string
  /**
   * A code that the sender's app makes for the message. The server stores only one message for each code, however often
   * the message is sent.
   */
  messageCode?: string
  createTime?: string
  createTimestamps?: number

  senderUserId?: string
  /** Who sent the message: a doctor, or the patient's side (`User`). */
  senderRole?: 'Doctor' | 'User'
  senderName?: string
  senderHeadPic?: string
  senderTitle?: string
  patientRelationShip?: string
  patientReadStatus?: 'Unread' | 'Read'
  /** The colleagues whom the message mentions. */
  receiveUserList?: { userId?: string; name?: string }[]

  /** The patient's order at the time when the message was made. */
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
  /** Whether the message is a picture that still waits to be entered into the patient's records. */
  notProcessed?: boolean
  /** The labels that say how the picture or file was handled, such as 不处理. */
  handleTypesDesc?: string[]

  /** Only in search results: the text that the result shows, and the date under which it is listed. */
  showContentDesc?: string
  showPicDateDesc?: string
}

export interface OutgoingMessage {
  msgType: MsgType
  content: string
  msgExtData?: Omit<MsgExtData, 'textNode'> & { textNode?: string | null }
  /** Whether the message quotes another one, whose id is `replyId`. */
  reply?: boolean
  replyId?: string | null
  receiveUserId?: string[] | null
  /** The code by which the server recognizes a message that is sent twice. The outbox makes it. */
  messageCode?: string
}

export interface ImChatRoom {
  id: string
  teamId: string
  /** The patient whom the chat is about; absent in a room that has only doctors. */
  patientId?: string
  patientName?: string
  teamName?: string
  teamType?: TeamType
  team?: Team
  patient?: Patient
  teamPatient?: { id?: string; remark?: string; status?: TeamPatientStatus }
  /** The user id of the team member who handles the room at present. */
  teamUserId?: string
  unreadMsgId?: string
  /** How many seconds of a temporary chat are left. Without them, no temporary chat is running. */
  temporaryExpireTime?: number
  physician?: { name?: string; userId?: string }
  webSocketUrl?: string
}

export interface RoomReply {
  data: ImChatRoom
  /** Whether the patient can be reached without a temporary chat. */
  currentBindTeam?: boolean
  /** Whether the patient is bound to this team, which then looks after them. */
  bind?: boolean
  bindTeamId?: string
  bindTeamName?: string
  /** How long a temporary chat lasts, in seconds. */
  offsetTime?: number
}

/** Which messages to fetch, as seen from the message `lastId`: those up to it, before it, from it on, or after it. */
export type Direction = 'loe' | 'lt' | 'goe' | 'gt'

export interface MessageQuery {
  imChatRoomId: string
  messageScenes?: readonly MessageScene[]
  /**
   * Makes the server return the messages next to `lastId`, or the newest if there is no `lastId`, instead of a numbered
   * page.
   */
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
    '/im-message/mark-read': MinorWrite<{ imChatRoomId: string }>
    '/im-message/send': Write<
      OutgoingMessage & { messageCode: string; chatroomId: string; teamId: string; patientId?: string },
      { data?: ImMessage[] }
    >
    '/im-message/reference/': Write<
      { messageId: string } & Pick<OutgoingMessage, 'msgType' | 'content' | 'msgExtData' | 'receiveUserId'>
    >
    '/im-message/withdraw': Write<{ messageId: string }>
    /** Whether the doctor may still mark the picture as 不处理. */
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
    /** The reasons that a doctor can choose for not entering a picture into the records (不处理). */
    TaskNotProcessed: { value: string; name: string }[]
  }
}

declare module '@/common/server/webSocket' {
  interface ReceivedMessage extends ImMessage {}
}

declare module '@/common/storage' {
  interface StorageKeys {
    /**
     * Set once the doctor has closed the chat's bar about new records. The key is made of the patient's id and the
     * version of the records.
     */
    [seenRecords: `${string}-${number}`]: string
  }
}
