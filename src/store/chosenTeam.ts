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

/** Only for a choice of the doctor's, of which "all teams" is one. ESLint names those who may. */
export const chooseTeam = (id?: string | null) => setTeam(id ?? '')

/** Until the doctor has chosen, and once the chosen team is no longer one of theirs, the default one stands in. */
export function settleTeam(teams: Team[]) {
  const { teamId } = useStore()
  if (teamId === '' || teams.some(({ id }) => id === teamId)) return
  setTeam(teams.find(({ isDefault }) => isDefault)?.id)
}
