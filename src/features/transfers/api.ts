import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'
import type { Physician, UserInfo } from '@/common/user'
import type { TeamPatient } from '@/features/patients/api'

export type CheckInStatus = 'Init' | 'Bind' | 'Rejected'

export interface TeamPatientAudit {
  teamPatientIds: string[]
  auditStatus: Exclude<CheckInStatus, 'Init'>
  /** The team that takes the patient, if the transfer is accepted. */
  teamId?: string
  bindPhysicianUserId?: string
}

export type TransferType = 'TEAM' | 'PHYSICIAN'
export type TransferStatus = 'None' | 'Submit' | 'Audited' | 'Rejected' | 'Invalid'
/** A kind of data that can go along with a patient. */
export type SynchroConfig = 'ManagementPlan' | 'PatientTag' | 'Remark' | 'EarlyWarningSetting' | 'ImRecord'

export interface TransferRoute {
  transferType?: TransferType
  fromTeamId?: string
  toTeamId?: string
  toTeamUserId?: string
}

/** A transfer application, as it is filed. */
export interface Transfer extends TransferRoute {
  patientIds: string[]
  /** In the order of `patientIds`. */
  teamPatientIds: string[]
  imPatientContent: string
  /** Whether the patients are to be told of the transfer. */
  imPatientStatus: boolean
  reason: string | null
  synchroConfigs: SynchroConfig[]
  applicantUserId: string | null
}

export interface TeamSummary {
  id?: string
  teamName?: string
  deleted?: boolean
}

/** One patient of a request. Each is passed or refused alone. */
export interface TransferPatient {
  id: string
  patientId?: string
  status?: TransferStatus
  /** Why the transfer was refused, or is no longer valid. */
  auditResult?: string
  synchroConfigs?: SynchroConfig[]
  /** The patient's membership in the old team. */
  teamPatient?: TeamPatient
}

export interface TransferRequest extends TransferRoute {
  id: string
  createTime?: string
  fromTeam?: TeamSummary
  toTeam?: TeamSummary
  /** The teams' names when the application was filed. */
  fromTeamName?: string
  toTeamName?: string
  applicantPhysician?: Physician
  toPhysician?: Physician
  reason?: string
  synchroConfigs?: SynchroConfig[]
  synchroConfigValues?: string[]
  /** The patients of the whole filtered list. */
  totalPatient?: number
  patientRelModels?: TransferPatient[]
}

export interface TransferQuery {
  /** Filed by the doctor, or addressed to the doctor. */
  transferListType: 'MY' | 'NEED'
  transferType?: string
  status?: string
}

export interface TransferAudit {
  transferPatientIds: string[]
  transferId: string
  status: 'Audited' | 'Rejected'
  auditResult: string
  synchroConfigs?: SynchroConfig[]
  teamId?: string
}

/** Unlike the transfer itself, its check spells the kinds in mixed case. */
export type CheckTarget =
  { checkType: 'Team'; toTeamId: string } | { checkType: 'Physician'; toAdminUserId: string }

export interface BindablePatient {
  id: string
  name?: string
  bindPhysicianUserId?: string
}

export interface PatientToBind {
  name: string
  phoneNo: string
  idCardType: 'IdCard'
  idCard: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/team/patient/request/list': PagedCall<
      { status: CheckInStatus; keywords?: string; msgCategoryGroup?: string; createDate?: string },
      TeamPatient
    >
    '/team/patient/request/audit': Write<{ teamPatientAudit: TeamPatientAudit }>

    /** Lists the patients whom a follow-up package keeps in their team. */
    '/team/patient/checkPatientTransfer': Call<
      CheckTarget & { patientIds: string[]; fromTeamId?: string },
      { list?: { patientId: string; patientName?: string }[] }
    >
    /** The text with which the patients are told. */
    '/team/patient/transfer/metaData': Call<
      TransferRoute & { dataCode: 'TeamPatientTransfer' },
      { data?: { dataValues?: string } }
    >
    '/team/patient/transfer/add': Write<{ model: Transfer }>
    /** With `transferId`, the reply is the page of the list that contains this request. */
    '/team/patient/transfer/request/list': PagedCall<
      TransferQuery,
      TransferRequest,
      object,
      { transferId?: string; transferType?: string }
    >
    '/team/patient/transfer/non-checked': Call<object, { data?: number }>
    '/team/patient/transfer/get': Call<{ id: string }, { data?: TransferRequest }>
    '/team/patient/transfer/request/audit': Write<TransferAudit>

    '/user/get': Call<{ id: string }, { data?: UserInfo }>
    '/patient/list': PagedCall<object, BindablePatient>
    '/patient/add': Create<{ model: PatientToBind }, { data?: { id: string } }>
    '/team/patient/bind': Write<{ model: { patientId: string; teamUserId?: string } }>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** JSON text of the request for which a receiving team is being chosen. */
    transfer: string
    /** The request whose card shows all its patients. */
    openMoreId: string
  }
}
