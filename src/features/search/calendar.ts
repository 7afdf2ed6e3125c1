import type { CalendarDay, MessageCalendarMonth } from './api'

/** Days are compared and sent as text without leading zeros. */
export const dayText = ({ year, month }: MessageCalendarMonth, day: CalendarDay) =>
  `${year}-${month}-${day.date}`

/** The server ends the current month with today. */
export function lastDayOf(month: MessageCalendarMonth | undefined) {
  const day = month?.dateCuntModelList?.at(-1)
  return month && day && dayText(month, day)
}

/** How many cells stay blank before the first day, in weeks that begin on Sunday. */
export const leadingBlanks = (month: MessageCalendarMonth) => (month.dateCuntModelList?.[0]?.week ?? 0) % 7
