import { watch } from 'vue'
import { toggled } from '@/common/lists'
import { msg } from '@/runtime/toast'
import type { PatientFilter } from '@/store/patientList'

export interface StatusOption {
  name: string
  value: string
  disabled?: boolean
}

const STATUS_OPTIONS: StatusOption[] = [
  { name: '管理中', value: 'Bind' },
  { name: '已转移', value: 'Transfer' },
  { name: '已解绑', value: 'UnBind' },
]

/** Whoever is in a group, takes a drug or has died is to be found also after leaving the team. */
const findsThoseWhoLeft = ({ groupIds, tagIds, filters, isDeath }: PatientFilter) =>
  !!(groupIds.length || tagIds.length || isDeath) || filters.some(({ drug }) => drug)

/** Which patients count as the team's: those who were ticked, or all while the filter asks for more. */
export function useStatuses(filter: PatientFilter, newOptions = STATUS_OPTIONS) {
  const every = newOptions.filter(({ disabled }) => !disabled).map(({ value }) => value)
  /** What was ticked before the filter widened to every status. */
  let former = ['Bind']
  watch(
    () => findsThoseWhoLeft(filter),
    (widens, widened) => {
      if (widened === false) former = filter.statusList
      if (widens || widened) filter.statusList = widens ? every : former
    },
    { flush: 'sync', immediate: true },
  )

  return {
    newOptions,
    toggleStatus(status: string) {
      const wanted = toggled(filter.statusList, status)
      if (wanted.length)
        filter.statusList = newOptions.map(({ value }) => value).filter((each) => wanted.includes(each))
      else msg('管理状态必选，请至少选择一个选项')
    },
  }
}
