import { shallowReactive } from 'vue'

const MINUTE = 60_000
const HOUR = 60 * MINUTE

/** The present time: the number of minutes since 1970, and of days by the hospital's clock. */
const running = shallowReactive({ minute: 0, day: 0 })

function goOn() {
  running.minute = Math.floor(Date.now() / MINUTE)
  running.day = Math.floor((Date.now() + 8 * HOUR) / (24 * HOUR))
}

let timer: ReturnType<typeof setInterval> | undefined

/**
 * Keeps a text such as "5分钟前" up to date. Call this in a template or a computed value, which is then worked out again
 * each minute, or each day. Returns the number of that minute or day.
 */
export function redrawEvery(unit: keyof typeof running) {
  if (!timer) goOn()
  timer ??= setInterval(goOn, MINUTE / 6)
  return running[unit]
}
