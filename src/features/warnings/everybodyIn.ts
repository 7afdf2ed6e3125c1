import { request } from '@/common/server/httpClient'
import type { TeamPatient } from '@/features/patients/api'
import { nameOf } from '@/features/patients/namesOf'
import type { EarlyWarningSetting } from './api'

/**
 * The names of all patients to whom a warning limit applies: the one for whom it was made, and those under "同步患者".
 * Undefined if the server refuses.
 */
export async function everybodyIn(
  { patientId = '', teamId }: EarlyWarningSetting,
  synced: readonly TeamPatient[],
) {
  const reply = await request('/patient/get', { id: patientId, teamId })
  if (!reply.success) return undefined
  return [reply.data, ...synced.map(({ patient }) => patient)].map((patient) => nameOf(patient)).join('、')
}
