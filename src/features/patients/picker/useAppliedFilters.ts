import { computed, type Ref } from 'vue'
import { request } from '@/common/httpClient'
import { rowsOf } from '@/common/lists'
import { useLoader } from '@/composables/useLoader'
import { withNoGroup } from '../catalogue/catalogue'
import { SUPERVISED } from '../list/useTabFilter'
import { criterionName } from '../screening/criteria'
import { loadDrugs } from '../screening/drugs'
import type { Screening } from '../screening/useScreening'

/** One thing that narrows a list, as the doctor knows it. */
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

/** Everything but the search text that narrows a list of patients, also what its drawers don't offer. */
export function useAppliedFilters(of: Narrowing) {
  const { filter } = of.screening

  const groups = useLoader(
    async () => {
      if (!of.groupIds.value.length && !of.tagIds.value.length) return []
      const body = { page: 1, size: 9999, query: { teamId: of.teamId() } }
      const rows = rowsOf(await request('/team/patient/group/list', body, { showError: false }))
      return rows && withNoGroup(rows)
    },
    { query: () => [of.teamId(), of.groupIds.value, of.tagIds.value] },
  )
  const takesDrugs = () => filter.filters.some(({ drug }) => drug)
  const drugs = useLoader(async () => (takesDrugs() ? loadDrugs() : []), { query: takesDrugs })

  function among(ids: Ref<string[]>, noun: string): AppliedFilter[] {
    const names = groups.data && groups.data.filter(({ id }) => ids.value.includes(id)).map(({ name }) => name)
    return ids.value.length
      ? [{ name: (names && names.join('、')) || noun, lift: () => void (ids.value = []) }]
      : []
  }

  return computed<AppliedFilter[]>(() => {
    const { diseases, filters, isDeath, statusList } = filter
    const statuses = of.screening.newOptions.filter(({ value }) => statusList.includes(value))
    return [
      ...(of.supervised.value
        ? [{ name: SUPERVISED.name, lift: () => void (of.supervised.value = false) }]
        : []),
      ...(of.planId.value ? [{ name: '管理计划', lift: () => void (of.planId.value = '') }] : []),
      ...among(of.groupIds, '分组'),
      ...among(of.tagIds, '标签'),
      ...(diseases?.length
        ? [{ name: diseases.join('、'), lift: () => void (filter.diseases = []) }]
        : []),
      ...filters.map((criterion) => ({
        name: criterionName(criterion, of.screening.sections, drugs.data || []),
        lift: () => of.screening.lift(criterion),
      })),
      ...(isDeath === undefined
        ? []
        : [{ name: isDeath ? '已死亡' : '生存中', lift: () => void (filter.isDeath = undefined) }]),
      // Also listing those who have left is no narrowing, and a search finds them anyway.
      ...(of.keyWords.value || statusList.includes('Bind')
        ? []
        : [{ name: statuses.map(({ name }) => name).join('、'), lift: () => void (filter.statusList = ['Bind']) }]),
    ]
  })
}
