import { twoDigits } from '@/common/dates'

/**
 * The numbers on the wheels of a time range: start hour and minute, the separator's wheel (always 0), end hour and
 * minute.
 */
export type TimeWheels = readonly number[]

export type TimeRange = NonNullable<ReturnType<typeof timeRangeOf>>

/** The picked time range as settings store it; undefined if it ends before it starts. */
export function timeRangeOf([startHour = 0, startMinutes = 0, , endHour = 0, endMinutes = 0]: TimeWheels) {
  const startTime = `${twoDigits(startHour)}:${twoDigits(startMinutes)}`
  const endTime = `${twoDigits(endHour)}:${twoDigits(endMinutes)}`
  if (startTime > endTime) return undefined
  return {
    showTime: `${startTime}~${endTime}`,
    time: `${startTime.replace(':', '时')}分 至 ${endTime.replace(':', '时')}分`,
    defTime: [startHour, startMinutes, 0, endHour, endMinutes],
    startTime,
    startHour,
    startMinutes,
    endTime,
    endHour,
    endMinutes,
  }
}
