import type { Call, PagedCall } from '@/common/endpoints'
import type { TagGroupFilter } from '@/store/patientList'

export type Sex = 'Man' | 'Woman'
export type FilingStatus = '建档中' | '未建档' | '未上传' | '已建档'
/** Waiting for the check-in audit, managed, unbound, moved to another team, refused. */
export type TeamPatientStatus = 'Init' | 'Bind' | 'UnBind' | 'Transfer' | 'Rejected'
/** A team's own tag, or a research project's. */
export type TagType = 'Cust' | 'SysProj'

/** One of a team's groups ("Cate") or tags. */
export interface PatientGroup {
  id: string
  name: string
  type?: 'Cate' | 'Tag'
  teamId?: string
  /** Pinned by the signed-in doctor. */
  isSticky?: boolean
  createTime?: string
  patientCount?: number
  tagType?: TagType
  projectStatus?: string
  forbidden?: boolean
}

/** A tag as a patient carries it. */
export interface PatientTag {
  id: string
  name?: string
  type?: TagType
  projStatus?: string
}

export interface Patient {
  id: string
  name?: string
  sex?: Sex
  sexDesc?: string
  age?: number
  headPic?: string
  phoneNo?: string
  cityName?: string
  isDeath?: boolean

  disease?: string
  tnm?: string
  /** The labels of the latest diagnosis. */
  lastDiagnoseTypeObj?: string[]
  filingStatusDesc?: FilingStatus

  /** Holds a follow-up service package. */
  isFollowupVip?: boolean
  expirationDesc?: string
  expirationDate?: string
  expirationDay?: number
}

/** All that is on file about a patient, with their standing in the team that was asked for. */
export interface PatientProfile extends Patient {
  status?: TeamPatientStatus
  patientGroupList?: PatientGroup[]
  patientTag?: PatientTag[]
  lastSendMessageTime?: string

  relationship?: string
  idCardTypeDesc?: string
  idCard?: string
  birthday?: string
  provinceName?: string
  countyName?: string
  emergencyContactRelationship?: string
  emergencyContactPerson?: string
  emergencyContactNumber?: string
  /** The patient knows the diagnosis. */
  isKnowPatient?: boolean | null
  maritalStatus?: string
  ethnic?: string
  job?: string
  education?: string
  income?: string
  medicalPaymentType?: string
  medicalCard?: string
  nativePlace?: string
  birthProvinceName?: string
  birthCityName?: string
  birthCountyName?: string
}

/** One patient's membership in one team: the row of every patient list. */
export interface TeamPatient {
  id: string
  patientId: string
  teamId?: string
  teamName?: string
  status?: TeamPatientStatus
  patient?: Patient
  remark?: string
  createTime?: string
  auditTime?: string

  /** The ids of the patient's groups and tags alike. */
  patientGroupIds?: string[]
  patientGroupNames?: string[]
  patientTagNames?: string[]
  patientTag?: PatientTag[]
  hasEarlyWarningSetting?: boolean
  earlyWarningSetting?: { id: string }[]

  /** The doctor whom the patient bound to. */
  bindPhysicia?: { userId?: string; name?: string }
  fromSource?: 'Normal' | 'Share'
  sharePhysician?: { name?: string; careSiteName?: string }
  auditUserName?: string
  /** The doctor may open the patient's page. */
  canCheck?: boolean
}

export interface TeamPatientQuery {
  teamId?: string
  allTeam?: boolean | null
  isMeSupervisor?: boolean | null
  statusList?: string[]
  keyWords?: string
  patientName?: string
  /** "0" stands for the patients in no group. */
  patientGroupIds?: string[]
  patientTagIds?: string[]
  tagGroups?: TagGroupFilter[] | null
  diseases?: string[]
  isDeath?: boolean | null
  planId?: string
  skipSource?: string
  shortKeyIndicators?: string
  patientId?: string
  teamPatientIds?: string[]
  excludePatientIds?: string[]
  /** Also finds the rows of a deleted team. */
  supportDeleted?: boolean
  /** The receiver of a transfer, who may see the patient before accepting it. */
  toUserId?: string
  toTeamId?: string
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/team/patient/list': PagedCall<TeamPatientQuery, TeamPatient>
    '/team/patient/get': Call<{ id: string }, { data?: TeamPatient }>
    '/patient/get': Call<
      { id: string; teamId?: string; toUserId?: string; toTeamId?: string },
      { data?: PatientProfile }
    >
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** JSON text of the rows that the next screen is about. */
    teamPatients: string
    reviewStatus: string
  }
}
