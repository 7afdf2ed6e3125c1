import { groupBy } from '@/common/grouping'
import { idsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { msg } from '@/runtime/toast'
import type { TeamPatient, TeamPatientQuery } from './api'
import { listedNow } from './listedNow'
import { ALL_STATUSES } from './listQuery'
import { namesOf } from './namesOf'
import { inactiveReason } from './status'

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
export async function areStillManaged(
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
export async function isStillManaged(id: string, teamId: string) {
  const reply = await request('/patient/get', { id, teamId })
  if (!reply.success) return false
  const reason = inactiveReason(reply.data ?? {})
  msg(reason && `患者${reason}`)
  return !reason
}
