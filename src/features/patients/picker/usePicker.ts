import { computed, reactive, ref } from 'vue'
import { useScreen } from '@/composables/useScreen'
import type { TeamOrAll } from '@/features/teams/teamChoice'
import { useNoTeamText } from '@/features/teams/useNoTeamText'
import { useTeamFilter } from '@/features/teams/useTeamFilter'
import type { ListFilter } from '@/store/patientList'
import type { TeamPatient, TeamPatientQuery } from '../api'
import { useScreening } from '../screening/useScreening'
import { filterFor, modeQuery, type PickerMode } from './modes'
import { usePatientFinder } from './usePatientFinder'
import { useTicked } from './useTicked'

export interface PickerInput {
  mode: PickerMode
  /**
   * The id of the team to start with, unless the ticked patients are in another one. Empty if the doctor has to choose.
   */
  teamId: string
  /** The permission that the user must hold in a team. Other teams are not offered. */
  permission?: string
  /** The filter that is on when the picker opens. */
  filter?: ListFilter
  /** The patients who are ticked at the start. */
  ticked?: TeamPatient[]
  /** The ids of the patients who are not offered. */
  excludedIds?: string[]
  /** How many patients "全选" ticks at most. */
  limit?: number
  /** Further fields of every query for patients. */
  query?: TeamPatientQuery
}

export type Picker = ReturnType<typeof usePicker>

/** The team, the filters, the rows and the ticks of a patient picker. Draw them with `PatientPicker`. */
export function usePicker(input: PickerInput) {
  const { mode, permission } = input
  const startId = input.ticked?.[0]?.teamId ?? input.teamId
  const teams = useTeamFilter({ isAllTeam: false, teamPermissionList: permission ? [permission] : [] })
  /**
   * The id of the team whose patients are listed. Empty until the doctor has chosen a team, or the team list has
   * confirmed the permission.
   */
  const teamId = computed(() => teams.team.value?.id || (permission ? '' : startId))
  const choosingTeam = ref(false)

  async function loadTeams() {
    await teams.getTeamList(teamId.value || startId)
    if (!teamId.value) choosingTeam.value = true
  }

  const screening = useScreening({ without: mode.anyStatus ? ['survival'] : ['survival', 'status'] })
  const { filter } = input
  const finder = usePatientFinder({
    teamId: () => teamId.value,
    screening,
    filter: filter && filterFor(mode, filter),
    query: (keyWords) => {
      const those = modeQuery(mode, keyWords, screening.filter)
      return those && { ...those, excludePatientIds: input.excludedIds, ...input.query }
    },
    size: 50,
  })
  if (filter && filter.teamId !== startId) finder.forgetGroups()
  const ticked = useTicked<TeamPatient>(finder.list, input.ticked, input.limit)
  const screen = useScreen()
  void loadTeams()

  return reactive({
    mode,
    finder,
    ticked,
    team: teams.team,
    teamId,
    teamList: teams.teamList,
    teamLoader: reactive({ loading: computed(() => teams.loader.loading), reload: loadTeams }),
    noTeamText: permission ? useNoTeamText(() => teams.teamList.value?.length === 0) : undefined,
    choosingTeam,
    async selectTeam(choice: TeamOrAll) {
      if (choice.id !== (teamId.value || startId)) {
        const question = {
          content: `换到${choice.teamName}，将清空已选择的${ticked.rows.length}人`,
          confirmText: '换团队',
        }
        if (ticked.rows.length && !(await screen.ask(question))) return
        finder.forgetGroups()
        ticked.clear()
      }
      return teams.selectTeam(choice)
    },
    chooseTeam() {
      choosingTeam.value = true
      if (!teams.teamList.value?.length) void loadTeams()
    },
  })
}
