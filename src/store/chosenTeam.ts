import type { Team } from '@/common/team'
import { useStore } from './central'
import { usePatientListStore } from './patientList'

/** The id of the team that the filters chose; empty for "all teams". A page works in its own team: see `useTeam`. */
export const getTeamId = () => useStore().teamId ?? ''

function setTeam(id?: string) {
  const store = useStore()
  if (id === store.teamId) return
  store.SETTEAMID(id)
  // Empties the patients tab's filter by groups and tags, since these belong to one team.
  usePatientListStore().$patch({ groupIds: [], tagIds: [] })
}

/** The id of the default team, if the app has taken it because the doctor had chosen none. */
let standIn: string | undefined

/**
 * Sets the team in the filters. Call this only when it was the doctor who chose a team, or "all teams". ESLint lists
 * the files that may.
 */
export function chooseTeam(id?: string | null) {
  standIn = undefined
  setTeam(id ?? '')
}

/**
 * Puts the default team into the filters until the doctor has chosen one, and when the doctor is no longer in the
 * chosen one. If another team then becomes the default, that one is taken instead.
 */
export function settleTeam(teams: Team[]) {
  const { teamId } = useStore()
  const defaultId = teams.find(({ isDefault }) => isDefault)?.id
  const isKept = !defaultId || teamId !== standIn
  if (teamId === '' || (isKept && teams.some(({ id }) => id === teamId))) return
  standIn = defaultId
  setTeam(defaultId)
}
