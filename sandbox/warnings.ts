import type { IndicatorRange } from '@/features/warnings/api'
import { SHEETS } from './seed/records/labs'
import { templateId } from './seed/records/record'
import { serve } from './serve'

const REFERENCE_RANGES = Object.entries(SHEETS).flatMap(([sheet, indicators]) =>
  indicators.map(([title, unit, minNormalValue, maxNormalValue]) => {
    const [keyIndicators, shortKeyIndicators] = title.split(/[（）]/)
    const range: IndicatorRange = { keyIndicators, shortKeyIndicators, unit, minNormalValue, maxNormalValue }
    return { ...range, parseTemplateId: templateId(sheet), earlyWarningSettingType: 'System' }
  }),
)

export const warnings = serve({
  '/earlyWarningSetting/indicators': ({ parseTemplateIds }) => ({
    list: REFERENCE_RANGES.filter((range) => parseTemplateIds.includes(range.parseTemplateId)),
  }),
})
