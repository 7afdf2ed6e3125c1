import { groupBy } from '@/common/grouping'
import { idsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { msg } from '@/runtime/toast'
import type { TeamPatient, TeamPatientQuery, TeamPatientStatus } from './api'
import { listedNow } from './listedNow'
import { namesOf } from './namesOf'
import { ALL_STATUSES } from './status'

// A patient is active in a team until they die or leave it. A page decides from its loaded record what to offer. Before
// something is sent for a patient, the server is asked again.

/**
 * Whether the patient was moved to another team or has bound to another doctor. Check this alone only for records:
 * those of a patient who has died can still be edited.
 */
export const hasLeft = (patient?: { status?: TeamPatientStatus }) =>
  patient?.status === 'Transfer' || patient?.status === 'UnBind'

/** The fields of a patient, or of a row about a patient, that tell whether the patient is still active in the team. */
interface Standing {
  status?: TeamPatientStatus
  isDeath?: boolean
  patient?: { isDeath?: boolean }
}

/** Why nothing more can be done for the patient in this team, as the doctor reads it. Undefined as long as it can. */
export function inactiveReason({ status, isDeath, patient }: Standing) {
  if (isDeath || patient?.isDeath) return '已去世'
  return hasLeft({ status }) ? '已离开团队' : undefined
}

interface Conditions {
  /** Whether the action is also allowed for patients who have died. */
  dead?: boolean
  /** Further conditions for the patients, and what the toast says about those who don't meet them. */
  query?: TeamPatientQuery
  unlisted?: string
}

/**
 * Checks right before an action whether all chosen patients are still active, since the page may have been open for
 * hours. If not, a toast names those who are gone and why, and `keep` gets the others.
 */
export async function areStillActive(
  chosen: TeamPatient[],
  keep: (left: TeamPatient[]) => unknown,
  { dead = false, query = {}, unlisted = '已离开团队' }: Conditions = {},
) {
  if (!chosen.length) return true
  const everybody = { statusList: ALL_STATUSES, isDeath: null, teamId: chosen[0]?.teamId }
  const rows = await listedNow(idsOf(chosen), { ...everybody, ...query })
  if (!rows) return false
  const reasons = groupBy(chosen, ({ id }) => {
    const row = rows.find((each) => each.id === id)
    return row ? inactiveReason(dead ? { status: row.status } : row) : unlisted
  })
  const gone = reasons.filter(({ key }) => key)
  if (!gone.length) return true
  keep(reasons.find(({ key }) => !key)?.items ?? [])
  msg(`${gone.map(({ key, items }) => `${namesOf(items)}${key}`).join('，')}，已从名单中移除`)
  return false
}

/** Checks right before an action whether a page's patient is still active in the team. If not, a toast says why. */
export async function isStillActive(id: string, teamId: string) {
  const reply = await request('/patient/get', { id, teamId })
  if (!reply.success) return false
  const reason = inactiveReason(reply.data ?? {})
  msg(reason && `患者${reason}`)
  return !reason
}
