import { watch } from 'vue'
import { request } from '@/common/httpClient'
import { rowsOf } from '@/common/lists'
import { useLoader } from '@/composables/useLoader'
import { useTeam } from '@/composables/useTeam'
import type { PatientMedicalRecord } from './api'

/** The normal ranges of a patient's indicators. They come anew with the records, since the doctor can change them. */
export function useRanges(records: () => readonly PatientMedicalRecord[] | false, patientId: () => string) {
  const team = useTeam()
  const ranges = useLoader(
    async () => {
      const parseTemplateIds = (records() || undefined)?.map((record) => record.parseTemplateId)
      if (!parseTemplateIds?.length) return parseTemplateIds && []
      const body = { patientId: patientId(), teamId: team.id, parseTemplateIds }
      return rowsOf(await request('/earlyWarningSetting/indicators', body))
    },
    { immediate: false },
  )
  watch(records, () => void ranges.reload())
  return ranges
}
