import { dayOf } from '@/common/dates'
import type { RecordModel } from '../api'
import { loadRecords } from '../loadRecords'
import type { EvaluationRecord } from './api'

type Evaluated = Pick<Partial<RecordModel>, 'stage' | 'diagnosisTime' | 'diagnosisTimeObj' | 'parseResult'>
export const dayText = ({ diagnosisTimeObj, diagnosisTime }: Evaluated) =>
  dayOf(diagnosisTimeObj ?? diagnosisTime)
/** Whether two rows stand for the same evaluation. A patient has one for each treatment stage and day. */
export const isSameEvaluation = (one: Evaluated, other: Evaluated) =>
  one.stage === other.stage && dayText(one) === dayText(other)

/**
 * Finds the evaluation that has replaced `former`. If a colleague fills in the same day again, the server stores it
 * under another id.
 */
export async function successorOf(former: Partial<EvaluationRecord>) {
  const { id, patientId = '', diagnosisTime } = former
  const records = diagnosisTime && (await loadRecords({ role: 'doctor', patientId }, 'Evaluation'))
  return records ? records.find((row) => row.id !== id && isSameEvaluation(row, former)) : undefined
}
