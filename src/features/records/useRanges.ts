import { watch } from 'vue'
import { rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import { useTeam } from '@/composables/useTeam'
import type { IndicatorRange } from '@/features/warnings/api'
import { isReference } from '@/features/warnings/indicators'
import { referenceOf } from '@/features/warnings/setting'
import type { PatientMedicalRecord } from './api'

/**
 * The normal ranges of the indicators on a patient's sheets, and the team's own limits. They load again with the
 * records, since the doctor can change the limits.
 */
export function useRanges(records: () => readonly PatientMedicalRecord[] | false, patientId: () => string) {
  const team = useTeam()
  const templates = () => (records() || undefined)?.map((record) => record.parseTemplateId)
  const ranges = useLoader(
    async () => {
      const parseTemplateIds = templates()
      if (!parseTemplateIds?.length) return parseTemplateIds && []
      const body = { patientId: patientId(), teamId: team.id, parseTemplateIds }
      const applied: IndicatorRange[] | undefined = rowsOf(
        await request('/earlyWarningSetting/indicators', body),
      )
      if (!applied || applied.every(isReference)) return applied

      // The server sends the team's limits in place of the reference ranges. The reference ranges still
      // apply, so they are read from the catalogue.
      const query = { earlyWarningSettingType: 'System' } as const
      const catalogue = rowsOf(await request('/earlyWarningSetting/list', { page: 1, size: 200, query }))
      const references = catalogue?.filter((setting) => parseTemplateIds.includes(setting.parseTemplateId))
      return references && [...applied, ...references.map(referenceOf)]
    },
    { immediate: false, query: () => [...new Set(templates())] },
  )
  watch(records, () => void ranges.reload())
  return ranges
}
