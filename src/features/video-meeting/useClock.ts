import { useIntervalFn } from '@vueuse/core'
import { computed, ref } from 'vue'
import { hospitalTime } from '@/common/dates'
import { clockText } from './labels'

/** The time since the page opened. It reads the clock, so time in the background counts too. */
export function useClock() {
  const openedAt = hospitalTime().unix()
  const now = ref(openedAt)
  useIntervalFn(() => (now.value = hospitalTime().unix()), 1000)
  return computed(() => clockText(Math.max(0, now.value - openedAt)))
}
