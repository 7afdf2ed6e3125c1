import { ignoreNetworkError, request } from '@/common/httpClient'
import { keepTeamRole } from '@/common/permissions'
import { storage } from '@/common/storage'
import type { Team, TeamQuery } from '@/common/team'
import { useStore } from './central'
import { latestOfUser } from './latestOfUser'

const roleTurn = latestOfUser()
const teamTurn = latestOfUser()

/** Makes a team the current one, together with the user's role in it. None means "all teams". */
export function setCurrentTeam(team?: Pick<Team, 'id' | 'teamUser' | 'teamRole' | 'teamPermissionEnumList'>) {
  roleTurn()
  teamTurn()
  useStore().SETTEAMID(team?.id ?? '')
  keepTeamRole(team?.teamUser ?? { role: team?.teamRole, permissions: team?.teamPermissionEnumList })
}

/**
 * Loads a team and keeps the user's role in it before the caller goes on. Resolves with the reply, in
 * which success without `data` means a deleted team; undefined without an id.
 */
export async function getTeam({ id }: { id?: string }, options?: { showError?: boolean }) {
  if (!id) return undefined
  const isLatest = roleTurn()
  const reply = await request('/team/get', { id }, options)
  if (reply.success && isLatest()) keepTeamRole(reply.data?.teamUser)
  return reply
}

/** Forgets the user's role, also one that is still being loaded. */
export function clearTeamRole() {
  roleTurn()
  keepTeamRole(undefined)
}

/** Makes the team current if it is one of the user's; otherwise drops a current team that is not. */
export async function setGlobalTeamId(id?: string) {
  const isLatest = teamTurn()
  const reply = await request('/team/list', {
    page: 1,
    size: 50,
    query: { teamFromType: 'all', teamTypes: ['PatientManager', 'Consultation', 'Personal'] },
  })
  if (!reply.success || !isLatest()) return
  const isListed = (teamId?: string) => reply.list?.some((team) => team.id === teamId)
  if (id && isListed(id)) useStore().SETTEAMID(id)
  else if (!isListed(storage.get('teamId'))) useStore().CLEARTEAMID()
}

/**
 * Keeps the stored team if the query lists it, else stores the first one listed, or none; then loads the
 * user's role in it. Fails in silence. Resolves with the teams, if they came.
 */
export async function settleStoredTeam(query: TeamQuery) {
  const quiet = { showError: false }
  const isLatest = teamTurn()
  const reply = await request('/team/list', { page: 1, size: 50, query }, quiet).catch(ignoreNetworkError)
  if (!isLatest()) return undefined

  const teams = reply?.success ? (reply.list ?? []) : undefined
  if (teams) {
    const settled = teams.find(({ id }) => id === storage.get('teamId')) ?? teams[0]
    storage.set('teamId', settled?.id)
    if (!settled) clearTeamRole()
  }
  void getTeam({ id: storage.get('teamId') }, quiet).catch(ignoreNetworkError)
  return teams
}
