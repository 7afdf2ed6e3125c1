import type { Create } from '@/common/server/endpoints'
import type { GenDataType, PatientMedicalRecord, RecordCounts, RecordKind } from '@/features/records/api'
import type { SelectableRecord } from '@/features/records/caseSelection'

export type CaseModuleType = Exclude<RecordKind, 'Scale' | 'Ae'>

/** One kind of record that a case-discussion file can hold. */
export interface CaseModule {
  type: CaseModuleType
  name: string
  nameOrg: string
  /** The field of the server's reply that holds the number of records of this kind. */
  label: keyof RecordCounts
  check: boolean
  /** The ids of the records chosen for the file. */
  idList: string[]
  genDataType?: GenDataType
}

/** What the doctor has chosen for a case-discussion file. */
export interface CaseChoice {
  caseModuleLists: CaseModule[]
  /** The goal of the discussion. */
  content: string
}

/** The patient's records that a case-discussion file can contain. */
export interface AvailableRecords {
  counts: RecordCounts
  reports: SelectableRecord[]
  records: PatientMedicalRecord[]
}

/** The ids of the records that the doctor has seen ticked, by kind, also of those that were unticked since. */
export type SeenRecords = Partial<Record<CaseModuleType, string[]>>

/** Some records of one kind that go into a case-discussion file. */
export interface FileEntry {
  medicalType: CaseModuleType
  idList: string[]
  genDataType?: GenDataType
  parseTemplateName?: string
}

/** The request for a case-discussion file. */
export interface DiscussMeetingMedicalRecord {
  patientId: string
  fileTitle: string
  discussMeetingId: string
  discussObjectives: string
  /** JSON text of the `FileEntry`s. */
  medicalRecordData: string
  status: 'Doing'
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/discussMeetingMedicalRecord/add': Create<{ model: DiscussMeetingMedicalRecord }>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** What was chosen for the case-discussion file under way; a new file starts without it. */
    caseModuleLists: CaseChoice
  }
}
