import { groupBy } from '@/common/grouping'
import { namesOf } from '@/features/patients/namesOf'
import type { AboutPatient } from '../api'

/**
 * The question before one tap settles several reports or warnings for all doctors of the team. It names the patients who
 * have one of grade 3 or above. Undefined if there are none: then nothing is asked.
 */
export function settlingQuestion<Row extends AboutPatient>(
  action: string,
  rows: readonly Row[],
  isSevere: (row: Row) => boolean,
) {
  const patients = groupBy(rows.filter(isSevere), ({ patientId }) => patientId).map(({ items }) => items[0])
  return patients.length ? `${action}？\n其中3级及以上：${namesOf(patients)}` : undefined
}
