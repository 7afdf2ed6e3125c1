import { rowsOf } from '@/common/lists'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { nameOf } from '@/features/patients/namesOf'
import type { ManagementPlanPatient, PlanPatientNode } from '../api'
import { requestNodes } from './nodes'

/**
 * Whether an issued plan may have dates that are still to come. One that has ended may, too: an admission often follows
 * the last return.
 */
export const hasDaysToCome = ({ beginTime, patient }: ManagementPlanPatient) =>
  !!beginTime && !patient?.isDeath

/**
 * Reads the issued plans of several patients, and names those for whom `daysOf` finds dates:
 * "石决明（67岁，2026-12-30、2027-01-13）、陈广白（57岁，2027-01-02）". All are named, the soonest dates first, since nobody could
 * find the dates again afterwards. Plans that can't be read are left out.
 */
export async function namedDays(
  runs: readonly Pick<ManagementPlanPatient, 'id' | 'patient'>[],
  daysOf: (nodes: PlanPatientNode[]) => string[],
) {
  const options = { showLoading: true, showError: false }
  const rows = await Promise.all(
    runs.map(async ({ id, patient }) => {
      const reply = await requestNodes(id, options).catch(ignoreNetworkError)
      const days = daysOf((reply && rowsOf(reply)) ?? [])
      return { patient, days: [...new Set(days)].sort().join('、') }
    }),
  )
  return rows
    .filter(({ days }) => days)
    .sort((one, other) => one.days.localeCompare(other.days))
    .map(({ patient, days }) => nameOf(patient, days))
    .join('、')
}
