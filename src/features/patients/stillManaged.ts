import { hasId, idsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { msg } from '@/runtime/toast'
import type { TeamPatient, TeamPatientQuery } from './api'
import { listedNow } from './listedNow'
import { namesOf } from './namesOf'
import { inactiveReason } from './status'

type Keep = (left: TeamPatient[]) => unknown

/** Whether the server still offers all who were chosen. If not, the doctor hears who is gone and why, and `keep` gets the others. */
export async function areStillOffered(
  chosen: TeamPatient[],
  keep: Keep,
  query: TeamPatientQuery,
  why: string,
) {
  if (!chosen.length) return true
  const listed = await listedNow(idsOf(chosen), { ...query, teamId: chosen[0]?.teamId })
  if (!listed) return false
  const gone = chosen.filter(({ id }) => !hasId(listed, id))
  if (!gone.length) return true
  keep(chosen.filter(({ id }) => hasId(listed, id)))
  msg(`${namesOf(gone, chosen)}${why}，已从名单中移除`)
  return false
}

/**
 * Whether all who were chosen are alive and in their team: the phone may have slept over them for a night. What is done to
 * the dead, too, looks only at the team.
 */
export const areStillManaged = (chosen: TeamPatient[], keep: Keep, { dead = false } = {}) =>
  areStillOffered(
    chosen,
    keep,
    { statusList: ['Bind'], isDeath: dead ? null : false },
    `已${dead ? '' : '去世或'}离开团队`,
  )

/** The same for the one patient whom a page is about: in the team that has handed them over, nobody would hear of it. */
export async function isStillManaged(id: string, teamId: string) {
  const reply = await request('/patient/get', { id, teamId })
  if (!reply.success) return false
  const reason = inactiveReason(reply.data ?? {})
  msg(reason && `患者${reason}`)
  return !reason
}
