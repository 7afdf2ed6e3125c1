import type { CalendarDay, MessageCalendarMonth } from './api'

/** A day as text, such as "2025-3-5". Days are compared and sent in this form, without leading zeros. */
export const dayText = ({ year, month }: MessageCalendarMonth, day: CalendarDay) =>
  `${year}-${month}-${day.date}`

/**
 * The last day that a month of the calendar has. In the current month it is today, since the server ends the month
 * there.
 */
export function lastDayOf(month: MessageCalendarMonth | undefined) {
  const day = month?.dateCuntModelList?.at(-1)
  return month && day && dayText(month, day)
}

/** How many cells of a month's calendar stay blank before the first day, in weeks that begin on Sunday. */
export const leadingBlanks = (month: MessageCalendarMonth) => (month.dateCuntModelList?.[0]?.week ?? 0) % 7
