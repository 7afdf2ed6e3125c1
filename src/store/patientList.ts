import { defineStore } from 'pinia'

/** One screening criterion: a time window and tags of a tag group, or the ages under "ageRange". */
export interface TagGroupFilter {
  tagGroupId: string
  tagIds?: string[] | null
  startTime?: string | null
  endTime?: string | null
  ageBegin?: number | null
  ageEnd?: number | null
  name?: string
  drug?: boolean
}

/** What the doctor chooses in the filters of the patients tab. */
export interface PatientFilter {
  /** The ids of the patient groups to filter by. "0" stands for the patients in no group. */
  groupIds: string[]
  tagIds: string[]
  filters: TagGroupFilter[]
  /** Whether to list the deceased patients or the living ones; undefined lists both. */
  isDeath: boolean | undefined
  diseases: string[] | undefined
  statusList: string[]
  /** The weekly summary that opened the list, if one did. */
  skipSource: string
}

/** The whole query of the patients tab. */
export interface ListFilter extends PatientFilter {
  /** The id of the team whose patients are listed; empty for all teams. */
  teamId: string
  keyWords: string
  /** Whether only patients are listed whom the doctor supervises. */
  supervised: boolean
  /** The id of a plan: only patients who follow it are listed. */
  planId: string
}

type PlainField = Exclude<keyof PatientFilter, 'isDeath' | 'statusList'>

type FilterChange =
  | { type: 'isDeath'; list: { value: boolean }[] }
  | { type: 'statusList'; list: { value: string }[] }
  | { [Field in PlainField]: { type: Field; list: PatientFilter[Field] } }[PlainField]

/** The filter of the patients tab before the doctor has chosen anything. */
export const noFilter = (statusList = ['Bind']): PatientFilter => ({
  groupIds: [],
  tagIds: [],
  filters: [],
  isDeath: undefined,
  diseases: undefined,
  statusList,
  skipSource: '',
})

/** The filter of the patients tab. */
export const usePatientListStore = defineStore('patientList', {
  /** The filter, and in `keyWords` the text that the tab is searched for, which stays when the filter is emptied. */
  state: () => ({
    ...noFilter(),
    keyWords: '',
    /**
     * The filter of the rows that are on the screen. The fields above change as soon as the doctor taps in the drawer,
     * before new rows are loaded.
     */
    loadedFilter: undefined as ListFilter | undefined,
  }),
  actions: {
    setFilterState({ type, list }: FilterChange) {
      if (type === 'isDeath') this.isDeath = list.length === 1 ? list[0]?.value : undefined
      else if (type === 'statusList') this.statusList = list.map((option) => option.value)
      else Object.assign(this, { [type]: list })
    },
    setCleanAll(statusList?: string[]) {
      Object.assign(this, noFilter(statusList))
    },
  },
})
