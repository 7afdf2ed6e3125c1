import { hospitalTime } from '@/common/dates'

/** A row of the wish-lamp or the point records. */
export interface LedgerLine {
  title?: string
  time?: string
  change: string
  /** How many wish lamps or points the doctor had at the end of the month. */
  balance?: number
}

/** The headers of the list of records: the month above its first line, and undefined for the other lines. */
export function monthHeaders(times: (string | undefined)[], pageSize: number, now = hospitalTime()) {
  const seen = new Set<string>()
  let isBrokenOff = false
  return times.map((time, index) => {
    // A line without a time ends the grouping of the page that it came in.
    isBrokenOff = !time || (isBrokenOff && index % pageSize > 0)
    const month = time?.slice(0, 7)
    if (!month || isBrokenOff || seen.has(month)) return undefined
    seen.add(month)
    return month === now.format('YYYY-MM') ? '本月' : month
  })
}

export const LEDGER_PAGE_SIZE = 20
