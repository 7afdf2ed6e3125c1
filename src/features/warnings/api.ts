import type { Call, PagedCall, Write } from '@/common/server/endpoints'
import type { AboutPatient, AeCase } from '@/features/forms/api'
import type { TeamPatient } from '@/features/patients/api'

/**
 * Who has set a range of lab results: "System" is the platform's reference range, "Patient" a doctor's own limits for
 * one patient.
 */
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

/** The bounds of a range of lab results. Those that a doctor has set are sent as texts, as they were typed. */
export interface GradedRange {
  minNormalValue?: number | string
  maxNormalValue?: number | string
  unit?: string
  /** The description of the CTCAE grade that the range stands for. */
  ctcae?: string
}

/** A time of day at which doctors may be notified of warnings, and by which channels, such as SMS. */
export interface NoticeSlot {
  /** The time at which the slot begins, as HH:mm:ss. */
  startTimeStr?: string
  endTimeStr?: string
  enableSms?: boolean
  enableCall?: boolean
  enableMail?: boolean
  earlyWarningSettingType?: string
  parseTemplateId?: string
  teamId?: string
}

/** The range for one lab indicator outside of which a result raises a warning, and when doctors are notified. */
export interface EarlyWarningSetting extends IndicatorRange {
  id: string
  /** The id of the lab sheet that the indicator belongs to. */
  parseTemplateId?: string
  parseTemplateName?: string
  /** The first is the range outside of which a result raises a warning. `referenceOf` tells which one is normal. */
  keyIndicatorsRule?: { keyIndicatorsCTCAEList?: GradedRange[] }
  patientId?: string
  teamId?: string
  earlyWarningSettingNoticeList?: NoticeSlot[]
  /** Further patients to whom the setting applies. Lists of settings leave them out. */
  relPatientList?: TeamPatient[]
}

export interface SettingUpdate {
  /** The warning setting to save; its `id` is empty if it is new. */
  model: EarlyWarningSetting
  earlyWarningSettingNoticeModels: NoticeSlot[]
  earlyWarningSettingPatientModels: Pick<
    EarlyWarningSetting,
    'earlyWarningSettingType' | 'parseTemplateId' | 'patientId' | 'teamId'
  >[]
}

/** A warning: one lab result that lay outside its range. */
export interface WarningEntry extends Indicator {
  id: string
  /** The CTCAE grade of the warning, "1级" to "5级", if the result was judged by the reference range. */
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
  /** The state of the warnings: "Init" until a doctor has dealt with them. */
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
    /** Marks warnings as dealt with. `idList` holds the ids of `WarningEntry`s. */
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
