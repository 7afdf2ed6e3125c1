import { computed, reactive, ref } from 'vue'
import { patientSearchTextOf } from '@/common/searchText'
import { usePagedList } from '@/composables/usePagedList'
import type { ListFilter } from '@/store/patientList'
import type { TeamPatientQuery } from '../api'
import { PATIENT_SORT } from '../listQuery'
import type { Screening } from '../screening/useScreening'
import { useAppliedFilters } from './useAppliedFilters'

interface Options {
  /** The id of the team whose patients are listed. Nothing loads while it is empty. */
  teamId: () => string
  screening: Screening
  /** The filter that is on at the start. */
  filter?: ListFilter
  /** Further fields of the query for patients. False while the list must wait, or if no patient can match. */
  query: (keyWords: string) => TeamPatientQuery | false
  size?: number
}

export type PatientFinder = ReturnType<typeof usePatientFinder>

/** The patients of one team, with search text and filters. Draw the filters with `PickerFilters`. */
export function usePatientFinder({ teamId, screening, filter, query: further, size }: Options) {
  const keyWords = ref(filter?.keyWords ?? '')
  const groupIds = ref(filter?.groupIds ?? [])
  const tagIds = ref(filter?.tagIds ?? [])
  const supervised = ref(!!filter?.supervised)
  const planId = ref(filter?.planId ?? '')
  if (filter) {
    const { filters, diseases, skipSource, isDeath, statusList } = filter
    // `statusList` is assigned last, since a change of the other fields can alter it.
    Object.assign(screening.filter, { filters, diseases, skipSource, isDeath, statusList })
  }

  function query(): TeamPatientQuery | false {
    const fields = further(keyWords.value)
    return (
      !!teamId() &&
      fields && {
        teamId: teamId(),
        keyWords: keyWords.value,
        patientGroupIds: groupIds.value,
        patientTagIds: tagIds.value,
        tagGroups: screening.tagGroups,
        diseases: screening.filter.diseases ?? [],
        skipSource: screening.filter.skipSource || undefined,
        isMeSupervisor: supervised.value || null,
        planId: planId.value || undefined,
        ...fields,
      }
    )
  }
  const list = usePagedList('/team/patient/list', query, { sort: PATIENT_SORT, size })

  return reactive({
    list,
    teamId: computed(teamId),
    /** The search text. */
    keyWords,
    groupIds,
    tagIds,
    screening,
    applied: useAppliedFilters({ teamId, keyWords, groupIds, tagIds, supervised, planId, screening }),
    /** Clears the chosen groups and tags. They belong to one team, so call this when the team changes. */
    forgetGroups: () => void (groupIds.value = tagIds.value = []),
    search(text: string) {
      keyWords.value = patientSearchTextOf(text)
      return list.reload()
    },
  })
}
