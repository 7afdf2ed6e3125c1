import type { Team } from '@/common/team'
import { isNurse, type UserInfo } from '@/common/user'

/** A row of a team picker: one team, or "全部团队", which stands for all of them. */
export type TeamOrAll = Omit<Team, 'id'> & { id: string | null }

export const ALL_TEAMS: TeamOrAll = { id: null, teamName: '全部团队' }

/** The mark behind the name of the user's default team; empty for any other team. */
export const defaultMark = (team?: Pick<Team, 'isDefault'>) => (team?.isDefault ? '(默认)' : '')

/** A team's name as pickers show it. The record keeps the bare name, which is what the server is sent. */
export const teamLabel = (team?: Pick<Team, 'teamName' | 'isDefault'>) =>
  `${team?.teamName ?? ''}${defaultMark(team)}`

/** The row that a team filter starts on; undefined if the doctor has to choose one. */
export function startingTeam(
  teams: Team[],
  currentId: string | null | undefined,
  { isAllTeam, isDefault }: { isAllTeam: boolean; isDefault: boolean },
): TeamOrAll | undefined {
  return (
    teams.find((team) => team.id === currentId) ??
    (isDefault ? teams.find((team) => team.isDefault) : undefined) ??
    (isAllTeam ? ALL_TEAMS : undefined)
  )
}

/**
 * The text that a user without a team is shown. Nurses are told to ask for an invitation to a team, not to create one.
 */
export const noTeamText = (user?: Partial<UserInfo>) =>
  isNurse(user) ? '您暂未加入任何团队\n可联系领衔医生邀您加入' : '您没有团队，请先创建团队'
