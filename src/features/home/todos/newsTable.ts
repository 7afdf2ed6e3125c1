import type { ResearchNews } from './api'

/** The header of the column with the number of the patient's case. */
export const CASE_NUMBER = '病例编号'

/** The columns of the table in a research message, each with its width in rpx. */
export function columnsOf({ headers = [], rows = [] }: NonNullable<ResearchNews['tableData']>) {
  const names = headers.filter((name) => name !== 'patientId')

  function widthOf(name: string) {
    if (name === CASE_NUMBER) return 180
    if (names.length <= 2) return 750 - 240
    const longest = Math.max(0, ...rows.map((row) => (typeof row[name] === 'string' ? row[name].length : 0)))
    // A long name takes several lines, so that what is to be done, in the last column, stays in sight.
    return Math.min(Math.max(28 * (longest + 1), 200), name === names.at(-1) ? 660 : 240)
  }

  return names.map((name) => ({ name, width: widthOf(name) }))
}
