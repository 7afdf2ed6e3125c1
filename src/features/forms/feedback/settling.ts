import { groupBy } from '@/common/grouping'
import { namesOf } from '@/features/patients/namesOf'
import type { AboutPatient } from '../api'

/**
 * The question before one tap settles several reports or warnings. It names the teams whose doctors are affected, and
 * the patients who have a report or warning of grade 3 or above.
 */
export function settlingQuestion<Row extends AboutPatient>(
  action: string,
  rows: readonly Row[],
  isSevere: (row: Row) => boolean,
) {
  const teams = new Set(rows.map(({ team }) => team?.teamName ?? '团队'))
  const patients = groupBy(rows.filter(isSevere), ({ patientId }) => patientId).map(({ items }) => items[0])
  const notice = patients.length ? `\n其中3级及以上：${namesOf(patients, rows)}` : ''
  return `${action}？对${[...teams].join('、')}所有医生生效。${notice}`
}
