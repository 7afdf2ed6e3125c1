import dayjs from 'dayjs'

// The server writes China's time, wherever it runs.
process.env.TZ = 'Asia/Shanghai'

// Moments are milliseconds since 1970, relative to now, so that the seed never grows old.

export const MINUTE = 60_000
export const HOUR = 60 * MINUTE
export const DAY = 24 * HOUR

/** The given time of day, so many days from today. */
export function daysAhead(days: number, time = '09:00'): number {
  const [hour, minute] = time.split(':').map(Number)
  const day = new Date()
  day.setDate(day.getDate() + days)
  return day.setHours(hour ?? 0, minute ?? 0, 0, 0)
}

export const daysAgo = (days: number, time?: string) => daysAhead(-days, time)

export const minutesAgo = (minutes: number) => Date.now() - minutes * MINUTE

export const yearsAgo = (years: number) => dayjs(daysAgo(40)).subtract(years, 'year').valueOf()

/** A moment's day as a text, such as "2025-03-09". */
export const dateText = (moment = Date.now()) => dayjs(moment).format('YYYY-MM-DD')

/** A moment's day and time as a text, such as "2025-03-09 14:05:00". */
export const timeText = (moment = Date.now()) => dayjs(moment).format('YYYY-MM-DD HH:mm:ss')

/** `timeText` for a moment that may be missing. */
export const timeOf = (moment?: number) => (moment === undefined ? undefined : timeText(moment))

/** A moment's weekday, such as "周日". */
export const weekdayText = (day: number | string) => `周${'日一二三四五六'[dayjs(day).day()]}`
