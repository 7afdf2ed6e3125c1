import { idsOf, rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { msg } from '@/runtime/toast'
import type { TeamPatient } from './api'
import { namesOf } from './namesOf'
import { isGone } from './status'

/**
 * Whether all who were chosen are alive and in their team: the phone may have slept over them for a night. If not, the
 * doctor hears who has gone, and `keep` gets the others. What is done to the dead, too, looks only at the team.
 */
export async function areStillManaged(
  chosen: TeamPatient[],
  keep: (left: TeamPatient[]) => unknown,
  { dead = false } = {},
) {
  if (!chosen.length) return true
  const query = {
    teamId: chosen[0]?.teamId,
    teamPatientIds: idsOf(chosen),
    statusList: ['Bind'],
    isDeath: dead ? null : false,
  }
  const listed = rowsOf(await request('/team/patient/list', { page: 1, size: chosen.length, query }))
  if (!listed) return false
  const ids = new Set(idsOf(listed))
  const gone = chosen.filter(({ id }) => !ids.has(id))
  if (!gone.length) return true
  keep(chosen.filter(({ id }) => ids.has(id)))
  msg(`${namesOf(gone)}已${dead ? '' : '去世或'}离开团队，已从名单中移除`)
  return false
}

/** The same for the one patient whom a page is about: in the team that has handed them over, nobody would hear of it. */
export async function isStillManaged(id: string, teamId: string) {
  const reply = await request('/patient/get', { id, teamId })
  if (!reply.success) return false
  if (!reply.data || !isGone(reply.data)) return true
  msg('患者已去世或离开团队')
  return false
}
