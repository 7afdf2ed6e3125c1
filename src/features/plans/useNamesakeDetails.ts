import { watch } from 'vue'
import { groupBy } from '@/common/grouping'
import { ignoreNetworkError } from '@/common/server/httpClient'
import type { PagedRows } from '@/composables/usePagedList'
import { listedNow } from '@/features/patients/listedNow'
import { ALL_STATUSES } from '@/features/patients/status'
import { lineOf } from '@/features/patients/namesOf'
import type { ManagementPlanPatient } from './api'

/**
 * Adds remark and disease to patients of a plan's list who look alike, to tell them apart. The server leaves both out
 * of this list.
 */
export function useNamesakeDetails(
  list: Pick<PagedRows<ManagementPlanPatient>, 'rows' | 'reply'>,
  teamId: () => string,
) {
  async function note() {
    const alike = groupBy(list.rows, lineOf)
      .map(({ items }) => items)
      .filter(([first, ...others]) => others.some(({ patientId }) => patientId !== first.patientId))
      .flat()
    if (!alike.length) return
    const ids = alike.flatMap(({ teamPatient }) => teamPatient?.id ?? [])
    const query = { teamId: teamId(), statusList: ALL_STATUSES, isDeath: null }
    const found = await listedNow([...new Set(ids)], query).catch(ignoreNetworkError)
    for (const { patient, patientId } of alike) {
      const membership = found?.find((row) => row.patientId === patientId)
      if (patient && membership)
        Object.assign(patient, { remark: membership.remark, disease: membership.patient?.disease })
    }
  }
  watch(() => list.reply, note)
}
