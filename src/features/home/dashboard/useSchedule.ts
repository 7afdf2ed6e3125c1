import { until } from '@vueuse/core'
import { computed, reactive, ref, watch } from 'vue'
import { hospitalTime } from '@/common/dates'
import { isLogin } from '@/common/server/session'
import { useDelay } from '@/composables/useDelay'
import { useReply } from '@/composables/useLoader'
import { onPageDrawn, onPullDown } from '@/runtime/page'
import type { ScheduleKind } from '../api'

/** The kinds of schedule, in the order of the server's counts, which have no code of their own. */
const KINDS: ScheduleKind[] = ['BackHospital', 'InHospital', 'MDT']

const dayOfClock = () => hospitalTime().format('YYYY-MM-DD')

/** The schedules of one day: a tab for each, and the rows of the current one. */
export function useSchedule() {
  const today = ref(dayOfClock())
  const activedate = ref(today.value)
  const current = ref(0)
  /** Whether the doctor has tapped a tab. That tab then stays when the counts arrive. */
  let tapped = false

  const kind = computed(() => KINDS[current.value])

  const counts = useReply('/app/home/schedule/count', () => ({ day: activedate.value }), {
    immediate: false,
    showError: false,
    none: {},
  })
  const rows = useReply(
    '/app/home/schedule',
    () => !!counts.data && !!kind.value && { labelType: kind.value, day: activedate.value },
    { immediate: false, none: [] },
  )

  watch(activedate, () => (tapped = false))
  watch(
    () => counts.data,
    (found) => {
      if (!found) return
      const busy = found.dataTotalList?.findIndex(({ count }) => count) ?? -1
      if (busy >= 0 && !tapped) current.value = busy
      void rows.reload()
    },
    { flush: 'sync' },
  )

  /** Updates `today` after midnight. If the schedule shows the old day, it moves to the new one. */
  function followClock() {
    const isBehind = activedate.value === today.value
    today.value = dayOfClock()
    if (isBehind) activedate.value = today.value
  }

  async function refresh() {
    followClock()
    tapped = false
    if (isLogin() && (await counts.reload())) await until(() => rows.loading).toBe(false)
  }
  onPageDrawn(refresh)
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
      () =>
        counts.data &&
        (counts.data.dataTotalList ?? []).map(({ name = '', count = 0 }) => ({ name: `${name}(${count})` })),
    ),
    rows: computed(() => rows.data),
    /** Tells whether the counts or the rows are loading or have failed, and loads them again. */
    loader: reactive({
      loading: computed(() => counts.loading || rows.loading || !failed.value),
      // Once the counts are there, only the rows reload, so that the current tab stays.
      reload: () => (counts.data ? rows.reload() : refresh()),
    }),
    selectTab: () => void (tapped = true),
  }
}
