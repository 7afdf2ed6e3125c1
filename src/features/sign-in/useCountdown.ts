import { useIntervalFn } from '@vueuse/core'
import { ref } from 'vue'

/** Counts seconds by the clock, because timers stand still while the doctor is away reading the SMS. */
export function useCountdown(seconds: number) {
  const remaining = ref(0)
  const hasEnded = ref(false)
  let endsAt = 0

  const ticks = useIntervalFn(tick, 1000, { immediate: false })

  function tick() {
    // The wait must not get longer if the phone's clock is set back.
    endsAt = Math.min(endsAt, Date.now() + remaining.value * 1000)
    remaining.value = Math.max(0, Math.round((endsAt - Date.now()) / 1000))
    if (remaining.value) return
    hasEnded.value = true
    ticks.pause()
  }

  function start() {
    endsAt = Date.now() + seconds * 1000
    remaining.value = seconds
    ticks.resume()
  }

  return { remaining, hasEnded, start }
}
