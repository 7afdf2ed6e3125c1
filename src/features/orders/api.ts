import type { Call, PagedCall, Write } from '@/common/server/endpoints'
import type { FilingStatus, Patient, PatientTag } from '@/features/patients/api'
import type { IllnessDescription, MedicalAdvice, Prescription } from '@/features/prescriptions/api'

// Amounts (`…Yuan`) and times arrive as texts. An amount can be shown as it is.

export type InquiryStatus = 'Init' | 'Confirm' | 'DoctorComplete' | 'Cancel' | 'AutoCancel' | 'InquiryEnd'

type ClosedStatus = 'Completed' | 'CompletedAndCustomCancelled' | 'CustomCancelled' | 'Cancel'
export type MdtStatus =
  'ToBeServered' | 'ToBeServeredShowButton' | 'InServer' | 'WaitFillInReport' | ClosedStatus
/** The status of an order for a follow-up service package. `WaitService`: confirmed, but its period has not begun. */
export type FollowStatus = 'Init' | 'ToBeServered' | 'WaitService' | 'Payed' | 'InServer' | ClosedStatus

export interface Fees {
  totalFeeYuan?: string
  /** How much of the fee the signed-in doctor earns. */
  personalAmountYuan?: string
  settlementStatus?: 'None' | 'Settlemented'
  settlementStatusDesc?: string
}

/** A personal inquiry: a paid consultation in the chat of the doctor's personal clinic. */
export interface Trade extends Fees, IllnessDescription {
  id: string
  outTradeNo?: string
  type?: string
  status?: InquiryStatus
  statusDesc?: string
  teamId?: string
  patientId?: string
  patientInfo?: Pick<Patient, 'name' | 'sex' | 'sexDesc' | 'age' | 'headPic'>
  patientMedicalAdvice?: IllnessDescription
  diseaseDescription?: string
  physicianDepartmentName?: string
  /** The JSON text of a `MedicalAdvice`, with which the form for the outpatient record starts. */
  extData?: string

  createTime?: string
  paymentCompleteTime?: string
  confirmDate?: string
  endDate?: string
  cancelTime?: string
  cancelReason?: string
  updateTime?: string
  /** When the inquiry got its present status: the date, the weekday and the hour. */
  showDate?: string
  showDateDayOfWeek?: string
  showDateHour?: string
  /** In how many seconds the inquiry ends. */
  predictEndTime?: number

  /** Whether five rounds of messages were exchanged. Only then may the outpatient record be written. */
  fiveRounds?: boolean
  physicianMedicalAdvice?: MedicalAdvice
  medicalRecordPngOssUrl?: string
  /** Whether the doctor has signed a prescription in this inquiry. */
  prescribe?: boolean
  prescription?: Prescription
  /** The state of the prescription in words. */
  showStatusDesc?: string
}

/** The state of a consultation report for the signed-in doctor. Several states can apply at once. */
export type ReportState =
  | 'OpinionToBeFilled'
  | 'OpinionAlreadyFilled'
  | 'OpinionOtherToBeFilled'
  | 'ReportToBeFilled'
  | 'ReportToBeSigned'
  | 'ReportOtherToBeSigned'
  | 'ReportCompleted'

export interface ConsultationDoctor {
  name?: string
  positionName?: string
  careSiteName?: string
  departmentName?: string
  /** Whether this is the lead doctor, who writes the report and gives no opinion. */
  isAdminUser?: boolean
  consultationOpinion?: string
  consultationOpinionCompleteTime?: string
  esignStatus?: boolean
  /** When the doctor signed the consultation report. */
  completeTime?: string
}

/** The appointment of an MDT consultation: time, price and meeting, and what the doctor can do about the report. */
export interface MdtReception {
  receptionTime?: string
  receptionTimeDayOfWeek?: string
  receptionTimeHour?: string
  receptionTimeEndHour?: string
  receptionTypeDesc?: string
  servicePriceYuan?: string
  personalReceptionAmountYuan?: string
  tradeStatus?: string
  isSHowEnterMeetingButton?: boolean
  meetingCopyInfo?: string
  attendingMeetingCode?: string
  attendingMeetingUrl?: string
  reportOperate?: ReportState[]
}

export interface MdtTrade {
  tradeId: string
  tradeStatus?: MdtStatus
  tradeStatusDesc?: string
  receptionInfo?: MdtReception
  receptionPatientInfo?: {
    patientId?: string
    patientName?: string
    /** The sex in words, such as "女". */
    sex?: string
    age?: number
    diseaseDescription?: string
    recommendedPhysicianUserName?: string
    recommendedPhysicianPositionName?: string
    recommendedPhysicianCareSiteName?: string
    recommendedPhysicianDepartmentName?: string
  }
  mdtTeamInfo?: {
    teamId?: string
    teamName?: string
    weatherInCurrentTeam?: boolean
    currentIsTeamAdmin?: boolean
    /** The doctors who take part, the lead doctor first. */
    tradeTeamUser?: ConsultationDoctor[]
  }
  paymentInfo?: {
    outTradeNo?: string
    paymentCreateTime?: string
    paymentCompleteTime?: string
    completeTime?: string
    cancelTime?: string
  }
}

/** The order for an MDT consultation. */
export interface MdtOrder {
  id?: string
  mdtTrade?: MdtTrade
}

export interface FollowPatient {
  patientId: string
  patientName?: string
  sexDesc?: string
  age?: number
  headPic?: string
  /** Whether the patient has a running package. */
  isFollowup?: boolean
  filingStatusDesc?: FilingStatus
  disease?: string
  tnm?: string
  lastDiagnoseTypeObj?: string[]
}

/** A follow-up service package: a paid period of care in a care group. */
export interface FollowOrder extends Fees {
  tradeId: string
  tradeType?: string
  tradeNo?: string
  status?: FollowStatus
  statusDesc?: string
  isRenewalTrade?: boolean
  /** Seconds until an unconfirmed order is cancelled. */
  notConfirmedExpireSeconds?: number
  payment?: { payCompleteTime?: string }
  confirmDate?: string
  predictBeginDate?: string
  predictEndDate?: string
  endDate?: string
  cancelTime?: string
  cancelReason?: string
  patient?: FollowPatient
  team?: {
    teamId?: string
    lastSendMessageTime?: string
    patientGroupNames?: string[]
    patientTag?: PatientTag[]
    remark?: string
  }
  followupTradeProgress?: {
    totalServiceDays?: number
    /** How many days of the package have passed. */
    residueDays?: number
    remainderServiceDays?: number
    /** How many of the patient's messages have waited for an answer longer than promised. */
    unhandleMsgCount?: number
  }
  /** The patient's other renewals that can be refused: unconfirmed ones, and those whose period has not begun. */
  relatedTradeList?: FollowOrder[]
}

/**
 * The number of orders that wait to be served, that are in service, and of all: for inquiries, MDT consultations and
 * packages.
 */
export interface OrderCounts {
  initInquiryTradeCount?: number
  confirmInquiryTradeCount?: number
  totalInquiryTradeCount?: number
  toBeServeredTotalCount?: number
  inServerTotalCount?: number
  totalMdtTradeCount?: number
  toBeServeredFollowUpTradeCount?: number
  inServerFollowUpTradeCount?: number
  totalTradeFollowCount?: number
}

/** The part of a consultation report that a save sends. */
export interface ReportDraft {
  presentIllness: string
  treatmentProcess: string
  inspection: string
  diagnosis: string
  treatmentPlan: string
  consultationDiagnosis: string
  consultationTreatmentPlan: string
  tradeId: string
  /** The signed-in doctor's own opinion. */
  consultationOpinion: string
  patientIsJoin: boolean
}

/** The consultation report of an MDT order, as the server keeps it. */
export interface TradeDiagnosisReport extends Partial<ReportDraft> {
  patientId?: string
  teamId?: string
  tradeTeamUserModels?: ConsultationDoctor[]
  /**
   * The finished report, which each doctor signs; undefined until its file is made. `signed` tells whether the
   * signed-in doctor has signed it, and `signedUrl` is the address for doing so.
   */
  reportInfo?: { pngOssUrls?: string[]; signed?: boolean; signedUrl?: string }
}

/** Confirms or refuses package orders. One order goes as `tradeId`, several as `tradeIds`. */
interface TradeAction {
  actionType: 'Confirm' | 'Refuse'
  tradeId: string | null
  tradeIds?: string[] | null
  refuseReason?: string
}

interface FollowOrderFilter {
  tradeStatusList: FollowStatus[] | null
  tradeType: 'Followup'
  tradeTypeList: 'Followup'[]
}

interface MdtMembership {
  weatherInMdtTeam?: boolean
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    /** Inquiries belong to the doctor's clinic, whatever team the filters chose: an empty `teamId` asks for all. */
    '/trade/list': PagedCall<{ status: InquiryStatus | ''; teamId: string }, Trade>
    '/trade/get': Call<{ id: string }, { data?: Trade }>
    /** The latest inquiry in one of the statuses. Without `statusList` it is an open one, or perhaps a closed one. */
    '/trade/get-by-patient': Call<
      { teamId?: string; patientId?: string; statusList?: InquiryStatus[] },
      { data?: Trade }
    >
    '/trade/mdt/count': Call<object, { data?: OrderCounts }>
    '/trade/mdt/list': PagedCall<{ tradeStatus: MdtStatus[] | '' }, MdtOrder, MdtMembership>
    '/trade/mdt/detail': Call<{ query: { tradeId: string } }, { data?: MdtOrder }>
    '/trade/unify-list': PagedCall<never, FollowOrder, MdtMembership, FollowOrderFilter>
    '/trade/unify-detail': Call<{ tradeId: string }, { data?: FollowOrder }>
    '/trade/action': Write<TradeAction>
    '/trade/saveMdtConsultationOpinion': Write<ReportDraft>
    '/tradeDiagnosisReport/mdt/query': Call<{ tradeId: string }, { data?: TradeDiagnosisReport }>
    '/tradeDiagnosisReport/mdt/saveOrUpdate': Write<ReportDraft>
    '/tradeDiagnosisReport/mdt/generateReport': Write<ReportDraft>
  }
}

declare module '@/common/user' {
  interface Physician {
    /** Whether the doctor's reception in MDT clinics is set up. */
    mdtServiced?: boolean
  }
}
