import type { Call, PagedCall, Write } from '@/common/server/endpoints'
import type { AboutPatient, AeCase } from '@/features/forms/api'
import type { TeamPatient } from '@/features/patients/api'

/** "System" is the platform's reference range; "Patient" is a doctor's own, for one patient. */
export type SettingType = 'System' | 'Patient'

export interface Indicator {
  keyIndicators?: string
  shortKeyIndicators?: string
  unit?: string
  earlyWarningSettingType?: string
}

/** The range of one lab indicator that applies to a patient. */
export interface IndicatorRange extends Indicator {
  minNormalValue?: number | string
  maxNormalValue?: number | string
}

/** A doctor's bounds are sent as they were typed. */
export interface GradedRange {
  minNormalValue?: number | string
  maxNormalValue?: number | string
  unit?: string
  /** The description of the grade. */
  ctcae?: string
}

/** A time of day at which notices may go out, with their channels. */
export interface NoticeSlot {
  /** HH:mm:ss */
  startTimeStr?: string
  endTimeStr?: string
  enableSms?: boolean
  enableCall?: boolean
  enableMail?: boolean
  earlyWarningSettingType?: string
  parseTemplateId?: string
  teamId?: string
}

export interface EarlyWarningSetting extends Indicator {
  id: string
  /** The lab sheet that the indicator belongs to. */
  parseTemplateId?: string
  parseTemplateName?: string
  /** Only the first range counts. */
  keyIndicatorsRule?: { keyIndicatorsCTCAEList?: GradedRange[] }
  patientId?: string
  teamId?: string
  earlyWarningSettingNoticeList?: NoticeSlot[]
  /** Further patients to whom the setting applies. Lists of settings leave them out. */
  relPatientList?: TeamPatient[]
}

export interface SettingUpdate {
  /** With an empty `id` for a new setting. */
  model: EarlyWarningSetting
  earlyWarningSettingNoticeModels: NoticeSlot[]
  earlyWarningSettingPatientModels: Pick<
    EarlyWarningSetting,
    'earlyWarningSettingType' | 'parseTemplateId' | 'patientId' | 'teamId'
  >[]
}

/** One result that lay outside its range. */
export interface WarningEntry extends Indicator {
  id: string
  /** "1级" to "5级", when judged by the reference range. */
  level?: string
  keyIndicatorsCTCAE?: GradedRange
  value?: number | string
  aeRecordId?: string
}

/** The warnings raised from one medical record. */
export interface EarlyWarningRecord extends AboutPatient {
  patientMedicalRecordId?: string
  parseTemplateName?: string
  diagnosisTime?: string
  /** "Init" until a doctor has dealt with it. */
  earlyWarningRecordStatus?: 'Init' | 'Done'
  warningCount?: number
  earlyWarningRecordList?: WarningEntry[]
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/earlyWarningRecord/list4Sort': PagedCall<
      { patientId?: string; teamId?: string; earlyWarningRecordStatus?: string; aeCase?: AeCase },
      EarlyWarningRecord
    >
    /** `idList` holds the ids of `WarningEntry`s. */
    '/earlyWarningRecord/status/update': Write<{ idList: string[]; status: 'Done' }>
    '/earlyWarningSetting/indicators': Call<
      { patientId: string; teamId: string; parseTemplateIds: (string | undefined)[] },
      { list?: IndicatorRange[] }
    >
    '/earlyWarningSetting/list': PagedCall<
      { earlyWarningSettingType: SettingType; teamId?: string; patientId?: string },
      EarlyWarningSetting
    >
    '/earlyWarningSetting/get': Call<{ id: string }, { data?: EarlyWarningSetting }>
    '/earlyWarningSetting/update': Write<SettingUpdate>
    '/earlyWarningSetting/delete': Write<{ id: string }>
  }
}
