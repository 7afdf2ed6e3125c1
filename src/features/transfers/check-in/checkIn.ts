import { request } from '@/common/httpClient'
import type { Tone } from '@/components/tone'
import { msg } from '@/runtime/toast'
import type { CheckInStatus, TeamPatientAudit } from '../api'

/** `from` tells the patient's page which tab it was opened from. */
export const CHECK_IN_TABS: { name: string; value: CheckInStatus; tone: Tone; from: string }[] = [
  { name: '待审核', value: 'Init', tone: 'warning', from: 'requestList' },
  { name: '已通过', value: 'Bind', tone: 'success', from: '' },
  { name: '已拒绝', value: 'Rejected', tone: 'danger', from: 'rejectList' },
]

/** Resolves with whether the server took the audit. */
export async function auditCheckIns(teamPatientAudit: TeamPatientAudit) {
  const showLoading = teamPatientAudit.auditStatus === 'Bind'
  const { success } = await request('/team/patient/request/audit', { teamPatientAudit }, { showLoading })
  if (success) msg('审核成功')
  return success
}
