import type { Team } from '@/common/team'
import { useStore } from './central'
import { usePatientListStore } from './patientList'

/** The team that the filters chose; empty for "all teams". A page works in its own: see `useTeam`. */
export const getTeamId = () => useStore().teamId ?? ''

function setTeam(id?: string) {
  const store = useStore()
  if (id === store.teamId) return
  store.SETTEAMID(id)
  // Groups and tags belong to one team.
  usePatientListStore().$patch({ groupIds: [], tagIds: [] })
}

/** The team that stands in for a choice. */
let standIn: string | undefined

/** To be called only for a choice of the doctor's, of which "all teams" is one. ESLint names the files that may. */
export function chooseTeam(id?: string | null) {
  standIn = undefined
  setTeam(id ?? '')
}

/**
 * Until the doctor has chosen, and once the chosen team is no longer one of theirs, the default one stands in, also
 * when another becomes the default.
 */
export function settleTeam(teams: Team[]) {
  const { teamId } = useStore()
  const defaultId = teams.find(({ isDefault }) => isDefault)?.id
  const isKept = !defaultId || teamId !== standIn
  if (teamId === '' || (isKept && teams.some(({ id }) => id === teamId))) return
  standIn = defaultId
  setTeam(defaultId)
}
