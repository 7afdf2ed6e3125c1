import { computed, ref } from 'vue'
import { request } from '@/common/server/httpClient'
import { useAutoRefresh } from '@/composables/useAutoRefresh'
import { useLoader } from '@/composables/useLoader'
import { usePaging } from '@/composables/usePagedList'
import type { MeetingSort, MeetingState } from '../api'

export interface MeetingFilters {
  searchKey: string
  sort: MeetingSort
  filter: MeetingState | 'All'
}

/**
 * The list of the doctor's meetings. While the page looks for one meeting, `located`, every load goes on until the list
 * contains it.
 */
export function useMeetingList(locatedId?: string) {
  const filters = ref<MeetingFilters>({ searchKey: '', sort: 'startTime', filter: 'All' })
  const located = ref(locatedId)

  function fetchPage(
    { searchKey: args, sort, filter: meetingState }: MeetingFilters,
    page: number,
    size: number,
    meetingId?: string,
  ) {
    const query = { args, meetingId, meetingState }
    return request('/discuss-meeting/page', { page, size, query, sort: { [sort]: 'desc' } })
  }

  const list = usePaging(() => filters.value, fetchPage, { size: 20, immediate: false })

  /** How many meetings have to load so that the list contains the `located` one. */
  const reach = useLoader(
    async () => {
      const reply = await fetchPage(filters.value, 1, 10, located.value)
      return reply.success ? reply.page * reply.size : undefined
    },
    { immediate: false },
  )

  async function load() {
    if (!located.value) return list.refresh()
    const count = await reach.reload()
    if (count) await list.loadFirst(count)
  }

  useAutoRefresh(load, { immediate: true })

  const hasNoMeetings = computed(() => {
    const { searchKey, sort, filter } = filters.value
    return list.empty && !searchKey && sort === 'startTime' && filter === 'All'
  })

  return { filters, located, list, hasNoMeetings, reach, load }
}
