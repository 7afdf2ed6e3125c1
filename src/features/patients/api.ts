import type { Category } from '@/common/categories'
import type { Call, PagedCall } from '@/common/server/endpoints'
import type { Page } from '@/runtime/page'
import type { TagGroupFilter } from '@/store/patientList'
import type { PatientGroup } from './groups-and-tags/api'

export type Sex = 'Man' | 'Woman'
export type FilingStatus = '建档中' | '未建档' | '未上传' | '已建档'
/** A patient's state in a team: waiting for the check-in audit, managed, unbound, moved to another team, or refused. */
export type TeamPatientStatus = 'Init' | 'Bind' | 'UnBind' | 'Transfer' | 'Rejected'
/** The kind of a tag: the team's own, or a research project's. */
export type TagType = 'Cust' | 'SysProj'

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

  /** Whether the patient has a follow-up service package. */
  isFollowupVip?: boolean
  expirationDesc?: string
  expirationDate?: string
  expirationDay?: number
}

/** The data that a patient's line on the screen shows, whatever record they come from. */
export type PatientLook = Partial<Omit<Patient, 'age'>> & { age?: number | string }

/** All data of a patient, with the patient's state in the requested team. */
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
  /** Whether the patient knows the diagnosis. */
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
  /** Whether the doctor may open the patient's page. */
  canCheck?: boolean
}

export interface TeamPatientQuery {
  teamId?: string
  allTeam?: boolean | null
  isMeSupervisor?: boolean | null
  statusList?: string[]
  status?: TeamPatientStatus
  keyWords?: string
  patientName?: string
  /** The ids of the groups to filter by. "0" stands for the patients in no group. */
  patientGroupIds?: string[]
  patientTagIds?: string[]
  tagGroups?: TagGroupFilter[] | null
  diseases?: string[]
  isDeath?: boolean | null
  planId?: string
  skipSource?: string
  shortKeyIndicators?: string | null
  patientId?: string
  teamPatientIds?: string[]
  excludePatientIds?: string[]
  /** Whether the query also finds patients of a deleted team. */
  supportDeleted?: boolean
  /**
   * In a transfer, the doctor or the team who is to take over the patient. They may see the patient before accepting.
   */
  toUserId?: string
  toTeamId?: string
}

/** An entry of the disease dictionary. Patients are filtered by its `title`. */
export interface Illness {
  value: string
  title: string
  text?: string
  description?: string
}

/** A drug by which patients can be filtered. */
export interface ScreeningDrug {
  id: string
  name: string
  /** The drug's category. */
  parentId: string
}

/** A province, city or district where patients live. */
export interface PatientPlace {
  localName: string
  /** The id of the place. "unKnow" stands for all patients without an address. */
  localId?: string | null
  children?: PatientPlace[]
}

declare module '@/common/categories' {
  interface CategoryTypes {
    /** The criteria by which patients can be filtered, such as genes and stages. */
    Patient: true
  }
}

declare module '@/common/events' {
  interface Events {
    /** Tells the patient's page to turn to the management plans, since the doctor has changed the patient's tags. */
    SWITCH_TAB_MANAGE: { page?: Page }
  }
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/team/patient/list': PagedCall<TeamPatientQuery, TeamPatient>
    '/team/patient/get': Call<{ id: string }, { data?: TeamPatient }>
    '/patient/get': Call<
      { id: string; teamId?: string; toUserId?: string; toTeamId?: string },
      { data?: PatientProfile }
    >
    '/team/patient/teamPatientLocal': Call<{ teamId: string }, { list?: PatientPlace[] }>

    '/sys/dict/getDictItems/illness': Call<{ sign: null }, { result: Illness[] }>
    '/category/getDrugTagCategorylist': PagedCall<
      { categoryType: 'Patient'; groupType: 'Tag' },
      Omit<Category, 'children'> & { children?: ScreeningDrug[] }
    >
    /** Whether the newest screening criteria are still marked as new. */
    '/team/patient/userTabShow': Call<object, { data?: boolean }>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The patients who are about to be transferred, as JSON text. */
    teamPatients: string
    /** The id of the patient last opened from a list. */
    currentPatientId: string
    /** The scope and the disease chosen on the patients tab. */
    filterMangeId: string
    filterIllnessId: string

    /** The patients who are ticked when a picker opens, and those who were chosen when it closes. */
    selectPatientList: TeamPatient[]
    /** The patients for whom a warning about lab values is being set up. The picker adds the chosen ones. */
    applyPatients: TeamPatient[]
    /** The ids of the patients whom the picker for a warning leaves out. */
    excludePatients: string[]

    /**
     * The ids of the groups to filter patients by. [1] says that none was chosen, so patients of all groups are listed.
     */
    queryGroupIds: (string | 1)[]
    addGroup: string[]
    currentGroupPatient: TeamPatient[]
  }
}
