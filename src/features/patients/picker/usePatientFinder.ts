import { computed, reactive, ref, watch } from 'vue'
import { request } from '@/common/httpClient'
import { usePaging } from '@/composables/usePagedList'
import type { PatientFilter } from '@/store/patientList'
import type { TeamPatient, TeamPatientQuery } from '../api'
import { PATIENT_SORT } from '../listQuery'
import type { Screening } from '../screening/useScreening'

interface Options {
  /** Nothing is asked for while it is empty. */
  teamId: () => string
  screening: Screening
  /** What narrows the list from the start. */
  filter?: PatientFilter
  /** The fields of the query beyond the search text and the filters. */
  query: (keyWords: string) => TeamPatientQuery
  size?: number
  /** False waits for the first `reload`. */
  immediate?: boolean
}

export type PatientFinder = ReturnType<typeof usePatientFinder>

/** One team's patients, and what narrows their list. Draw the filters with `PickerFilters`. */
export function usePatientFinder({ teamId, screening, filter, query: further, size, immediate }: Options) {
  const keyWords = ref('')
  const groupIds = ref([...(filter?.groupIds ?? [])])
  const tagIds = ref([...(filter?.tagIds ?? [])])
  if (filter) {
    const { filters, diseases, skipSource, statusList } = filter
    Object.assign(screening.filter, { filters, diseases, skipSource })
    if (screening.hidefilter) screening.filter.statusList = statusList
  }

  const query = computed<TeamPatientQuery>(() => ({
    teamId: teamId(),
    keyWords: keyWords.value,
    patientGroupIds: groupIds.value,
    patientTagIds: tagIds.value,
    tagGroups: screening.tagGroups,
    diseases: screening.filter.diseases ?? [],
    skipSource: screening.filter.skipSource || undefined,
    ...further(keyWords.value),
  }))

  const list = usePaging<TeamPatient>(
    (page, size) => request('/team/patient/list', { page, size, query: query.value, sort: PATIENT_SORT }),
    { size, immediate: immediate !== false && !!teamId() },
  )

  const reloads = ref(0)
  const reload = () => void (reloads.value += 1)
  watch(
    () => JSON.stringify([query.value, reloads.value]),
    () => {
      list.clear()
      if (teamId()) void list.reload()
    },
  )
  return reactive({
    list,
    teamId: computed(teamId),
    groupIds,
    tagIds,
    screening,
    reload,
    /** They belong to one team. */
    forgetGroups: () => void (groupIds.value = tagIds.value = []),
    search(text: string) {
      keyWords.value = text
      reload()
    },
  })
}
