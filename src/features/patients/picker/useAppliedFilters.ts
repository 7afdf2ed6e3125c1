import { computed, type Ref } from 'vue'
import { rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { useLoader } from '@/composables/useLoader'
import { ungroupedFirst } from '../groups-and-tags/groups'
import { SUPERVISED } from '../list/useTabFilter'
import { criterionName } from '../screening/criteria'
import { loadDrugs } from '../screening/drugs'
import type { Screening } from '../screening/useScreening'

/** A filter that is on, with its name for the doctor and a function that removes it. */
export interface AppliedFilter {
  name: string
  lift: () => void
}

interface Narrowing {
  teamId: () => string
  keyWords: Ref<string>
  groupIds: Ref<string[]>
  tagIds: Ref<string[]>
  supervised: Ref<boolean>
  planId: Ref<string>
  screening: Screening
}

/** All filters of a patient list except the search text, also those that its drawers don't offer. */
export function useAppliedFilters(of: Narrowing) {
  const { filter } = of.screening

  const groups = useLoader(
    async () => {
      if (!of.groupIds.value.length && !of.tagIds.value.length) return []
      const body = { page: 1, size: 9999, query: { teamId: of.teamId() } }
      const rows = rowsOf(await request('/team/patient/group/list', body, { showError: false }))
      return rows && ungroupedFirst(rows)
    },
    { query: () => [of.teamId(), of.groupIds.value, of.tagIds.value] },
  )
  const takesDrugs = () => filter.filters.some(({ drug }) => drug)
  const drugs = useLoader(async () => (takesDrugs() ? loadDrugs() : []), { query: takesDrugs })

  const namesOf = (ids: string[], noun: string) =>
    (groups.data || [])
      .filter(({ id }) => ids.includes(id))
      .map(({ name }) => name)
      .join('、') || noun

  const entry = (isOn: unknown, name: string, lift: () => void) => (isOn ? [{ name, lift }] : [])

  return computed<AppliedFilter[]>(() => {
    const { diseases = [], filters, isDeath, statusList } = filter
    const { supervised, planId, groupIds, tagIds } = of
    const states = of.screening.newOptions.filter(({ value }) => statusList.includes(value))
    return [
      ...entry(supervised.value, SUPERVISED.name, () => (supervised.value = false)),
      ...entry(planId.value, '管理计划', () => (planId.value = '')),
      ...entry(groupIds.value.length, namesOf(groupIds.value, '分组'), () => (groupIds.value = [])),
      ...entry(tagIds.value.length, namesOf(tagIds.value, '标签'), () => (tagIds.value = [])),
      ...entry(diseases.length, diseases.join('、'), () => (filter.diseases = [])),
      ...filters.map((criterion) => ({
        name: criterionName(criterion, of.screening.sections, drugs.data || []),
        lift: () => of.screening.lift(criterion),
      })),
      ...entry(isDeath !== undefined, isDeath ? '已死亡' : '生存中', () => (filter.isDeath = undefined)),
      // Management states count as a filter only if they leave out managed patients. A text search ignores them.
      ...entry(
        !of.keyWords.value && !statusList.includes('Bind'),
        states.map(({ name }) => name).join('、'),
        () => (filter.statusList = ['Bind']),
      ),
    ]
  })
}
