import { useIntervalFn } from '@vueuse/core'
import dayjs from 'dayjs'
import { computed, ref } from 'vue'
import { useStore } from '@/store/central'
import { clockText } from './labels'

/** The time since the page opened. It reads the clock, so time in the background counts too. */
export function useClock() {
  const store = useStore()
  const now = ref(dayjs().unix())
  store.SET_MEETING_TIME(now.value)
  useIntervalFn(() => (now.value = dayjs().unix()), 1000)
  return computed(() => clockText(Math.max(0, now.value - (store.meetingTime ?? now.value))))
}
