import type { Team, TeamQuery, TeamRole, TeamStats, TeamType, TeamUser } from '@/common/team'
import { sorted } from '../rows'
import { packageTerms } from '../seed/followupSettings'
import { teamPatientsIn } from '../seed/patients'
import {
  defaultSeatOf,
  leadOf,
  mayDo,
  memberOf,
  membersIn,
  membersOf,
  teamsIn,
  teamsOf,
  type Member,
  type StoredTeam,
} from '../seed/teams'
import { physicianOf, userOf, usersIn } from '../seed/users'
import { requireRow, matches, paged, serve, type Context } from '../serve'
import type { World } from '../world'
import { hasSigned, serviceOf } from './mdtService'

const TYPE_NAMES = {
  PatientManager: '管理小组',
  Personal: '个人诊室',
  Consultation: '多学科门诊',
  CaseStudy: '病例讨论',
  DataManage: '数据管理',
} satisfies Record<TeamType, string>

/** The names of the roles in a team, the highest first. */
const ROLE_NAMES: [TeamRole, string][] = [
  ['Admin', '领衔医生'],
  ['AssistantDoctor', '医助'],
  ['Doctor', '医生'],
]

/** The purposes (`scene`) for which a list of teams has only those where the user holds the permission of that name. */
const SCENE_PERMISSIONS = ['InvitePatient', 'PatientOverviewSettings']

/** A doctor's membership in a team, as the server sends it. */
export function memberView(world: World, member: Member): TeamUser {
  const user = member.userId ? userOf(world, member.userId) : undefined
  return {
    ...member,
    roleDesc: ROLE_NAMES.find(([role]) => member.role.includes(role))?.[1],
    extData: member.assistantTitleType && { assistantTitleType: member.assistantTitleType },
    physicianModel: user && {
      ...user.physician,
      esignStatus: hasSigned(user),
      receptionAmountYuan: member.receptionAmountYuan,
    },
    user: user && { headPic: user.physician?.headImg },
  }
}

const countPatients = (world: World, teamIds: string[], status: string) =>
  teamPatientsIn(world).filter((row) => row.status === status && teamIds.includes(row.teamId)).length

/** A team as the server sends it to this user. */
export function teamView(world: World, team: StoredTeam, userId: string): Team {
  const members = membersOf(world, team.id)
  const mine = memberOf(world, team.id, userId)
  const adminUserId = leadOf(world, team.id)?.userId
  const lead = physicianOf(world, adminUserId)
  const assistant = members.find((member) => member.role.includes('AssistantDoctor'))
  const teamPatientCount = countPatients(world, [team.id], 'Bind')
  const fees = members.reduce((sum, member) => sum + (member.receptionAmountYuan ?? 0), 0)
  return {
    ...team,
    teamTypeDesc: TYPE_NAMES[team.teamType],
    isDefault: !!mine && mine === defaultSeatOf(world, userId),
    adminUserId,
    adminUserName: lead?.name,
    adminUser: adminUserId ? { id: adminUserId, name: lead?.name, headPic: lead?.headImg } : undefined,
    physician: lead && { ...lead, role: mine?.role[0] },
    assistantDoctorType: assistant?.assistantDoctorType,
    assistantDoctorTypeDesc: assistant?.assistantDoctorTypeDesc,
    assistantDoctorUserId: assistant?.userId,
    assistantDoctorUserName: physicianOf(world, assistant?.userId)?.name,
    teamUserCount: members.filter((member) => member.userId).length,
    teamPatientCount,
    canDelete: teamPatientCount === 0,
    ...(fees > 0 && { totalPhysicianAmountYuan: fees, totalPhysicianAmount: fees * 100 }),
    ...(team.teamType === 'Consultation' && { serviceProduct: serviceOf(world, team) }),
    ...(team.chargeType === 'Charge' && packageTerms(world, adminUserId)),
    teamUser: mine && memberView(world, mine),
    teamRole: mine?.role,
    teamPermissionEnumList: mine?.permissions,
  }
}

function listTeams({ world, user }: Context, query: TeamQuery, permissions: string[]) {
  const { teamFromType = 'all', chargeType, bindPhysicianUserId, scene, sceneList } = query
  const types =
    query.teamTypes ?? (query.teamType ? [query.teamType] : ['PatientManager', 'Personal', 'Consultation'])
  const needed = [
    ...permissions,
    ...SCENE_PERMISSIONS.filter((code) => code === scene || sceneList?.includes(code)),
  ]
  return teamsOf(world, user.id).filter((team) => {
    const mine = memberOf(world, team.id, user.id)
    return (
      types.includes(team.teamType) &&
      team.id !== query.excludeTeamId &&
      (!chargeType || team.chargeType === chargeType) &&
      (teamFromType === 'all' || (teamFromType === 'create') === mine?.role.includes('Admin')) &&
      (!bindPhysicianUserId || memberOf(world, team.id, bindPhysicianUserId)) &&
      needed.every((code) => mayDo(mine, code))
    )
  })
}

/** The user's teams that treat patients: the one named, or all of them. */
export const careTeamIds = ({ world, user }: Context, teamId?: string) =>
  teamsOf(world, user.id)
    .filter((team) => (teamId ? team.id === teamId : team.teamType !== 'DataManage'))
    .map((team) => team.id)

/** Functions that count the figures of `/team/stats`. Other modules replace those that only return 0. */
export const teamCounters: Record<keyof TeamStats, (teamIds: string[], context: Context) => number> = {
  patientCount: (teamIds, { world }) => countPatients(world, teamIds, 'Bind'),
  patientApplyCount: (teamIds, { world }) => countPatients(world, teamIds, 'Init'),
  transferApply: () => 0,
  warningCount: () => 0,
  scaleCount: () => 0,
}

export const teams = serve({
  '/team/get': ({ id }, { world, user }) => {
    const team = requireRow(teamsIn(world), id)
    return { data: team.deleted ? undefined : teamView(world, team, user.id) }
  },

  '/team/list': (body, context) => {
    const rows = listTeams(context, body.query ?? {}, body.teamPermissionList ?? []).map((team) =>
      teamView(context.world, team, context.user.id),
    )
    const keys = { teamName: (team: Team) => team.teamName, isDefault: (team: Team) => team.isDefault }
    return paged(body, sorted(rows, body.sort ?? { isDefault: 'DESC' }, keys))
  },

  '/team/stats': ({ teamId }, context) => {
    const teamIds = careTeamIds(context, teamId)
    return Object.fromEntries(
      Object.entries(teamCounters).map(([name, count]) => [name, count(teamIds, context)]),
    )
  },

  '/team/user/list': (body, { world }) => {
    const rows = membersOf(world, body.query?.teamId).map((member) => memberView(world, member))
    return paged(body, sorted(rows, body.sort, { name: (row) => row.physicianModel?.name }))
  },

  '/team/user/get': ({ id }, { world }) => ({ data: memberView(world, requireRow(membersIn(world), id)) }),

  '/team/user/current-get': ({ teamId }, { world, user }) => {
    const mine = memberOf(world, teamId, user.id)
    return { data: mine && memberView(world, mine) }
  },

  '/physician/list': (body, { world, user }) => {
    const { keyword, role, auditStatus, notContainSelf } = body.query ?? {}
    const doctors = usersIn(world).flatMap(({ id, physician }) =>
      physician?.id && !(notContainSelf && id === user.id)
        ? { ...physician, id: physician.id, userId: id, user: { headPic: physician.headImg } }
        : [],
    )
    return paged(
      body,
      doctors
        .filter((doctor) => (!role || doctor.role === role) && (!auditStatus || doctor.isAudited))
        .filter((doctor) => matches(keyword, doctor.name))
        .map((doctor) => ({ ...doctor, serviceStatus: !!doctor.isRecorded })),
    )
  },
})
