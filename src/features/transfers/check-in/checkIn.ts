import { request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import type { Tone } from '@/components/tone'
import { isUnchanged } from '@/composables/unchanged'
import type { Screen } from '@/composables/useScreen'
import type { CheckInStatus, TeamPatientAudit } from '../api'

/**
 * The tabs of the check-in list: waiting, accepted, refused. `from` tells the patient's page from which tab it was
 * opened.
 */
export const CHECK_IN_TABS: { name: string; value: CheckInStatus; tone: Tone; from: string }[] = [
  { name: '待审核', value: 'Init', tone: 'warning', from: 'requestList' },
  { name: '已通过', value: 'Bind', tone: 'success', from: '' },
  { name: '已拒绝', value: 'Rejected', tone: 'danger', from: 'rejectList' },
]

async function readStatus(id: string) {
  const reply = await request('/team/patient/get', { id })
  return reply.success && reply.data?.status
}

/**
 * Accepts or refuses check-ins. Nothing is sent if one of them no longer waits for a decision. Resolves with whether
 * the server has accepted the call.
 */
export async function auditCheckIns(
  teamPatientAudit: TeamPatientAudit,
  { tellDone }: Pick<Screen, 'tellDone'>,
) {
  const { teamPatientIds } = teamPatientAudit
  const areWaiting = await Promise.all(teamPatientIds.map((id) => isUnchanged('Init', readStatus(id))))
  if (!areWaiting.every(Boolean)) return false
  const showLoading = teamPatientAudit.auditStatus === 'Bind'
  const { success } = await write('/team/patient/request/audit', { teamPatientAudit }, { showLoading })
  if (success) tellDone('审核成功')
  return success
}
