import { dayOf } from '@/common/dates'
import type { RecordModel } from '../api'
import { loadRecords } from '../loadRecords'
import type { EvaluationRecord } from './api'

type Evaluated = Pick<Partial<RecordModel>, 'stage' | 'diagnosisTime' | 'diagnosisTimeObj' | 'parseResult'>
export const dayText = ({ diagnosisTimeObj, diagnosisTime }: Evaluated) =>
  dayOf(diagnosisTimeObj ?? diagnosisTime)
/** One in each line of therapy and day. */
export const isSameEvaluation = (one: Evaluated, other: Evaluated) =>
  one.stage === other.stage && dayText(one) === dayText(other)

/** Whoever fills in a day anew gives its evaluation another id: this is the one that has taken the place of the former. */
export async function successorOf(former: Partial<EvaluationRecord>) {
  const { id, patientId = '', diagnosisTime } = former
  const records = diagnosisTime && (await loadRecords({ role: 'doctor', patientId }, 'Evaluation'))
  return records ? records.find((row) => row.id !== id && isSameEvaluation(row, former)) : undefined
}
