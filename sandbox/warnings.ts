import type { IndicatorRange, WarningRecord } from '@/features/warnings/api'
import { PATIENT } from './seed/patients'
import { SHEETS } from './seed/records/labs'
import { templateId } from './seed/records/record'
import { TEAM } from './seed/teams'
import { paged, serve } from './serve'
import { table } from './world'

const REFERENCE_RANGES = Object.entries(SHEETS).flatMap(([sheet, indicators]) =>
  indicators.map(([title, unit, minNormalValue, maxNormalValue]) => {
    const [keyIndicators, shortKeyIndicators] = title.split(/[（）]/)
    const range: IndicatorRange = { keyIndicators, shortKeyIndicators, unit, minNormalValue, maxNormalValue }
    return { ...range, parseTemplateId: templateId(sheet), earlyWarningSettingType: 'System' }
  }),
)

const warningRecordsIn = table((): WarningRecord[] => [
  {
    ...REFERENCE_RANGES.find(({ shortKeyIndicators }) => shortKeyIndicators === 'WBC'),
    ...{ id: 'warning-1', patientId: PATIENT.lung, teamId: TEAM.main, earlyWarningRecordStatus: 'Init' },
  },
])

export const warnings = serve({
  '/earlyWarningRecord/list4Sort': (body, { world }) => {
    const { patientId, teamId, earlyWarningRecordStatus: status } = body.query ?? {}
    const records = warningRecordsIn(world).filter(
      (record) =>
        (!patientId || record.patientId === patientId) &&
        (!teamId || record.teamId === teamId) &&
        (!status || record.earlyWarningRecordStatus === status),
    )
    return paged(body, records)
  },
  '/earlyWarningSetting/indicators': ({ parseTemplateIds }) => ({
    list: REFERENCE_RANGES.filter((range) => parseTemplateIds.includes(range.parseTemplateId)),
  }),
})
