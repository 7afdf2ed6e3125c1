import type { Call } from '@/common/endpoints'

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

declare module '@/common/endpoints' {
  interface Endpoints {
    '/earlyWarningSetting/indicators': Call<
      { patientId: string; teamId: string; parseTemplateIds: (string | undefined)[] },
      { list: IndicatorRange[] }
    >
  }
}
