import type { Call, Create, PagedCall } from '@/common/server/endpoints'

/** A record module, or one template of a module, that a patient can be asked to upload. */
export interface RemindModuleOption {
  /** The name by which a reminder lists the module, in `moduleList`. */
  name: string
  nameDesc?: string
  /** Whether the patient got a reminder for this module recently. */
  isSendRemind?: boolean
  /** Whether a tap on "全选" leaves this entry out. */
  disabled?: boolean
}

export interface UploadRemindRecord {
  createTime?: string
  physicianName?: string
  generalTypeDesc?: string
  parseTemplateName?: string
}

export interface PatientInTeam {
  patientId?: string
  teamId?: string
}

type OptionsCall = Call<PatientInTeam & { generalType: string }, { list?: RemindModuleOption[] }>

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/patientMedicalRemindRecord/getGeneralTypeList': OptionsCall
    '/patientMedicalRemindRecord/getParseTemplateNameList': OptionsCall
    '/patientMedicalRemindRecord/addBatch': Create<PatientInTeam & { moduleList: string[] }>
    '/patientMedicalRemindRecord/list': PagedCall<PatientInTeam, UploadRemindRecord>
  }
}
