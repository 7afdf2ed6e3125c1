import { nextTick, onScopeDispose, reactive, ref, watch } from 'vue'
import { merge } from '@/common/edits/merge'
import { hasId, idsOf, toggled } from '@/common/lists'
import { NetworkError } from '@/common/server/httpClient'
import { loadNewest, useReply } from '@/composables/useLoader'
import { useScreen } from '@/composables/useScreen'
import { useTeam } from '@/composables/useTeam'
import { onPageShow } from '@/runtime/page'
import { usePatientListStore } from '@/store/patientList'
import { usePatientsStore } from '@/store/patients'
import { useQuery } from '@/urls/useQuery'
import type { PatientProfile } from '../api'
import { namesOf } from '../namesOf'
import { usePatientInBar } from '../pagePatient'
import type { GroupType, PatientGroup } from './api'
import { ungroupedFirst } from './groups'
import { forgetPickedPatients, pickedPatientsQuery } from './pickedPatients'
import { useGroups } from './useGroups'

const MODES = ['screen', 'select', 'setting'] as const

export type GroupChooser = ReturnType<typeof useGroupChooser>

/**
 * A choice of groups or of tags: to filter the patients tab by (`screen`), for the patients of a picker
 * (`select`) or for one patient (`setting`).
 */
export function useGroupChooser(kind: GroupType) {
  const { source, type, patientId, teamPatientId } = useQuery('pages/patient/manage/group/group')
  const mode = MODES.find((each) => each === source) ?? 'screen'
  const filter = usePatientListStore()
  const screen = useScreen()
  const team = useTeam()
  const field = kind === 'Cate' ? 'groupIds' : 'tagIds'

  const patient = useReply('/patient/get', () => patientId && { id: patientId, teamId: team.id }, {
    immediate: false,
  })
  usePatientInBar(() => (mode === 'setting' ? patient.data : undefined))
  const groups = useGroups(kind, {
    size: kind === 'Cate' ? 20 : 999,
    shape: kind === 'Cate' && mode === 'screen' ? ungroupedFirst : undefined,
    query: () => ({
      filterType: kind === 'Tag' ? 'ProjectTag' : undefined,
      ...(mode === 'select' && pickedPatientsQuery('Cate', type)),
    }),
  })
  const { list } = groups
  /** All groups or tags that have been shown, whatever the search finds now. */
  const offered = new Map<string, PatientGroup>()
  watch(
    () => list.rows,
    (rows) => rows.forEach((group) => offered.set(group.id, group)),
  )

  const chosenIds = ref<string[]>([])
  /**
   * The groups or tags that the patient or the filter had when they were last loaded. Changes are merged against these.
   */
  const loadedIds = ref<string[]>([])
  /** Whether the groups or tags chosen so far have loaded. Before that, nothing can be saved. */
  const isLoaded = ref(false)

  function startingIds() {
    const { patientGroupList = [], patientTag = [] }: Partial<PatientProfile> = patient.data || {}
    const current = kind === 'Cate' ? patientGroupList.filter((group) => group.type === kind) : patientTag
    return mode === 'screen' ? [...filter[field]] : idsOf(current)
  }

  /** The choice that was sent and got no answer: it may have arrived. */
  let sent: string[] | undefined

  /** Merges newly loaded groups or tags into the choice: others' changes are added, and ticks made here stay. */
  function takeIn(ids: string[]) {
    const rowsOf = (all: string[]) => all.map((id) => ({ id }))
    // What has arrived of the sent choice is no change of somebody else's. That may be a part of it, since additions and
    // removals go out as two calls.
    const isOwn = (id: string) => sent?.includes(id) === ids.includes(id)
    const before = [...new Set([...loadedIds.value, ...ids])].filter((id) =>
      (isOwn(id) ? ids : loadedIds.value).includes(id),
    )
    chosenIds.value = idsOf(merge(rowsOf(before), rowsOf(chosenIds.value), rowsOf(ids)).value)
    loadedIds.value = ids
  }

  watch(
    () => list.reply,
    (reply) => {
      if (!reply) return
      takeIn(startingIds())
      isLoaded.value = true
      // Drops groups or tags that were deleted meanwhile. They have no row any more, so nobody could untick them.
      if (list.finished && !groups.isSearched)
        for (const ids of [loadedIds, chosenIds]) ids.value = ids.value.filter((id) => hasId(list.rows, id))
    },
  )
  // Takes in what the patient has before the list comes, since a save compares the choice with the newest patient.
  watch(
    () => patient.data,
    () => {
      takeIn(startingIds())
      sent = undefined
      return list.reload()
    },
  )
  onPageShow(mode === 'setting' ? patient.reload : list.reload)
  if (mode === 'select') onScopeDispose(forgetPickedPatients)

  /** The names of the patients from the picker. Empty if the choice is for one patient or for the filter. */
  const names = mode === 'select' ? namesOf(usePatientsStore().teamPatientList) : ''

  return reactive({
    mode,
    team,
    type,
    patient,
    groups,
    offered,
    chosenIds,
    loadedIds,
    isLoaded,
    teamPatientIds: teamPatientId ? [teamPatientId] : idsOf(usePatientsStore().teamPatientList),
    names,
    /**
     * Whether the choice can be saved. If an earlier one for this patient got no answer, reads the patient again, since
     * a save sends only the differences.
     */
    async isCurrent() {
      if (!sent || mode !== 'setting') return true
      const isRead = !!(await loadNewest(patient))
      await nextTick()
      return isRead
    },
    /** Runs the call that saves the choice. */
    async send<Result>(act: () => Promise<Result>) {
      sent = [...chosenIds.value]
      try {
        const answer = await act()
        sent = undefined
        return answer
      } catch (error) {
        if (error instanceof NetworkError && error.neverSent) sent = undefined
        throw error
      }
    },
    toggle: (id: string) => void (chosenIds.value = toggled(chosenIds.value, id)),
    reset() {
      chosenIds.value = []
      return groups.search('')
    },
    applyFilter() {
      filter.setFilterState({ type: field, list: chosenIds.value })
      return screen.leave()
    },
  })
}
