import { reactive, ref, shallowRef } from 'vue'
import { latestOnly } from '@/common/latest'
import { ignoreNetworkError, request } from '@/common/server/httpClient'
import { chooseTeam, getTeamId, settleTeam } from '@/store/chosenTeam'
import { getTeam as loadTeam } from '@/store/team'
import { ALL_TEAMS, startingTeam, type TeamOrAll } from './teamChoice'

interface Options {
  /** Whether the list of teams begins with "全部团队". True unless given. */
  isAllTeam?: boolean
  /** Whether the filter starts on the user's default team if no team is chosen yet. */
  isDefault?: boolean
  /** Whether the filter shows, and sets, the team that is chosen for the whole app. */
  isCache?: boolean
  /** The codes of rights. The filter offers only the teams in which the user holds them. */
  teamPermissionList?: string[] | null
}

const QUIET = { showError: false }

/**
 * The state behind `PatientFilterTeam`. It keeps the user's role in step with the chosen team:
 *
 *     const { teamList, loader, team, getTeamList, selectTeam } = useTeamFilter({ isCache: true })
 *     onPageShow(getTeamList)
 *     <PatientFilterTeam v-model="open" :team-list :loader :team-id="team?.id" @select-item="selectTeam" />
 */
export function useTeamFilter(options: Options = {}) {
  const { isAllTeam = true, isDefault = false, isCache = false, teamPermissionList = null } = options
  /** The teams to choose from; undefined until they have loaded. An empty list would say that the user has no team. */
  const teamList = shallowRef<TeamOrAll[]>()
  const loading = ref(false)
  /** The chosen team; undefined until the teams have loaded, and as long as the doctor has to choose one. */
  const team = shallowRef<TeamOrAll>()
  const beginList = latestOnly()

  /** Loads a team, and with it the user's role. */
  async function getTeam(id?: string | null) {
    if (!id) return
    const reply = await loadTeam({ id }, QUIET).catch(ignoreNetworkError)
    if (reply?.success && reply.data && team.value?.id === id) team.value = reply.data
  }

  /** Chooses a team. `team` changes at once; the promise resolves when the user's role in that team is known. */
  function selectTeam(choice: TeamOrAll) {
    beginList()
    team.value = choice
    if (isCache) chooseTeam(choice.id)
    return getTeam(choice.id)
  }

  /**
   * Loads the teams and settles which one is chosen: `teamId`, if it is given. Resolves with false if the request
   * failed or a later one overtook it.
   */
  async function getTeamList(teamId?: string): Promise<boolean> {
    const isLatest = beginList()
    loading.value = true
    const reply = await request(
      '/team/list',
      {
        page: 1,
        // Loads all teams at once, since a team that is missing here could not stay the chosen one.
        size: 999,
        teamPermissionList,
        query: { teamFromType: 'all', teamTypes: ['PatientManager'], showAll: true },
      },
      QUIET,
    ).catch(ignoreNetworkError)
    loading.value = false
    if (!reply?.success || !isLatest()) return false

    const teams = reply.list ?? []
    teamList.value = isAllTeam ? [ALL_TEAMS, ...teams] : teams
    if (isCache) settleTeam(teams)
    const currentId = isCache ? getTeamId() : (teamId ?? team.value?.id)
    team.value = startingTeam(teams, currentId, { isAllTeam, isDefault })
    void getTeam(team.value?.id)
    return true
  }

  return {
    teamList,
    loader: reactive({ loading, reload: () => getTeamList() }),
    team,
    getTeamList,
    selectTeam,
  }
}
