import type { Call, PagedCall } from '@/common/endpoints'

/** `Scale` is a symptom report; `CommonScale` is a scale with a score. */
export type FormType = 'Scale' | 'CommonScale' | 'Questionnaire'

export interface Form {
  id: string
  title?: string
  formType?: FormType
  /** The symptoms that the form reports. */
  indications?: string[]
}

export interface FormOption {
  label?: string
  value?: string
  selected?: boolean
}

export interface FormItem {
  type?: string
  label?: string
  value?: string | number | string[]
  selectItems?: FormOption[]
}

/** One patient's copy of a form. */
export interface FormRecord {
  id: string
  patientId?: string
  teamId?: string
  form?: Form
  formType?: FormType
  formInput?: FormItem[]
  formScore?: number
  status?: 'Init' | 'Completed'
  /** A doctor has answered it. */
  reply?: boolean
  createTime?: string
  /** May go into a case-discussion file. */
  isExportForMeeting?: boolean
}

export interface FormRecordQuery {
  patientId?: string
  formType?: FormType
  formTypes?: FormType[]
  /** Leaves out the copies that are not filled in yet. */
  filterInit?: boolean
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/form/record/count': Call<
      { patientId?: string; teamId?: string; formType: FormType; reply: boolean },
      { count?: number }
    >
    '/form/record/list': PagedCall<FormRecordQuery, FormRecord>
  }
}

/** A form as the scale list hands it on. */
export type PickedForm = Pick<Form, 'id' | 'title' | 'formType'>

declare module '@/common/storage' {
  interface StorageKeys {
    /** The ticks so far. Only the `_mass` keys hold a confirmed choice. */
    scale: PickedForm[]
    scale_mass: PickedForm[]
    questionnaire: PickedForm[]
    questionnaire_mass: PickedForm[]
  }
}
