import type { Permission } from '@/common/permissions'
import { inquiriesIn } from './seed/inquiries'
import { teamPatientOf } from './seed/patients'
import { mayDo, memberOf, teamsIn } from './seed/teams'
import { refuse, type Context } from './serve'
import type { World } from './world'

export const NO_RIGHT = '您还没有操作权限，请联系领衔医生'
/** The error message for a call that names no team. The app sends the team chosen in the filters, which may be none. */
export const NO_TEAM = '请先选择团队'

/** Refuses a caller who is not in the team. */
export function requireMember(
  { world, user }: Context,
  teamId: string | undefined,
  message = '您不是该团队的成员',
) {
  if (!memberOf(world, teamId, user.id)) refuse(-403, message)
}

/** Refuses a caller who neither leads the team nor holds the permission in it, and anybody once it is deleted. */
export function requireRight(
  { world, user }: Context,
  teamId: string | undefined,
  permission: Permission,
  message = NO_RIGHT,
) {
  if (!mayDo(memberOf(world, teamId, user.id), permission)) refuse(-403, message)
  if (teamsIn(world).some(({ id, deleted }) => id === teamId && deleted)) refuse(-400, '该团队已删除')
}

/** The patient's membership in the team that a call writes to. Refuses a team that the patient is not in. */
export const requirePatient = (world: World, teamId: string | undefined, patientId: string | undefined) =>
  teamPatientOf(world, teamId, patientId) ?? refuse(-400, '患者不在该团队中')

/**
 * Refuses a caller who is not in the team, and a write into the records of a patient whom the team doesn't look after. A
 * clinic looks after those who have consulted it.
 */
export function requireCare(context: Context, teamId: string | undefined, patientId: string | undefined) {
  requireMember(context, teamId)
  const { world } = context
  const hasConsulted = inquiriesIn(world).some((row) => row.teamId === teamId && row.patientId === patientId)
  if (!hasConsulted) requirePatient(world, teamId, patientId)
}
