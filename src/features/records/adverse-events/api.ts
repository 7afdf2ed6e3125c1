import type { Call, Create, PagedCall, Write } from '@/common/server/endpoints'

/** Where an event was noticed: a chat message, an indicator warning or a symptom form. */
export type AeSource = 'ChatRecord' | 'EarlyWarning' | 'SymptomFeedback'

export type AeOptionValue = string | number

/** The fields whose value is one of the server's options. */
export type AeCodedField = 'ctcaeLevel' | 'saeCode' | 'drugRelateCode' | 'aeOutcome'

/** An adverse event. Its dates are sent without a time. */
export interface AeRecord extends Partial<Record<AeCodedField, AeOptionValue | null>> {
  /** The id of the adverse event; empty for a new one. */
  id: string
  patientId?: string
  teamId?: string
  aeName?: string
  startDate?: string
  endDate?: string
  /** Whether the adverse event is serious (SAE). Null until the doctor has answered. */
  isSae?: boolean | null
  isDrugRelate?: boolean | null
  /** Where the adverse event was noticed, as an `AeSource`. Empty if the doctor entered it by hand. */
  type?: string
  fromId?: string

  // The server adds the fields below.
  /** The name of the user who entered the adverse event. */
  createUserName?: string
  /** The id of the lab record that raised the warning from which the adverse event was entered. */
  patientMedicalRecordId?: string
  occurrenceTime?: string
  ctcaeLevelInt?: number
  saeCodeDesc?: string
  drugRelateCodeDesc?: string
  aeOutcomeDesc?: string
}

/**
 * An option of a coded field, such as a CTCAE grade. An adverse event stores its `value`; a link to the form for a new
 * one presets a grade by its `code`.
 */
export interface AeOption {
  code?: AeOptionValue
  value: AeOptionValue
  name: string
}

export type AeConstants = Partial<Record<`${AeCodedField}EnumList`, AeOption[]>>

/** A body system with its symptoms, from which the name of an adverse event is chosen. */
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
