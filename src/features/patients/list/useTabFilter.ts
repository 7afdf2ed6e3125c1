import { computed, reactive, ref, shallowRef } from 'vue'
import { getTeamId } from '@/common/signIn'
import { storage } from '@/common/storage'
import type { TeamChoice } from '@/features/teams/teamChoice'
import { useTeamFilter } from '@/features/teams/useTeamFilter'
import { usePatientListStore } from '@/store/patientList'
import type { TeamPatientQuery } from '../api'
import { loadIllnesses } from '../illnesses'
import { filterQuery } from '../listQuery'
import { useScreening } from '../screening/useScreening'

const ALL_PATIENTS = { id: '1', name: '全部患者' }
const SUPERVISED = { id: '2', name: '我主管的' }
const ALL_ILLNESSES = { id: '0', name: '全部疾病' }

export const SCOPES = [ALL_PATIENTS, SUPERVISED]

export type TabFilter = ReturnType<typeof useTabFilter>

/** Everything that narrows the patients tab. Team, scope and disease survive a restart. */
export function useTabFilter() {
  const store = usePatientListStore()
  const { team, teamList, getTeamList, selectTeam } = useTeamFilter({ isDefault: true, isCache: true })
  const teamId = ref(getTeamId())
  const keyword = ref('')
  const scopeId = ref(storage.get('filterMangeId') ?? ALL_PATIENTS.id)
  const illnessId = ref(storage.get('filterIllnessId') ?? ALL_ILLNESSES.id)
  const illnesses = shallowRef<(typeof ALL_ILLNESSES)[]>([])

  const scope = computed(() => SCOPES.find(({ id }) => id === scopeId.value) ?? ALL_PATIENTS)
  const illness = computed(() => illnesses.value.find(({ id }) => id === illnessId.value) ?? ALL_ILLNESSES)
  const cancerType = computed(() => (illness.value === ALL_ILLNESSES ? '' : illness.value.name))
  const screening = useScreening({ shared: true, cancerType: () => cancerType.value })

  const setScope = (id: string) => storage.set('filterMangeId', (scopeId.value = id))
  const setIllness = (id: string) => storage.set('filterIllnessId', (illnessId.value = id))

  /** Groups and tags belong to one team. */
  function followTeam() {
    if (teamId.value !== getTeamId()) store.$patch({ groupIds: [], tagIds: [] })
    teamId.value = getTeamId()
  }

  async function restoreIllnesses() {
    const items = await loadIllnesses()
    if (items)
      illnesses.value = [ALL_ILLNESSES, ...items.map(({ value, title }) => ({ id: value, name: title }))]
  }

  /** Takes up the current team at once; resolves when the lists have confirmed or replaced the choices. */
  async function initTeamList() {
    followTeam()
    setScope(scopeId.value)
    setIllness(illnessId.value)
    await Promise.all([getTeamList().then(followTeam), illnesses.value.length || restoreIllnesses()])
  }

  function query(): TeamPatientQuery {
    const shared = filterQuery(store, keyword.value)
    return {
      teamId: teamId.value,
      ...shared,
      diseases: shared.diseases.length || !cancerType.value ? shared.diseases : [cancerType.value],
      allTeam: !teamId.value || null,
      isMeSupervisor: scope.value === SUPERVISED || null,
    }
  }

  return reactive({
    team,
    teamId,
    teamList,
    scope,
    illness,
    illnesses,
    screening,
    query,
    initTeamList,
    setScope,
    setIllness,
    search: (text: string) => void (keyword.value = text),
    setTeam(choice: TeamChoice) {
      void selectTeam(choice)
      followTeam()
    },
  })
}
