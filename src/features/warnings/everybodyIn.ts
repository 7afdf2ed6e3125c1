import { request } from '@/common/server/httpClient'
import type { TeamPatient } from '@/features/patients/api'
import { namesOf } from '@/features/patients/namesOf'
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
  const rows = [{ patient: reply.data }, ...synced]
  return rows.map((row) => namesOf([row], rows)).join('、')
}
