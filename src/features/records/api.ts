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

/** An option of a record's field. It may have options of its own. */
export interface SelectItem {
  label?: string
  value: string
  selectItems?: SelectItem[] | null
}

/** A node of a record's tree. Trees arrive as JSON text, so unlike a reply they still hold nulls. */
export interface ParseNode {
  /** The label of a record's heading or field, by which the code finds the node. */
  title?: string
  /**
   * The answer in a record's field. A node without this key is a heading; one with an empty value is an unanswered
   * field.
   */
  value?: string | number | boolean | string[] | null
  children?: ParseNode[] | null
  controlType?: ControlType
  selectItems?: (string | SelectItem)[] | null
  /** The text typed for the answer "其他". */
  childrenValue?: string | null
  units?: string[] | null
  unitValue?: string | null
  fieldCode?: string | null
  /** The number that a repeated block (`MultiBlock`) shares with the sibling nodes that describe it. */
  blockIndex?: number | string | null
  /** Whether the node is drawn in the short form of a record. `existValue` has the same effect. */
  emphasize?: boolean
  existValue?: boolean
  /** Whether the server is still working out the field's value. */
  loadingField?: boolean
}

export interface Attachment {
  /** The kind of file: "Picture", or the kind of the chat message that it was taken from. */
  type?: string
  picture?: string
  content?: string
  imMessageId?: string
}

/** A medical record whose content was entered field by field, or recognised from pictures. */
export interface PatientMedicalRecord {
  id: string
  patientId?: string
  teamId?: string
  patientMedicalType?: RecordKind
  patientMedicalTypeDesc?: string
  /** The date that the medical record bears, "2025-03-09". It may have been entered later. */
  diagnosisTime?: string
  createTime?: string
  /** The name of the user who entered the medical record. */
  createUserName?: string
  /** How the medical record was made: "OCR" if it was recognised from a picture. */
  createType?: string
  /** The content of the medical record: JSON text of the root nodes. Read it with `readTree`. */
  parseResult?: string
  parseTemplateId?: string
  parseTemplateName?: string
  medicalDescription?: string
  /** The head of the paper report: JSON text of an object from label to value. */
  recordReportInfo?: string
  /** The pictures and files of the medical record: JSON text of a list of `Attachment`s. */
  attachment?: string
  /** Whether the server is still preparing the data of the medical record. */
  loading?: boolean
  /** The number by which a report of wrong data (`DataFeedback`) names the medical record. */
  pwoId?: string
  /** Whether the medical record may go into a case-discussion file. Only `listForMeeting` sends this. */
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
  /** The blank tree of the form: JSON text of its one root node. */
  parseDataSetting?: string
}

/** The medical history that a patient reported. The first two fields are lists, with "#" between the entries. */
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
  /** The number of filled scales and questionnaires; in a data-management team, that of raw uploads. */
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
  /** The ids of raw uploads, to find the records that were made from them. */
  medicalRawIds?: string[]
}

/** A doctor's report that the data of a patient is wrong or badly shown. */
export interface DataFeedback {
  question: string[]
  remark: string
  patientId: string
  sourcePage: string
  pwoId?: string
}

/** How the results of a lab sheet are shown in a case-discussion file: as a chart, as data or as both. */
export type GenDataType = 'ChartAndData' | 'Chart' | 'Data'

/** Which records of a lab sheet go into a case-discussion file, and how their results are shown there. */
export interface LabSheetChoice {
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
    /** The records that were added for a patient today. `version` grows with each of them. */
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
    /**
     * For the case-discussion file that is being made: which records of each lab sheet go into it, and how they are
     * shown. The keys are the names of the sheets.
     */
    modality: Record<string, LabSheetChoice>
    /**
     * Whether the case-discussion file that is being made says that the patient is alive. The name says the opposite.
     */
    isDeathCheck: boolean
  }
}
