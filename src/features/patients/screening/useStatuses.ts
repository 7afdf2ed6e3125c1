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

/**
 * Whether the filter also finds patients who have left the team. It does if it asks for a group, a tag, a drug or
 * patients who have died.
 */
const findsThoseWhoLeft = ({ groupIds, tagIds, filters, isDeath }: PatientFilter) =>
  !!(groupIds.length || tagIds.length || isDeath) || filters.some(({ drug }) => drug)

/** The management states to filter by: the ticked ones, or all while `findsThoseWhoLeft` is true. */
export function useStatuses(filter: PatientFilter, newOptions = STATUS_OPTIONS) {
  const every = newOptions.filter(({ disabled }) => !disabled).map(({ value }) => value)
  /** The ticked states from before the filter was widened to all of them. */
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
