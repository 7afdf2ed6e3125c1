import type { ImMessage } from './api'

export interface Kind {
  /** The card that draws it. */
  body: Body
  /** It may get a time line, has a read mark when it is one's own, opens the long-press menu. */
  time?: boolean
  read?: boolean
  menu?: boolean
  /** The read-only history draws it. */
  history?: boolean
  /** Whether this message can be ticked for extraction into the records. */
  extractable?: (message: ImMessage) => boolean
}

export type Body =
  | ('text' | 'picture' | 'voice' | 'call' | 'file' | 'action' | 'reportDate' | 'record' | 'advice')
  | ('task' | 'scale' | 'uploadRemind' | 'inquiry' | 'prescription' | 'video' | 'invitation')
  | ('mdt' | 'servicePack' | 'clinic' | 'historyLink' | 'transfer')
  | ('system' | 'withdraw' | 'suggestion' | 'unsupported' | 'nothing')

const [time, read, menu, history] = [true, true, true, true]
const usual = { time, read, menu, history }

const withoutPictures = ({ msgExtData }: ImMessage) => !msgExtData?.pictureUrl?.length
const notFromDoctor = ({ senderRole }: ImMessage) => senderRole !== 'Doctor'

const TEXT: Kind = { body: 'text', ...usual, extractable: withoutPictures }
const TASK: Kind = { body: 'task', ...usual }
const FILLED_SCALE: Kind = { body: 'scale', time, menu, history }
const PRESCRIPTION: Kind = { body: 'prescription', menu, history }
const LINE: Kind = { body: 'system', history }
const CHAT_LINE: Kind = { body: 'system' }
const UNSUPPORTED: Kind = { body: 'unsupported' }

const KINDS = {
  Text: TEXT,
  Remind: TEXT,
  InHospital: TEXT,
  BackHospital: { body: 'text', ...usual },
  Notice: { body: 'text', ...usual },
  /** A text that mentions colleagues. */
  Transfer: { body: 'text', time, menu, history },
  Picture: { body: 'picture', ...usual, extractable: notFromDoctor },
  File: { body: 'file', ...usual, extractable: notFromDoctor },
  Voice: { body: 'voice', ...usual },
  CallRecord: { body: 'call', time, read, history },
  ReportDateEdit: { body: 'reportDate', time, read, history, extractable: () => true },

  PatientEducation: TASK,
  Questionnaire: TASK,
  CommonScale: TASK,
  Scale: TASK,
  PatientInfoEdit: TASK,
  PatientInfoSubmit: TASK,
  UploadMedicalRecord: TASK,
  MedicalRecordUploadRemind: { body: 'uploadRemind', ...usual },
  MedicalRecord: { body: 'record', read, menu, history },
  ActionCard: { body: 'action', time, menu },

  Inquiry: { body: 'inquiry', read, menu, history },
  VideoCommunicate: { body: 'video', ...usual },
  MedicalAdvice: { body: 'advice', time, menu, history },
  PrescriptionAdd: PRESCRIPTION,
  PrescriptionSigned: PRESCRIPTION,
  PrescriptionAuditPassSign: PRESCRIPTION,
  PrescriptionAuditPass: PRESCRIPTION,
  PrescriptionAuditReject: PRESCRIPTION,

  InviteBind: { body: 'invitation', ...usual },
  RecommendMDTInquiry: { body: 'mdt', ...usual },
  RecommendFollowUpServicePack: { body: 'servicePack', time, read, menu },
  Recommend1v1Inquiry: { body: 'clinic', time, read, menu },
  ImRecord: { body: 'historyLink', time, history },
  TeamPatientTransfer: { body: 'transfer', time, history },

  System: LINE,
  InquiryStart: LINE,
  InquiryEnd: LINE,
  InquiryCancel: LINE,
  InquiryMpCancel: CHAT_LINE,
  FollowUpServicePackage: CHAT_LINE,
  FollowUpServicePackageForPatientExpire: CHAT_LINE,
  PatientChatLimitFeeNotify: CHAT_LINE,
  PatientChatLimitFeeUsage: CHAT_LINE,
  AddedChatCount: CHAT_LINE,
  Withdraw: { body: 'withdraw', history },
  /** An answer that Orvena suggests to the doctor. */
  AutoReply: { body: 'suggestion' },

  // Signals for the page.
  PatientRead: { body: 'nothing' },
  IndicatorsEarlyWarning: UNSUPPORTED,
  DoctorComplete: UNSUPPORTED,
  CommentInvite: UNSUPPORTED,
} satisfies Record<string, Kind>

export type MsgType = keyof typeof KINDS

/** How a message is drawn and what can be done with it. The server may know kinds that the app does not. */
export function kindOf({ msgType, imTaskStatus }: ImMessage, inHistory = false): Kind {
  if (msgType === 'Scale' && imTaskStatus && imTaskStatus !== 'Undone') return FILLED_SCALE
  const kind: Kind = (msgType && KINDS[msgType]) || UNSUPPORTED
  return inHistory && !kind.history ? UNSUPPORTED : kind
}

export const MESSAGE_SCENES = ['SendMessage', 'Reply', 'SystemMessage'] as const
