import { joined } from '@/common/lists'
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
  // Each kind loads by itself, as on its tab. In a common list, which ends after the newest records, many lab results
  // would leave no room for the first diagnosis.
  const [reports, ...lists] = await Promise.all([
    types.includes('PatientReport') ? loadFormRecords({ patientId }, { formType: 'Scale' }) : [],
    ...types.filter((type) => type !== 'PatientReport').map((type) => loadMeetingRecords(patientId, type)),
  ])
  const records = joined(lists)
  return reports && records && { counts: counted.data ?? {}, reports, records }
}
