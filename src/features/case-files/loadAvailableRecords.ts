import { request, type RequestOptions } from '@/common/server/httpClient'
import { loadFormRecords, loadMeetingRecords } from '@/features/records/loadRecords'
import type { CaseModuleType, AvailableRecords } from './api'

/** Loads the patient's records that a case-discussion file can hold; undefined after a failure. */
export async function loadAvailableRecords(
  patientId: string,
  types: CaseModuleType[],
  options?: RequestOptions,
): Promise<AvailableRecords | undefined> {
  const counted = await request('/patient/medical-record/countForMeeting', { patientId }, options)
  if (!counted.success) return undefined
  const [reports, records] = await Promise.all([
    types.includes('PatientReport') ? loadFormRecords({ patientId }, { formType: 'Scale' }) : [],
    loadMeetingRecords(patientId, types),
  ])
  return reports && records && { counts: counted.data ?? {}, reports, records }
}
