import { groupBy } from '@/common/grouping'
import { idsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { msg } from '@/runtime/toast'
import type { TeamPatient, TeamPatientQuery, TeamPatientStatus } from './api'
import { listedNow } from './listedNow'
import { namesOf } from './namesOf'
import { ALL_STATUSES } from './status'

// A patient is active in a team until they die or leave it. What a page offers is judged by the record that it has. What is
// done for a patient asks the server once more, just before it goes out.

/** The patient was moved to another team, or has bound to another doctor. By itself it matters for records: the dead keep theirs. */
export const hasLeft = (patient?: { status?: TeamPatientStatus }) =>
  patient?.status === 'Transfer' || patient?.status === 'UnBind'

/** A patient's standing in a team, or a row that is about the patient. */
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
  /** What is to be done concerns the dead, too. */
  dead?: boolean
  /** What else the server looks for, and what is true of those whom it leaves out. */
  query?: TeamPatientQuery
  unlisted?: string
}

/**
 * Whether something can still be done for all who were chosen: the phone may have slept over them for a night. If not, the
 * doctor hears who is gone and why, and `keep` gets the others.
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
  msg(`${gone.map(({ key, items }) => `${namesOf(items, chosen)}${key}`).join('，')}，已从名单中移除`)
  return false
}

/** The same for the one patient whom a page is about: in the team that has handed them over, nobody would hear of it. */
export async function isStillActive(id: string, teamId: string) {
  const reply = await request('/patient/get', { id, teamId })
  if (!reply.success) return false
  const reason = inactiveReason(reply.data ?? {})
  msg(reason && `患者${reason}`)
  return !reason
}
