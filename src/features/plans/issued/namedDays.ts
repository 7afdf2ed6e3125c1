import { isUnfinished } from '@/common/issuedPlans'
import { rowsOf } from '@/common/lists'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { nameOf } from '@/features/patients/namesOf'
import type { ManagementPlanPatient, PlanPatientNode } from '../api'
import { requestNodes } from './nodes'

const SHOWN = 3

/** Whether the patient of an issued plan may still get something from it on a known day. */
export const hasDaysToCome = (run: ManagementPlanPatient) =>
  isUnfinished(run) && !!run.beginTime && !run.patient?.isDeath

/**
 * Reads the issued plans of several patients, and names those for whom `daysOf` finds dates:
 * "石决明（67岁，2026-12-30、2027-01-13）、陈广白（57岁，2027-01-02）". The soonest dates come first, and after three patients only
 * the number of all follows. Plans that can't be read are left out.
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
  const named = rows.filter(({ days }) => days).sort((one, other) => one.days.localeCompare(other.days))
  const shown = named.slice(0, SHOWN).map(({ patient, days }) => nameOf(patient, days))
  return shown.join('、') + (named.length > SHOWN ? `等${named.length}人` : '')
}
