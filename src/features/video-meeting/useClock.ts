import { useIntervalFn } from '@vueuse/core'
import dayjs from 'dayjs'
import { computed, ref } from 'vue'
import { clockText } from './labels'

/** The time since the page opened. It reads the clock, so time in the background counts too. */
export function useClock() {
  const openedAt = dayjs().unix()
  const now = ref(openedAt)
  useIntervalFn(() => (now.value = dayjs().unix()), 1000)
  return computed(() => clockText(Math.max(0, now.value - openedAt)))
}
