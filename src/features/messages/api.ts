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
  /** What to say when the doctor was mentioned. */
  hasAtMsg?: string
  hasUnreadMedicalRecord?: boolean
  trade?: { status?: string }
}

/** The system messages of one kind, told by the newest. */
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
  /** The row is pinned. */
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

/** What the kinds of system message carry, one paragraph each. */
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
  /** The name of the sharing team. */
  messageTitle?: string

  auditStatus?: string
  projectName?: string
  recoverTime?: string
  stopTime?: string
  subType?: string

  patientName?: string
  patientHeadPic?: string
  imChatRoom?: { teamId?: string; patientId?: string }

  /** 1 the bank card is missing, 2 an order, 3 the reception settings. */
  type?: number | string
  tradeId?: string
  confirmType?: 'ToConfirm' | 'Confirm'
}

export interface SystemMessage {
  id: string
  messageType: string
  title?: string
  content?: string
  /** Rich text on some cards. */
  showDesc?: string
  createTimestamps?: number
  createTime?: string
  status?: 'Unread' | 'Read'
  /** The article of a notice, the chat message of a mention. */
  targetId?: string
  pushLinkUrl?: string
  h5LinkUrl?: string
  /** It can still be acted on. */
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
  /** Here a user: only the mentions addressed to them. */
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
  /** In percent, against the week before. */
  growthRate?: number
  /** JSON text of points with `endDate` and `value`, oldest first. */
  growthGraphic?: string
  /** The percentage of doctors whom this one surpasses. */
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
    /** Without `messageId`, all of the kind. */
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
    /** From where in the message tab the chat was opened. */
    'message-list-query': { unRead: boolean; allTeam: boolean }
  }
}
