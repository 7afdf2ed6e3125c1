import dayjs from 'dayjs'
import { computed, ref, watch } from 'vue'
import { request } from '@/common/httpClient'
import { rowsOf } from '@/common/lists'
import { isLogin } from '@/common/signIn'
import { useLooseLoader } from '@/composables/useLooseLoader'
import { onPageShown, onPullDown } from '@/runtime/page'
import { useStore } from '@/store/central'
import type { ScheduleKind } from '../api'

/** The server's counts carry no code: their position says which schedule they stand for. */
const KINDS: ScheduleKind[] = ['BackHospital', 'InHospital', 'MDT']

const dayOfClock = () => dayjs().format('YYYY-MM-DD')

/** The schedules of the store's day: a tab for each, and the rows of the current one. */
export function useSchedule() {
  const store = useStore()
  const today = ref(dayOfClock())
  const current = ref(0)

  const counts = useLooseLoader(
    async () => {
      const reply = await request('/app/home/schedule/count', { day: store.activedate }, { showError: false })
      return reply.success ? (reply.data?.dataTotalList ?? []) : undefined
    },
    { immediate: false },
  )

  const rows = useLooseLoader(
    async () => {
      const labelType = KINDS[current.value]
      if (!labelType) return undefined
      return rowsOf(await request('/app/home/schedule', { labelType, day: store.activedate }))
    },
    { immediate: false },
  )

  function loadRows() {
    rows.data = undefined
    return rows.reload()
  }

  async function refresh() {
    today.value = dayOfClock()
    const entries = isLogin() && (await counts.reload())
    if (!entries) return
    const busy = entries.findIndex((entry) => entry.count)
    if (busy >= 0) current.value = busy
    await loadRows()
  }

  onPageShown(refresh)
  onPullDown(refresh)
  watch(() => store.activedate, refresh)

  return {
    today,
    current,
    kind: computed(() => KINDS[current.value]),
    tabs: computed(() =>
      (counts.data ?? []).map(({ name = '', count = 0 }) => ({ name: `${name}(${count})` })),
    ),
    rows: computed(() => rows.data ?? []),
    loading: computed(() => counts.loading || rows.loading || (!counts.data && !counts.failed)),
    loadRows,
  }
}
