import type { Call, PagedCall, Write } from '@/common/server/endpoints'
import type { StorageKeys } from '@/common/storage'
import type { Team } from '@/common/team'
import type { MsgType } from '@/features/chat/kinds'
import type { Patient, TeamPatientStatus } from '@/features/patients/api'

/** The kinds of system message that the app knows; the server may send others. `Transfer` is a mention. */
export type MessageKind =
  | ('TeamPatientTransfer' | 'PatientBind' | 'SystemPhysician' | 'SharePlan' | 'SummaryWeekly')
  | ('ProjectAudit' | 'Transfer' | 'Certification' | 'MdtSystem')

type PatientFacts = Pick<Patient, 'sex' | 'sexDesc' | 'age'>

/** A chat room as the message tab shows it. */
export interface RoomSummary {
  id: string
  teamId?: string
  patientId?: string
  patientName?: string
  patientHeadPic?: string
  patient?: PatientFacts
  team?: Partial<Pick<Team, 'teamType' | 'teamName' | 'adminUserName'>>
  teamPatient?: {
    status?: TeamPatientStatus
    remark?: string
    patient?: PatientFacts & Pick<Patient, 'isDeath'>
  }
  unreadMsgCount?: number
  physicLastSenderName?: string
  physicLastMsgContent?: string
  physicLastMsgSenderDateTimestamp?: number
  /** The kind of the last message. */
  msgType?: MsgType
  /** The text that the row of the chat shows if the doctor was mentioned in it. */
  hasAtMsg?: string
  hasUnreadMedicalRecord?: boolean
  trade?: { status?: string }
}

/** The system messages of one kind, as one row with the text of the newest. */
export interface MessageGroup {
  messageType: string
  messageTypeDesc?: string
  title?: string
  content?: string
  createTimestamp?: number
  unreadCount?: number
}

/** A row of the message tab: a chat room or a group of system messages. */
export interface MessageListItem {
  itemType?: 'Im' | 'Group'
  imChatroomModel?: RoomSummary
  messageGroupModel?: MessageGroup
  unRead?: boolean
  /** Whether the row is pinned. */
  topConifg?: boolean
  configTopDate?: number | string
  isFollowupVip?: boolean
  expirationDesc?: string
}

export interface RoomListQuery {
  allTeam: boolean
  unRead?: boolean
  patientMsgUnRead?: boolean
  chatroomIds?: string[]
}

export type CertificationEvent = 'PhysicianAudited' | 'PhysicianAuditReject' | 'PhysicianFiling'

/** The additional data of a system message. Each paragraph is for one kind of message. */
type Particulars = StorageKeys['researchNews'] & {
  originType?: CertificationEvent
  originTypeDesc?: string

  TransferAuditMsg?: 'Submit' | 'Audited' | 'Rejected'
  TransferId?: string
  teamDeleted?: boolean

  planId?: string
  planName?: string
  teamId?: string
  teamName?: string
  name?: string
  positionName?: string
  /** The name of the team that has shared the plan. */
  messageTitle?: string

  auditStatus?: string
  projectName?: string
  recoverTime?: string
  stopTime?: string
  subType?: string

  patientName?: string
  patientHeadPic?: string
  imChatRoom?: { teamId?: string; patientId?: string }

  /** What an inquiry reminder is about: 1 the missing bank card, 2 an order, 3 the reception settings. */
  type?: number | string
  tradeId?: string
  confirmType?: 'ToConfirm' | 'Confirm'
}

export interface SystemMessage {
  id: string
  messageType: string
  title?: string
  content?: string
  /** The message's text as HTML, which some cards show. */
  showDesc?: string
  createTimestamps?: number
  createTime?: string
  status?: 'Unread' | 'Read'
  /** The id of the article that a notice is about, or of the chat message that mentions the doctor. */
  targetId?: string
  pushLinkUrl?: string
  h5LinkUrl?: string
  /** Whether the doctor can still act on the message. */
  isEffective?: boolean
  bindStatus?: TeamPatientStatus
  msgExtData?: Particulars
}

export interface SystemMessageQuery {
  messageType?: string
  keywords?: string
  msgCategoryGroup?: string
  createDate?: string
  allTeam?: boolean
  /** The id of a user, to find only the mentions addressed to them. */
  targetId?: string
}

/** The figures of one week, of a doctor or of a team. They count managed patients only. */
export interface WeeklySummary {
  startTime?: string
  endTime?: string
  startTimeStr?: string
  endTimeStr?: string
  newPatientNum?: number
  noMsgPatientNum?: number
  noMedicalRecordPatientNum?: number

  physician?: { name?: string; headPic?: string; headImgCircle?: string; headImg?: string }
  /** By how many percent the number of new patients has changed against the week before. */
  growthRate?: number
  /** The numbers of new patients for a chart: the JSON text of points with `endDate` and `value`, oldest first. */
  growthGraphic?: string
  /** How many percent of the doctors this one surpasses. */
  curWeekRank?: number
  managePatientNum?: number
  comucPatientNum?: number
  medicalRecordPatientNum?: number
  evalPatientNum?: number
  solvaneRwd?: number

  team?: Pick<Team, 'teamName' | 'adminUserName' | 'teamUserCount'>
  totalPatient?: number
  curWeekEvalPatientNum?: number
  evalPatientRate?: number
  handleWarnningNum?: number
  handleScaleNum?: number
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/im/chat-room/listWithMessage': PagedCall<RoomListQuery, MessageListItem>
    '/im/chat-room/updateUnread': Write<
      | { model: { id: string; unreadMsgCount: number } }
      | { messageType: string; msgStatusEnum: 'Read' | 'Unread' }
    >
    '/im/chat-room/updateConfigTop': Write<{ model: { id: string; configTop: boolean } }>
    '/im/chat-room/updateConfigHide': Write<{ model: { id: string; configHide: true } }>
    '/messageUserConfig/update': Write<{
      model: { messageType: string; configTop?: boolean; configHide?: true }
    }>
    '/message/group/list': Call<{ model: object }, { list?: MessageGroup[] }>
    '/message/list': PagedCall<SystemMessageQuery, SystemMessage>
    /** Marks a system message as read; without `messageId`, all messages of the kind. */
    '/message/read': Write<{ messageType: string; messageId?: string }>
    '/summary/get': Call<{ id: string }, { data?: WeeklySummary }>
    '/summary/list': PagedCall<
      { summaryType: 'TEAM'; teamId?: string; startTime?: string; endTime?: string },
      WeeklySummary
    >
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /**
     * How the chat was opened from the message tab: whether its row was unread, and whether the tab showed all teams.
     */
    'message-list-query': { unRead: boolean; allTeam: boolean }
  }
}
