import type { ImMessage } from './api'

export interface Kind {
  /** The card that draws the message. */
  card: CardName
  /** `time`: the time may show above the message. `read`: the doctor's own message has a read mark. */
  time?: boolean
  read?: boolean
  /** Whether the read-only chat history shows messages of this kind. */
  history?: boolean
  /**
   * What opens from a quote of the message. A message without this field can't be quoted, and has no long-press menu.
   */
  quote?: QuoteTarget
  /** Whether this message can be ticked for extraction into the records. */
  extractable?: (message: ImMessage) => boolean
}

export type QuoteTarget = 'article' | 'form' | 'advice' | 'mdtTeam' | 'prescription' | 'none'

export type CardName =
  | ('text' | 'picture' | 'voice' | 'call' | 'file' | 'action' | 'reportDate' | 'record' | 'advice')
  | ('task' | 'scale' | 'uploadRemind' | 'inquiry' | 'prescription' | 'video' | 'invitation')
  | ('mdt' | 'servicePack' | 'clinic' | 'historyLink' | 'transfer')
  | ('system' | 'withdraw' | 'suggestion' | 'unsupported' | 'nothing')

// With these constants, a kind of message reads as a list of what it has: `{ card: 'file', time, quote }`.
const [time, read, history] = [true, true, true] as const
const quote = 'none'
const usual = { time, read, history, quote } as const

const withoutPictures = ({ msgExtData }: ImMessage) => !msgExtData?.pictureUrl?.length
const notFromDoctor = ({ senderRole }: ImMessage) => senderRole !== 'Doctor'

const TEXT = { card: 'text', ...usual, extractable: withoutPictures } satisfies Kind
const TASK = { card: 'task', ...usual } satisfies Kind
const FORM = { ...TASK, quote: 'form' } satisfies Kind
const FILLED_SCALE = { card: 'scale', time, history, quote: 'form' } satisfies Kind
const PRESCRIPTION = { card: 'prescription', history, quote: 'prescription' } satisfies Kind
const LINE = { card: 'system', history } satisfies Kind
const CHAT_LINE = { card: 'system' } satisfies Kind
const UNSUPPORTED = { card: 'unsupported' } satisfies Kind

/**
 * After adding a kind, the type check reports the tables that need an entry for it. Two places have to be remembered:
 * what the menu offers for it (`actions/menu.ts`), and a message to try it with (`sandbox/seed/conversations/`).
 */
const KINDS = {
  Text: TEXT,
  Remind: TEXT,
  InHospital: TEXT,
  BackHospital: { card: 'text', ...usual },
  Notice: { card: 'text', ...usual },
  /** A note. Its text mentions the colleagues to whom it goes. */
  Transfer: { card: 'text', time, quote, history },
  Picture: { card: 'picture', ...usual, extractable: notFromDoctor },
  File: { card: 'file', ...usual, extractable: notFromDoctor },
  Voice: { card: 'voice', ...usual },
  CallRecord: { card: 'call', time, read, history },
  ReportDateEdit: { card: 'reportDate', time, read, history, extractable: () => true },

  PatientEducation: { ...TASK, quote: 'article' },
  Questionnaire: FORM,
  CommonScale: FORM,
  Scale: FORM,
  PatientInfoEdit: TASK,
  PatientInfoSubmit: TASK,
  UploadMedicalRecord: TASK,
  MedicalRecordUploadRemind: { card: 'uploadRemind', ...usual },
  MedicalRecord: { card: 'record', read, quote, history },
  ActionCard: { card: 'action', time, quote },

  Inquiry: { card: 'inquiry', read, quote, history },
  VideoCommunicate: { card: 'video', ...usual },
  MedicalAdvice: { card: 'advice', time, history, quote: 'advice' },
  PrescriptionAdd: PRESCRIPTION,
  PrescriptionSigned: PRESCRIPTION,
  PrescriptionAuditPassSign: PRESCRIPTION,
  PrescriptionAuditPass: PRESCRIPTION,
  PrescriptionAuditReject: PRESCRIPTION,

  InviteBind: { card: 'invitation', ...usual },
  RecommendMDTInquiry: { card: 'mdt', ...usual, quote: 'mdtTeam' },
  RecommendFollowUpServicePack: { card: 'servicePack', time, read, quote },
  Recommend1v1Inquiry: { card: 'clinic', time, read, quote },
  ImRecord: { card: 'historyLink', time, history },
  TeamPatientTransfer: { card: 'transfer', time, history },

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
  Withdraw: { card: 'withdraw', history },
  /** An answer that Orvena suggests to the doctor. */
  AutoReply: { card: 'suggestion' },

  // Messages that only tell the page to update something, such as a read mark. The chat doesn't list them.
  PatientRead: { card: 'nothing' },
  IndicatorsEarlyWarning: UNSUPPORTED,
  DoctorComplete: UNSUPPORTED,
  CommentInvite: UNSUPPORTED,
} satisfies Record<string, Kind>

export type MsgType = keyof typeof KINDS

type TypeWith<Part> = { [Type in MsgType]: (typeof KINDS)[Type] extends Part ? Type : never }[MsgType]

export type QuotableType = TypeWith<{ quote: QuoteTarget }>
export type TypeDrawnBy<Card extends CardName> = TypeWith<{ card: Card }>

/** A table by message type. It must have an entry for each type in `Type`, and may have others. */
export type TypeTable<Type extends MsgType, Line> = Record<Type, Line> & Partial<Record<MsgType, Line>>

/** How a message is drawn and what can be done with it. The server may know kinds that the app does not. */
export function kindOf({ msgType, imTaskStatus }: ImMessage, inHistory = false): Kind {
  if (msgType === 'Scale' && imTaskStatus && imTaskStatus !== 'Undone') return FILLED_SCALE
  const kind: Kind = (msgType && KINDS[msgType]) || UNSUPPORTED
  return inHistory && !kind.history ? UNSUPPORTED : kind
}

export const LISTED_SCENES = ['SendMessage', 'Reply', 'SystemMessage'] as const
