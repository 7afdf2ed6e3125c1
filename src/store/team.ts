import { ignoreNetworkError, request } from '@/common/httpClient'
import { noteRole } from '@/common/permissions'
import { storage } from '@/common/storage'
import type { Team, TeamQuery } from '@/common/team'
import { useStore } from './central'
import { latestOfUser, sameSignIn } from './latestOfUser'

const teamTurn = latestOfUser()

/** Makes a team the current one. None means "all teams". */
export function setCurrentTeam(team?: Pick<Team, 'id'>) {
  teamTurn()
  useStore().SETTEAMID(team?.id ?? '')
}

/**
 * Loads a team and keeps the user's role in it before the caller goes on. Resolves with the reply, in
 * which success without `data` means a deleted team; undefined without an id.
 */
export async function getTeam({ id }: { id?: string }, options?: { showError?: boolean }) {
  if (!id) return undefined
  const isSameUser = sameSignIn()
  const reply = await request('/team/get', { id }, options)
  if (reply.success && isSameUser()) noteRole(id, reply.data?.teamUser)
  return reply
}

const roleCalls = new Map<string, Promise<boolean>>()

async function askRole(teamId: string) {
  const isSameUser = sameSignIn()
  const reply = await request('/team/user/current-get', { teamId }, { showError: false }).catch(
    ignoreNetworkError,
  )
  if (!reply?.success || !isSameUser()) return false
  noteRole(teamId, reply.data)
  return true
}

/** Asks for the user's role in a team, once however many want it. Resolves with whether it came. */
export function loadRole(teamId: string) {
  const call = roleCalls.get(teamId) ?? askRole(teamId).finally(() => roleCalls.delete(teamId))
  roleCalls.set(teamId, call)
  return call
}

/** The id of the doctor's default team; empty without a team, undefined if it could not be asked. */
export async function loadDefaultTeam() {
  const query: TeamQuery = {
    teamFromType: 'all',
    teamTypes: ['PatientManager', 'Personal'],
    sort: 'isDefault',
  }
  const reply = await request('/team/list', { page: 1, size: 1, query })
  return reply.success ? (reply.list[0]?.id ?? '') : undefined
}

/** Makes the team the chosen one if the user is in it. */
export async function setGlobalTeamId(id?: string) {
  const isLatest = teamTurn()
  const reply = await getTeam({ id })
  if (isLatest() && reply?.success && reply.data?.teamUser) setCurrentTeam(reply.data)
}

/**
 * Keeps the stored team if the query lists it, else stores the first one listed, or none; then loads the
 * user's role in it. Fails in silence. Resolves with the teams, if they came.
 */
export async function settleStoredTeam(query: TeamQuery) {
  const quiet = { showError: false }
  const isLatest = teamTurn()
  // All of them: a team that is missing here could not stay the chosen one.
  const reply = await request('/team/list', { page: 1, size: 999, query }, quiet).catch(ignoreNetworkError)
  if (!isLatest()) return undefined

  const teams = reply?.success ? (reply.list ?? []) : undefined
  if (teams) {
    const settled = teams.find(({ id }) => id === storage.get('teamId')) ?? teams[0]
    storage.set('teamId', settled?.id)
  }
  void getTeam({ id: storage.get('teamId') }, quiet).catch(ignoreNetworkError)
  return teams
}
