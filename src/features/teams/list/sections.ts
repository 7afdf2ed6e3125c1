import { checkTeamUserPermissonByCode } from '@/common/permissions'
import type { Team } from '@/common/team'
import type { UserInfo } from '@/common/user'
import { linkTo } from '@/urls/links'

type Origin = 'create' | 'join'

/**
 * A tab of the team list. Doctors have one for the teams they created and one for those they joined; other users have a
 * single list of all teams.
 */
export type TeamTab = Origin | 'all'

export const TEAM_TABS: { name: string; value: TeamTab }[] = [
  { name: '我创建的', value: 'create' },
  { name: '我加入的', value: 'join' },
]

const KIND_TITLES: Record<string, string> = {
  Personal: '个人诊室',
  PatientManager: '管理小组',
  Consultation: '多学科门诊',
}

export function isDoctor(user?: Partial<UserInfo>) {
  const roles = [user?.role, user?.physician?.role].filter(Boolean)
  return !roles.length || roles.includes('Doctor')
}

/** Sorts teams into sections, one for each kind: first the three usual kinds, then any other. */
export function sectionsOf(teams: Team[]) {
  const kindOf = (team: Team): string => team.teamType ?? ''
  return [...new Set([...Object.keys(KIND_TITLES), ...teams.map(kindOf)])].flatMap((kind) => {
    const list = teams.filter((team) => kindOf(team) === kind)
    return list[0] ? { kind, title: list[0].teamTypeDesc || KIND_TITLES[kind], list } : []
  })
}

/**
 * Whether the user may edit a team of the list. The team's row holds the user's rights in it; the stored role is for
 * another team.
 */
export const mayEdit = ({ physician, teamPermissionEnumList: permissions }: Team) =>
  checkTeamUserPermissonByCode('UpdateTeamUser', {
    role: [physician?.role === 'Admin' ? 'Admin' : 'Doctor'],
    permissions,
  })

/** Whether the user has created the team or joined it. */
export function originOf({ physician }: Team, tab: TeamTab): Origin {
  if (tab !== 'all') return tab
  return physician?.role === 'Admin' ? 'create' : 'join'
}

/** The address on which a team is edited. A user who only joined the team never sees the first step. */
export function teamEditorAddress({ id: teamId, teamType }: Team, teamFromType: Origin) {
  const query = { teamId, source: 'teamEdit', teamFromType, step: teamFromType === 'join' ? 2 : 1 }
  if (teamType === 'Personal') return linkTo('pages/user/onlineReceive', { current: 0, teamId })
  if (teamType === 'PatientManager') return linkTo('pages/team/create-team', query)
  if (teamType === 'Consultation') return linkTo('pages/team/create-team-mdt', query)
}
