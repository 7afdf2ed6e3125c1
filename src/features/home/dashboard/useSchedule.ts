import { computed, reactive, ref, watch } from 'vue'
import { hospitalTime } from '@/common/dates'
import { rowsOf } from '@/common/lists'
import { request } from '@/common/server/httpClient'
import { isLogin } from '@/common/server/signIn'
import { useDelay } from '@/composables/useDelay'
import { useLoader } from '@/composables/useLoader'
import { onPageShown, onPullDown } from '@/runtime/page'
import type { ScheduleKind } from '../api'

/** The server's counts carry no code: their position says which schedule they stand for. */
const KINDS: ScheduleKind[] = ['BackHospital', 'InHospital', 'MDT']

const dayOfClock = () => hospitalTime().format('YYYY-MM-DD')

/** The schedules of one day: a tab for each, and the rows of the current one. */
export function useSchedule() {
  const today = ref(dayOfClock())
  const activedate = ref(today.value)
  const current = ref(0)
  /** A tab that is tapped while the counts are on their way stays. */
  let tapped = false

  const counts = useLoader(
    async () => {
      const reply = await request('/app/home/schedule/count', { day: activedate.value }, { showError: false })
      return reply.success ? (reply.data?.dataTotalList ?? []) : undefined
    },
    { immediate: false },
  )

  const rows = useLoader(
    async () => {
      const labelType = KINDS[current.value]
      const day = activedate.value
      if (!labelType) return undefined
      const list = rowsOf(await request('/app/home/schedule', { labelType, day }))
      return list && { labelType, day, list }
    },
    { immediate: false },
  )

  const kind = computed(() => KINDS[current.value])
  /** Rows that came for another day or tab never stand under this one. */
  const ownRows = computed(() => {
    const { data } = rows
    return data && data.day === activedate.value && data.labelType === kind.value && data.list
  })

  function selectTab() {
    tapped = true
    return rows.reload()
  }

  async function load() {
    tapped = false
    const entries = isLogin() && (await counts.reload())
    if (!entries || tapped) return
    const busy = entries.findIndex((entry) => entry.count)
    if (busy >= 0) current.value = busy
    await rows.reload()
  }

  watch(activedate, () => {
    counts.data = false
    return load()
  })

  /** A schedule that stands on today moves on with it. */
  function followClock() {
    const isBehind = activedate.value === today.value
    today.value = dayOfClock()
    if (isBehind) activedate.value = today.value
  }

  function refresh() {
    followClock()
    return load()
  }
  onPageShown(refresh)
  onPullDown(refresh)

  const wait = useDelay()
  async function waitForMidnight() {
    while (await wait(hospitalTime().endOf('day').diff(hospitalTime()) + 1)) followClock()
  }
  void waitForMidnight()

  const failed = computed(() => counts.failed || rows.failed)
  return {
    today,
    activedate,
    current,
    kind,
    tabs: computed(
      () => counts.data && counts.data.map(({ name = '', count = 0 }) => ({ name: `${name}(${count})` })),
    ),
    rows: ownRows,
    /** Both calls as one. */
    loader: reactive({
      loading: computed(() => counts.loading || rows.loading || !failed.value),
      // The tab that shows stays.
      reload: () => (counts.data ? rows.reload() : load()),
    }),
    selectTab,
  }
}
