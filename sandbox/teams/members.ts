import type { Assistant, FullTeam, FullTeamBody, SupervisorUpdate, TeamMember } from '@/features/teams/api'
import { requireRight } from '../rights'
import { pick } from '../rows'
import { teamPatientsIn } from '../seed/patients'
import { DEFAULT_PERMISSIONS } from '../seed/permissions'
import {
  memberOf,
  membersIn,
  membersOf,
  supervisorIdsOf,
  teamsIn,
  type Member,
  type StoredTeam,
} from '../seed/teams'
import { physicianOf } from '../seed/users'
import { requireRow, refuse, type Context } from '../serve'
import { newId, removeRows, type World } from '../world'
import { memberView, teamView } from './teams'

/** The team, if the caller is one of its members. */
export function ownTeam({ world, user }: Context, teamId: string | undefined) {
  const team = requireRow(teamsIn(world), teamId)
  return !team.deleted && memberOf(world, team.id, user.id) ? team : refuse(-403, '您不在该团队中')
}

/** The team, if the caller may change it. */
export function managedTeam(context: Context, teamId: string | undefined) {
  const team = ownTeam(context, teamId)
  requireRight(context, team.id, 'UpdateTeamUser')
  return team
}

/** A membership of a team that the caller may change. */
export function managedMember(context: Context, id: string | undefined) {
  const member = requireRow(membersIn(context.world), id)
  managedTeam(context, member.teamId)
  return member
}

/** Adds a user to the team, unless they are a member. Without a user, adds an assistant from the platform. */
export function addMember(world: World, teamId: string, seat: Partial<Member>) {
  const known = seat.userId && memberOf(world, teamId, seat.userId)
  if (known) return known
  const id = newId(world, 'member')
  const member: Member = { id, teamId, role: ['Doctor'], permissions: [...DEFAULT_PERMISSIONS], ...seat }
  membersIn(world).push(member)
  return member
}

export function removeMember(world: World, member: Member) {
  removeRows(membersIn(world), (row) => row === member)
  for (const row of teamPatientsIn(world).filter(({ teamId }) => teamId === member.teamId))
    row.supervisorUserIds = row.supervisorUserIds.filter((id) => id !== member.userId)
}

const assistantOf = (world: World, teamId: string) =>
  membersOf(world, teamId).find((member) => member.role.includes('AssistantDoctor'))

export function setAssistant(world: World, teamId: string, wanted: Assistant) {
  const { assistantDoctorType, assistantTitleType, userId, permissions } = wanted
  const chosen =
    assistantDoctorType === 'Team'
      ? (memberOf(world, teamId, userId ?? '') ?? refuse(-400, '医助必须是团队成员'))
      : (membersOf(world, teamId).find((member) => !member.userId) ??
        addMember(world, teamId, { role: [], assistantDoctorTypeDesc: '平台医助' }))

  const former = assistantOf(world, teamId)
  if (former?.userId) {
    former.role = former.role.filter((role) => role !== 'AssistantDoctor')
    former.assistantDoctorType = former.assistantTitleType = undefined
  } else if (former && former !== chosen) removeMember(world, former)

  if (!chosen.role.includes('AssistantDoctor')) chosen.role.push('AssistantDoctor')
  if (!chosen.userId) chosen.permissions = permissions ?? []
  Object.assign(chosen, { assistantDoctorType, assistantTitleType })
}

export function setSupervisors(world: World, team: StoredTeam, change: Partial<SupervisorUpdate>) {
  const { isAllMemberSupervisor = null, supervisorUserIds = [], isUpdatePrevious } = change
  const members = membersOf(world, team.id)
  team.isAllMemberSupervisor = isAllMemberSupervisor
  for (const member of members) member.isSupervisor = supervisorUserIds.includes(member.userId ?? '')
  if (!isUpdatePrevious) return
  const ids = supervisorIdsOf(world, team.id)
  for (const row of teamPatientsIn(world).filter(({ teamId }) => teamId === team.id))
    Object.assign(row, { isAllMemberSupervisor, supervisorUserIds: [...ids] })
}

/**
 * Replaces the team's members by those in the list, whose rows get new ids, as on a server that writes the list anew.
 * The lead doctor and the platform's staff always stay.
 */
export function setMembers(world: World, teamId: string, wanted: FullTeamBody['teamUserList']) {
  for (const member of membersOf(world, teamId)) {
    const stays = member.role.includes('Admin') || wanted.some(({ userId }) => userId === member.userId)
    if (member.userId && !stays) removeMember(world, member)
  }
  for (const { userId, permissions, title } of wanted) {
    const id = newId(world, 'member')
    if (userId) Object.assign(addMember(world, teamId, { userId }), { id, permissions, title })
  }
}

/** A team member as listed on the team's pages, with the doctor's name, title and hospital. */
export function memberRow({ world, user }: Context, member: Member): TeamMember {
  const doctor = memberView(world, member).physicianModel ?? {}
  return {
    ...pick(member, 'id', 'userId', 'role', 'permissions', 'title', 'isSupervisor', 'assistantDoctorType'),
    ...pick(doctor, 'name', 'positionName', 'careSiteName', 'departmentName', 'headImg'),
    ...pick(doctor, 'isRecorded', 'esignStatus'),
    isCurrentUser: member.userId === user.id,
    isPlatformUser: !member.userId,
    receptionAmount: member.receptionAmountYuan && member.receptionAmountYuan * 100,
  }
}

export function fullTeam(context: Context, team: StoredTeam): FullTeam {
  const { world, user } = context
  const { id, adminUserId, ...view } = teamView(world, team, user.id)
  const teamUserList = membersOf(world, id).map((member) => memberRow(context, member))
  const assistant = assistantOf(world, id)
  return {
    ...view,
    teamId: id,
    adminUserId,
    adminUser: adminUserId ? { ...physicianOf(world, adminUserId), id: adminUserId } : undefined,
    teamUserList,
    supervisorUserIds: teamUserList.flatMap((member) => (member.isSupervisor && member.userId) || []),
    receptionAmount: teamUserList.find((member) => member.isCurrentUser)?.receptionAmount,
    assistantDoctor: assistant && {
      id: assistant.id,
      assistantDoctorType: assistant.assistantDoctorType,
      assistantDoctorTypeDesc: assistant.assistantDoctorTypeDesc,
      assistantDoctorUserId: assistant.userId,
      assistantTitleType: assistant.assistantTitleType,
      permissions: assistant.userId ? null : assistant.permissions,
    },
  }
}
