import { computed, reactive, ref, shallowRef, watch } from 'vue'
import { patientSearchTextOf } from '@/common/searchText'
import { storage } from '@/common/storage'
import type { TeamOrAll } from '@/features/teams/teamChoice'
import { useTeamFilter } from '@/features/teams/useTeamFilter'
import { getTeamId } from '@/store/chosenTeam'
import { usePatientListStore, type ListFilter } from '@/store/patientList'
import { loadIllnesses } from '../illnesses'
import { useScreening } from '../screening/useScreening'

const ALL_PATIENTS = { id: '1', name: '全部患者' }
/** The filter "我主管的": only the patients whom the signed-in doctor supervises. */
export const SUPERVISED = { id: '2', name: '我主管的' }
const ALL_ILLNESSES = { id: '0', name: '全部疾病' }

export const SCOPES = [ALL_PATIENTS, SUPERVISED]

export type TabFilter = ReturnType<typeof useTabFilter>

/** All filters of the patients tab. Scope and disease are stored and survive a restart. */
export function useTabFilter() {
  const store = usePatientListStore()
  store.keyWords = ''
  const { teamList, loader, getTeamList, selectTeam } = useTeamFilter({ isCache: true })
  const teamId = computed(getTeamId)
  const team = computed(() => teamList.value?.find(({ id }) => (id ?? '') === teamId.value))
  const scopeId = ref(storage.get('filterMangeId') ?? ALL_PATIENTS.id)
  const illnesses = shallowRef<(typeof ALL_ILLNESSES)[]>([])

  /**
   * The weekly summary whose patients the doctor has narrowed by a scope, such as "我主管的". Until then the stored
   * scope is ignored, since a summary counts all patients.
   */
  const scopedSummary = ref('')
  const isSetAside = () => !!store.skipSource && store.skipSource !== scopedSummary.value
  const scope = computed(
    () => (!isSetAside() && SCOPES.find(({ id }) => id === scopeId.value)) || ALL_PATIENTS,
  )
  /** The diseases that the list is filtered by, whether picked in the bar or in the drawer. */
  const illness = computed(() => {
    const name = store.diseases?.join('、')
    return name ? (illnesses.value.find((each) => each.name === name) ?? { id: '', name }) : ALL_ILLNESSES
  })
  const screening = useScreening({ shared: true })

  /** The names of the filters that leave patients out, as the filter bar shows them. */
  const narrowedBy = computed(() =>
    [
      scope.value !== ALL_PATIENTS && scope.value.name,
      illness.value !== ALL_ILLNESSES && illness.value.name,
      store.groupIds.length && '分组',
      store.tagIds.length && '标签',
      screening.isNarrowed && '更多筛选',
    ].filter((name) => !!name),
  )

  function setScope(id: string) {
    scopedSummary.value = store.skipSource
    storage.set('filterMangeId', (scopeId.value = id))
  }
  const setIllness = ({ id, name }: typeof ALL_ILLNESSES) =>
    (store.diseases = id === ALL_ILLNESSES.id ? [] : [name])
  watch(
    () => store.diseases,
    (diseases) => diseases && storage.set('filterIllnessId', illness.value.id || ALL_ILLNESSES.id),
  )

  /**
   * Restores the stored disease after a restart, or after the filter was emptied. Not for the patients of a weekly
   * summary.
   */
  async function restoreIllness() {
    const items = illnesses.value.length ? undefined : await loadIllnesses()
    if (items)
      illnesses.value = [ALL_ILLNESSES, ...items.map(({ value, title }) => ({ id: value, name: title }))]
    const stored = illnesses.value.find(({ id }) => id === storage.get('filterIllnessId'))
    if (illnesses.value.length && !store.diseases) setIllness((!store.skipSource && stored) || ALL_ILLNESSES)
  }

  /** Loads the teams and diseases to choose from. Resolves when they have confirmed or replaced the stored choices. */
  async function initTeamList() {
    storage.set('filterMangeId', scopeId.value)
    await Promise.all([getTeamList(), restoreIllness()])
  }

  function current(): Omit<ListFilter, 'planId'> {
    const { loadedFilter: _asked, ...filter } = store.$state
    return { ...filter, teamId: teamId.value, supervised: scope.value === SUPERVISED }
  }

  return reactive({
    team,
    teamId,
    teamList,
    teamLoader: loader,
    scope,
    illness,
    illnesses,
    screening,
    current,
    initTeamList,
    setScope,
    setIllness,
    narrowedBy,
    /** Removes the filters of the drawer, and those by group and tag. Team, scope, disease and search text stay. */
    reset() {
      const { diseases } = store
      screening.reset()
      store.diseases = diseases
    },
    /** Removes all filters that `narrowedBy` names. */
    lift() {
      screening.reset()
      setScope(ALL_PATIENTS.id)
    },
    search: (text: string) => void (store.keyWords = patientSearchTextOf(text)),
    setTeam: (choice: TeamOrAll) => void selectTeam(choice),
  })
}
