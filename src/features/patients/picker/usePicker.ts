import { computed, onScopeDispose, reactive, ref, watch } from 'vue'
import { storage } from '@/common/storage'
import { usePagedList } from '@/composables/usePagedList'
import { useTeam } from '@/composables/useTeam'
import type { TeamChoice } from '@/features/teams/teamChoice'
import { useNoTeamText } from '@/features/teams/useNoTeamText'
import { useTeamFilter } from '@/features/teams/useTeamFilter'
import { usePatientListStore } from '@/store/patientList'
import type { TeamPatientQuery } from '../api'
import { PATIENT_SORT } from '../listQuery'
import { useScreening } from '../screening/useScreening'
import { modeQuery, preselected, type PickerMode } from './modes'

interface Options {
  mode: PickerMode
  /** Offers only the teams in which the user holds this permission. */
  permission?: string
  /** Fields of every query. */
  query?: TeamPatientQuery
  /** A former query, whose team, filters and search text the picker starts from. */
  saved?: TeamPatientQuery
}

export type Picker = ReturnType<typeof usePicker>

/** The team, the filters and the rows of a patient picker. Draw them with `PatientPicker`. */
export function usePicker({ mode, permission, query: fixed, saved }: Options) {
  usePatientListStore().setCleanAll()

  const teams = useTeamFilter({ isAllTeam: false, teamPermissionList: permission ? [permission] : [] })
  const startId = saved?.teamId || (mode.preselects && preselected()[0]?.teamId) || useTeam().id
  /** Empty until the doctor has chosen one, or the team list has confirmed the permission. */
  const teamId = computed(() => teams.team.value?.id || (permission ? '' : startId))
  const choosingTeam = ref(false)

  async function loadTeams() {
    await teams.getTeamList(teamId.value || startId)
    if (!teamId.value) choosingTeam.value = true
  }

  const keyWords = ref(saved?.keyWords ?? '')
  const groupIds = ref(saved?.patientGroupIds ?? [])
  const tagIds = ref(saved?.patientTagIds ?? [])
  const screening = useScreening({ hidefilter: !!mode.anyStatus, showSurvivalState: false })
  Object.assign(screening.filter, { filters: saved?.tagGroups ?? [], diseases: saved?.diseases })

  const query = computed<TeamPatientQuery>(() => ({
    teamId: teamId.value,
    patientGroupIds: groupIds.value,
    patientTagIds: tagIds.value,
    tagGroups: screening.tagGroups,
    diseases: screening.filter.diseases ?? [],
    ...modeQuery(mode, keyWords.value, screening.filter.statusList),
    ...fixed,
  }))

  const list = usePagedList('/team/patient/list', () => teamId.value && query.value, {
    sort: PATIENT_SORT,
    size: 50,
  })

  /** How often the doctor has asked anew. Each time the rows start over, and so does a selection. */
  const turn = ref(0)
  function startOver() {
    if (list.loading || list.failed || list.reply) turn.value += 1
    list.clear()
  }
  watch(() => JSON.stringify(query.value), startOver, { flush: 'sync' })

  void loadTeams()
  onScopeDispose(() => storage.remove('excludePatients', 'batchPatientList'))

  return reactive({
    mode,
    list,
    query,
    turn,
    team: teams.team,
    teamId,
    teamList: teams.teamList,
    teamLoader: reactive({ loading: computed(() => teams.loader.loading), reload: loadTeams }),
    noTeamText: permission ? useNoTeamText(() => teams.teamList.value?.length === 0) : undefined,
    choosingTeam,
    keyWords,
    groupIds,
    tagIds,
    screening,
    selectTeam(choice: TeamChoice) {
      // Groups and tags belong to one team.
      if (choice.id !== teamId.value) groupIds.value = tagIds.value = []
      return teams.selectTeam(choice)
    },
    chooseTeam() {
      choosingTeam.value = true
      if (!teams.teamList.value?.length) void loadTeams()
    },
    /** The search text is being changed: what was found by the former one is no longer on offer. */
    startOver,
    reload() {
      startOver()
      return list.reload()
    },
  })
}
