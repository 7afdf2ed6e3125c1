import { idsOf } from '@/common/lists'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { DiagnosisLists, PickedDiagnosis } from './api'

export const diagnosesOf = ({ diagnosisIds, diagnosisNames }: DiagnosisLists = {}): PickedDiagnosis[] =>
  diagnosisNames?.length ? (diagnosisIds ?? []).map((id, at) => ({ id, name: diagnosisNames[at] ?? '' })) : []

export const diagnosisLists = (diagnoses: PickedDiagnosis[]) => ({
  diagnosisIds: idsOf(diagnoses),
  diagnosisNames: diagnoses.map(({ name }) => name),
})

export const diagnosesText = (diagnoses: PickedDiagnosis[]) => diagnoses.map(({ name }) => name).join('、')

/** Adds the diagnoses to the patient's history. A failure does not matter. */
export function addDiagnosesToHistory(diagnoses: PickedDiagnosis[], patientId?: string, teamId?: string) {
  const diagnoseRecordList = diagnoses.map(({ id }) => ({ patientId, teamId, diagnoseId: id }))
  return write('/diagnose-record/batch-add', { diagnoseRecordList }).catch(ignoreNetworkError)
}
