import dayjs from 'dayjs'

// Moments are milliseconds since 1970, relative to now, so that the seed never grows old.

/** That many days from today, at the given time of day. */
export function daysAhead(days: number, time = '09:00'): number {
  const [hour = 0, minute = 0] = time.split(':').map(Number)
  return dayjs().add(days, 'day').startOf('day').hour(hour).minute(minute).valueOf()
}

export const daysAgo = (days: number, time?: string) => daysAhead(-days, time)

export const minutesAgo = (minutes: number) => Date.now() - minutes * 60_000

export const yearsAgo = (years: number) => dayjs(daysAgo(40)).subtract(years, 'year').valueOf()

/** "2025-03-09" */
export const dateText = (moment = Date.now()) => dayjs(moment).format('YYYY-MM-DD')

/** "2025-03-09 14:05:00" */
export const timeText = (moment = Date.now()) => dayjs(moment).format('YYYY-MM-DD HH:mm:ss')
