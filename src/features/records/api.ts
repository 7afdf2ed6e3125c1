import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'

export type RecordKind =
  | 'Diagnose'
  | 'Inspect'
  | 'BioMarker'
  | 'Treatment'
  | 'Evaluation'
  | 'Scale'
  | 'PatientReport'
  | 'Ae'
  | 'DeathCertificate'

export type ControlType =
  | 'None'
  | 'MultiBlock'
  | 'Cascader'
  | 'CheckBox'
  | 'Radio'
  | 'Picture'
  | 'Text'
  | 'SingleRadio'
  | 'SingleSelect'
  | 'Date'
  | 'Input'

/** An option that may have options of its own. */
export interface SelectItem {
  label?: string
  value: string
  selectItems?: SelectItem[] | null
}

/** A node of a record's tree. Trees arrive as JSON text, so unlike a reply they still hold nulls. */
export interface ParseNode {
  /** The label, by which readers find the node. */
  title?: string
  /** A node without this key is a heading; one with an empty value is an unanswered field. */
  value?: string | number | boolean | string[] | null
  children?: ParseNode[] | null
  controlType?: ControlType
  selectItems?: (string | SelectItem)[] | null
  /** The text typed for the answer "其他". */
  childrenValue?: string | null
  units?: string[] | null
  unitValue?: string | null
  fieldCode?: string | null
  /** Ties a `MultiBlock` to the siblings that describe it. */
  blockIndex?: number | string | null
  /** The short form of a record draws only the nodes with one of these two flags. */
  emphasize?: boolean
  existValue?: boolean
  /** The value is still being worked out. */
  loadingField?: boolean
}

export interface Attachment {
  /** "Picture", or the kind of the chat message that it was taken from. */
  type?: string
  picture?: string
  content?: string
  imMessageId?: string
}

/** One structured record. */
export interface PatientMedicalRecord {
  id: string
  patientId?: string
  teamId?: string
  patientMedicalType?: RecordKind
  patientMedicalTypeDesc?: string
  /** The record's own day, "2025-03-09". */
  diagnosisTime?: string
  createTime?: string
  /** Who entered it. */
  createUserName?: string
  /** "OCR" when it was made by recognition from a picture. */
  createType?: string
  /** JSON text of the root nodes; read it with `readTree`. */
  parseResult?: string
  parseTemplateId?: string
  parseTemplateName?: string
  medicalDescription?: string
  /** JSON text of an object: the head of the paper report, label to value. */
  recordReportInfo?: string
  /** JSON text of a list of `Attachment`s. */
  attachment?: string
  /** The full data is still being prepared. */
  loading?: boolean
  /** The reference that a data feedback names. */
  pwoId?: string
  /** May go into a case-discussion file. Only `listForMeeting` sends it. */
  isExportForMeeting?: boolean
}

/** A record as it is saved; with an `id` it replaces that record. */
export interface RecordModel extends Omit<PatientMedicalRecord, 'id'> {
  id?: string
  /** The record's day followed by " 00:00:00", or empty text. */
  diagnosisTimeObj: string
}

/** One upload of paper records, from which the server makes structured ones. */
export interface MedicalRawRecord {
  id: string
  patientId?: string
  teamId?: string
  medicalSource?: 'UserAdd' | 'PhysicianAdd' | 'ImExtract'
  attachment?: Attachment[]
  createTime?: string
}

/** A blank record form, from which the tree of a new record is made. */
export interface ParseTemplate {
  id: string
  version?: string
  /** JSON text of the one root node. */
  parseDataSetting?: string
}

/** What the patient reported. The first two are lists, with "#" between the entries. */
export interface MedicalHistory {
  pastMedicalHistory?: string
  allergicHistory?: string
  drinkingHistory?: string
  smokingHistory?: string
}

export interface RecordCounts {
  totalPreview?: number
  diagnoseCount?: number
  inspectCount?: number
  bioMarkerCount?: number
  treatmentCount?: number
  patientReportCount?: number
  aeRecordCount?: number
  /** Filled scales and questionnaires; in a data-management team, raw uploads. */
  scaleCount?: number
  evaluationCount?: number
  deathCertificateCount?: number
  managementPlanCount?: number
}

export interface RecordQuery {
  patientId?: string
  teamId?: string
  patientMedicalType?: RecordKind
  patientMedicalTypeList?: RecordKind[]
  /** The records made from these uploads. */
  medicalRawIds?: string[]
}

export interface DataFeedback {
  question: string[]
  remark: string
  patientId: string
  sourcePage: string
  pwoId?: string
}

/** How a lab sheet goes into a case-discussion file. */
export type GenDataType = 'ChartAndData' | 'Chart' | 'Data'

export interface SheetChoice {
  idList: string[]
  genDataType: GenDataType
}

type RecordList = PagedCall<RecordQuery, PatientMedicalRecord>

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/patient/medical-record/list': RecordList
    '/patient/medical-record/mdt/list': RecordList
    '/patient/medical-record/listForMeeting': RecordList
    '/patient/medical-record/count': Call<{ patientId: string; teamId?: string }, { data: RecordCounts }>
    '/patient/medical-record/countForMeeting': Call<{ patientId: string }, { data: RecordCounts }>
    /** `version` grows with each record that is added today. */
    '/patient/medical-record/getTodayMedical': Call<
      { query: { teamId: string; patientId: string } },
      { data?: { id: string; version?: number }[] }
    >
    '/patient/medical-record/get': Call<{ id: string }, { data?: PatientMedicalRecord }>
    '/patient/medical-record/add': Create<{ model: RecordModel }>
    '/patient/medical-record/update': Write<{ model: RecordModel }>
    '/patient/medical-record/delete': Write<{ id: string; teamId?: string }>
    '/patient/medical-raw/list': PagedCall<
      Pick<MedicalRawRecord, 'patientId' | 'medicalSource'>,
      MedicalRawRecord
    >
    '/patient/medical-raw/add': Create<{ model: Omit<MedicalRawRecord, 'id' | 'createTime'> }>
    '/patient/get-medical-record': Call<{ id: string }, { data?: MedicalHistory }>
    '/parseTemplate/get': Call<{ code: string }, { data: ParseTemplate }>
    '/questionFeedback/create': Create<DataFeedback>
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The case-discussion file under way: the choice for each lab sheet, by the sheet's name. */
    modality: Record<string, SheetChoice>
    /** The case-discussion file under way. Despite the name, true puts the patient in as alive. */
    isDeathCheck: boolean
  }
}
