import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'
import type { Physician, UserInfo } from '@/common/user'
import type { TeamPatient } from '@/features/patients/api'

export type CheckInStatus = 'Init' | 'Bind' | 'Rejected'

/** The decision of a doctor to accept or refuse patients' check-ins. */
export interface TeamPatientAudit {
  teamPatientIds: string[]
  auditStatus: Exclude<CheckInStatus, 'Init'>
  /** The team that takes the patients, if their check-in is accepted. */
  teamId?: string
  bindPhysicianUserId?: string
}

export type TransferType = 'TEAM' | 'PHYSICIAN'
export type TransferStatus = 'None' | 'Submit' | 'Audited' | 'Rejected' | 'Invalid'
/** A kind of data that can go along with a patient. */
export type SynchroConfig = 'ManagementPlan' | 'PatientTag' | 'Remark' | 'EarlyWarningSetting' | 'ImRecord'

/** The team that patients leave, and the team or doctor that takes them. */
export interface TransferRoute {
  transferType?: TransferType
  fromTeamId?: string
  toTeamId?: string
  toTeamUserId?: string
}

/** A transfer application, as it is filed. */
export interface Transfer extends TransferRoute {
  patientIds: string[]
  /** The ids of the patients' memberships in the old team, in the order of `patientIds`. */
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

/** One patient of a transfer request. Each patient is accepted or refused separately. */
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
  /** The number of patients in all the transfer requests that fit the filter, not only in this one. */
  totalPatient?: number
  patientRelModels?: TransferPatient[]
}

export interface TransferQuery {
  /** Whether to list the transfers that the doctor has filed ("MY"), or those addressed to the doctor ("NEED"). */
  transferListType: 'MY' | 'NEED'
  transferType?: string
  status?: string
}

/** The decision of a doctor to accept or refuse patients of a transfer request. */
export interface TransferAudit {
  transferPatientIds: string[]
  transferId: string
  status: 'Audited' | 'Rejected'
  auditResult: string
  synchroConfigs?: SynchroConfig[]
  teamId?: string
}

/**
 * The team or doctor that is to take the patients, as the check before a transfer expects it. Its `checkType` is in
 * mixed case, unlike the `transferType`.
 */
export type CheckTarget =
  { checkType: 'Team'; toTeamId: string } | { checkType: 'Physician'; toAdminUserId: string }

/** A patient who can be bound to a doctor. */
export interface BindablePatient {
  id: string
  name?: string
  bindPhysicianUserId?: string
}

/** A new patient, as typed into the form that adds patients and binds them to a doctor. */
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
    /** Loads the text with which the patients are told of the transfer. */
    '/team/patient/transfer/metaData': Call<
      TransferRoute & { dataCode: 'TeamPatientTransfer' },
      { data?: { dataValues?: string } }
    >
    '/team/patient/transfer/add': Create<{ model: Transfer }>
    /**
     * The doctor's transfer requests. With `transferId`, the reply is the page of the list that contains this request.
     */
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
