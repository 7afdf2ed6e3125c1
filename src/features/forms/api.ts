import type { Call, PagedCall, Write } from '@/common/server/endpoints'
import type { Patient } from '@/features/patients/api'

/** The kinds of form: `Scale` is a symptom report, `CommonScale` a scale with a score. */
export type FormType = 'Scale' | 'CommonScale' | 'Questionnaire'

export interface Form {
  id: string
  title?: string
  formType?: FormType
  formUse?: string
  formSetting?: FormItem[]
  /** How the form is scored or read. */
  remark?: string
  /** Whether the form is one of the doctor's own forms in the requested team. */
  isFavorite?: boolean
  /** The symptoms that the form reports. */
  indications?: string[]
  status?: string
}

export interface FormOption {
  id?: string
  label?: string
  score?: number
  value?: string
  selected?: boolean
  /** The reply suggested when this option answers the first item. */
  replyContent?: string
}

/** A condition for showing an item of a form: the item with this label must have one of these answers. */
export interface DisplayRule {
  label?: string
  value?: string[]
}

export interface FormItem {
  type?: string
  label?: string
  value?: string | number | string[]
  selectItems?: FormOption[]
  displayRule?: DisplayRule[]
}

/** Whom a piece of feedback or a warning is about. */
export interface AboutPatient {
  patientId?: string
  teamId?: string
  patient?: Patient
  team?: { teamName?: string }
}

/** One patient's copy of a form. */
export interface FormRecord extends AboutPatient {
  id: string
  formId?: string
  form?: Form
  formType?: FormType
  formInput?: FormItem[]
  formScore?: number
  status?: 'Init' | 'Completed'
  isValid?: boolean

  /** The doctor's reply: a text, or the address of a recording. */
  reply?: string
  msgType?: 'Text' | 'Voice'
  voiceTime?: number
  physicianProcStatus?: 'Pending' | 'Ignore'
  aeRecordId?: string

  createTime?: string
  createTimestamp?: number
  completionTime?: string
  occurrenceTime?: string
  /** How many patients the whole result of the list covers. Each of its rows has the number. */
  totalPatient?: number
  /** Whether the filled-in form may go into a case-discussion file. */
  isExportForMeeting?: boolean
}

/** A filter for symptom reports and warnings: whether an adverse event was recorded from them. */
export type AeCase = 'NotRecorded' | 'Recorded' | 'All'

export interface FormRecordQuery {
  patientId?: string
  teamId?: string | null
  formType?: FormType
  formTypes?: FormType[]
  /** Whether to leave out forms that the patient has not filled in yet. */
  filterInit?: boolean
  reply?: boolean | '' | null
  status?: 'Completed' | ''
  physicianProcStatus?: 'Pending' | 'Ignore' | 'All'
  aeCase?: AeCase
}

export interface FormReply {
  id: string
  reply: string
  imChatRoomId?: string
  imMessageId?: string
  teamId: string
  msgType: 'Text' | 'Voice'
  msgExtData: { voiceTime: number } | null
  saveToTemplate: boolean
  /** The title of the new reply template, if a recorded reply is saved as one. */
  title: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/form/list': PagedCall<{ formUse: 'Platform'; title: string; formType: FormType }, Form>
    '/form/get': Call<{ id: string; teamId: string }, { data?: Form }>
    '/form/record/count': Call<
      { patientId?: string; teamId?: string; formType: FormType; reply: boolean },
      { count?: number }
    >
    '/form/record/list': PagedCall<FormRecordQuery, FormRecord>
    '/form/record/get': Call<{ id: string }, { data?: FormRecord; haveTeamPermission?: boolean }>
    '/form/record/reply-update': Write<FormReply>
    '/form/record/batch-physician-proc': Write<{
      isUpdateAllPatient: boolean
      physicianProcStatus: 'Ignore'
      formRecordIdList: string[]
    }>
  }
}

declare module '@/common/favorites' {
  interface FavoriteObject {
    formType?: FormType
  }
}

/** A form that the doctor has picked in the list of forms, as the list hands it on. */
export type PickedForm = Pick<Form, 'id' | 'title' | 'formType'>

declare module '@/common/storage' {
  interface StorageKeys {
    /** The forms that the doctor has ticked so far. Only the `_mass` keys hold a confirmed choice. */
    scale: PickedForm[]
    scale_mass: PickedForm[]
    questionnaire: PickedForm[]
    questionnaire_mass: PickedForm[]
  }
}
