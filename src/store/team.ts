import { noteRole } from '@/common/permissions'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import type { TeamQuery } from '@/common/team'
import { getTeamId } from './chosenTeam'

/**
 * Loads a team and keeps the user's role in it before the caller goes on. Resolves with the reply, in
 * which success without `data` means a deleted team; undefined without an id.
 */
export async function getTeam({ id }: { id?: string }, options?: { showError?: boolean }) {
  if (!id) return undefined
  const reply = await request('/team/get', { id }, options)
  if (reply.success) noteRole(id, reply.data?.teamUser)
  return reply
}

const roleCalls = new Map<string, Promise<boolean>>()

async function askRole(teamId: string) {
  const reply = await request('/team/user/current-get', { teamId }, { showError: false }).catch(
    ignoreNetworkError,
  )
  if (!reply?.success) return false
  noteRole(teamId, reply.data)
  return true
}

/**
 * Loads the user's role in a team. Several callers at once share one request. Resolves with whether the role has come.
 */
export function loadRole(teamId: string) {
  const call = roleCalls.get(teamId) ?? askRole(teamId).finally(() => roleCalls.delete(teamId))
  roleCalls.set(teamId, call)
  return call
}

/**
 * The id of the care group whose articles, forms and templates a clinic uses, since a clinic has none: the chosen team,
 * else the default one.
 */
export async function loadCareGroup() {
  const query = { teamFromType: 'all', teamTypes: ['PatientManager'], sort: 'isDefault' } satisfies TeamQuery
  const reply = await request('/team/list', { page: 1, size: 200, query })
  if (!reply.success) return undefined
  return (reply.list.find(({ id }) => id === getTeamId()) ?? reply.list[0])?.id
}

/** The id of the doctor's default team; empty without a team, undefined if the teams can't be read. */
export async function loadDefaultTeam() {
  const query: TeamQuery = {
    teamFromType: 'all',
    teamTypes: ['PatientManager', 'Personal'],
    sort: 'isDefault',
  }
  const reply = await request('/team/list', { page: 1, size: 1, query })
  return reply.success ? (reply.list[0]?.id ?? '') : undefined
}
