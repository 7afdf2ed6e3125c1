import { request, type RequestOptions } from '@/common/server/httpClient'
import { loadFormRecords, loadMeetingRecords } from '@/features/records/loadRecords'
import type { CaseModuleType, AvailableRecords } from './api'

/** What a file of the patient can hold by now; undefined when the server refuses. */
export async function loadOffer(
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
