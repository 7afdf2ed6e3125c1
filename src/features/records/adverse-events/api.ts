import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'

/** Where an event was noticed: a chat message, an indicator warning or a symptom form. */
export type AeSource = 'ChatRecord' | 'EarlyWarning' | 'SymptomFeedback'

export type AeValue = string | number

/** The fields whose value is one of the server's options. */
export type AeCodedField = 'ctcaeLevel' | 'saeCode' | 'drugRelateCode' | 'aeOutcome'

/** An adverse event. Its dates travel as bare days. */
export interface AeRecord extends Partial<Record<AeCodedField, AeValue | null>> {
  /** Empty for a new event. */
  id: string
  patientId?: string
  teamId?: string
  aeName?: string
  startDate?: string
  endDate?: string
  /** Null until answered. */
  isSae?: boolean | null
  isDrugRelate?: boolean | null
  /** An `AeSource`, or empty for an event that the doctor entered. */
  type?: string
  fromId?: string

  // Added by the server.
  /** Who entered it. */
  createUserName?: string
  /** The lab record behind a warning. */
  patientMedicalRecordId?: string
  occurrenceTime?: string
  ctcaeLevelInt?: number
  saeCodeDesc?: string
  drugRelateCodeDesc?: string
  aeOutcomeDesc?: string
}

/** An event stores the `value`; a link presets a grade by its `code`. */
export interface AeOption {
  code?: AeValue
  value: AeValue
  name: string
}

export type AeConstants = Partial<Record<`${AeCodedField}EnumList`, AeOption[]>>

export interface SymptomTab {
  label: string
  children?: { label: string }[] | null
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/aeRecord/page': PagedCall<{ patientId: string }, AeRecord>
    '/aeRecord/getAeConstant': Call<object, { data?: AeConstants }>
    '/aeRecord/read': Call<{ id: string }, { data?: AeRecord }>
    '/aeRecord/create': Create<AeRecord>
    '/aeRecord/update': Write<AeRecord>
  }
}

declare module '@/common/events' {
  interface Events {
    addAE: { type: 'add' | 'edit' }
  }
}

declare module '@/common/server/metaData' {
  interface MetaData {
    SymptomList: SymptomTab[]
  }
}
