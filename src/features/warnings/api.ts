import type { Call, PagedCall } from '@/common/endpoints'

/** The range of one lab indicator that applies to a patient. */
export interface IndicatorRange {
  keyIndicators?: string
  shortKeyIndicators?: string
  minNormalValue?: number
  maxNormalValue?: number
  unit?: string
  /** "System" is the reference range; any other is a doctor's own. */
  earlyWarningSettingType?: string
}

/** A result that lay outside its range. */
export interface WarningRecord extends IndicatorRange {
  id: string
  patientId?: string
  teamId?: string
  /** "Init" until a doctor has dealt with it. */
  earlyWarningRecordStatus?: string
}

declare module '@/common/endpoints' {
  interface Endpoints {
    '/earlyWarningRecord/list4Sort': PagedCall<
      Pick<WarningRecord, 'patientId' | 'teamId' | 'earlyWarningRecordStatus'>,
      WarningRecord
    >
    '/earlyWarningSetting/indicators': Call<
      { patientId: string; teamId: string; parseTemplateIds: (string | undefined)[] },
      { list: IndicatorRange[] }
    >
  }
}
