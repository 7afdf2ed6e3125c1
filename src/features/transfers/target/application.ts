import { onUnmounted } from 'vue'
import { parseJson } from '@/common/json'
import { storage } from '@/common/storage'
import type { Team } from '@/common/team'
import type { TeamPatient } from '@/features/patients/api'
import { linkTo } from '@/urls/links'
import type { Query } from '@/urls/useQuery'
import type { SynchroConfig, TransferRoute } from '../api'

/** The kinds of data that can be transferred along with a patient, in the order in which they are shown and sent. */
export const SYNCHRO_CONFIGS: { label: string; value: SynchroConfig }[] = [
  { label: '管理计划', value: 'ManagementPlan' },
  { label: '患者标签', value: 'PatientTag' },
  { label: '患者备注', value: 'Remark' },
  { label: '自定义预警', value: 'EarlyWarningSetting' },
  { label: '聊天记录', value: 'ImRecord' },
]

/** The patients whom the screen that started the transfer has stored. */
export const leavingPatients = () => parseJson<TeamPatient[]>(storage.get('teamPatients')) ?? []

/** The patient whom the transfer is about. Undefined if there are several. */
export const onlyPatient = (rows: readonly TeamPatient[]) =>
  rows.length === 1 ? rows[0]?.patient : undefined

/**
 * Removes the stored patients of a transfer when the current page closes. The page on which the new team or doctor is
 * chosen calls this, since closing that page ends the transfer.
 */
export const forgetPatientsWithPage = () => onUnmounted(() => storage.remove('teamPatients'))

export const confirmationAddress = ({ id: teamId }: Team, fromTeamId?: string) =>
  linkTo('pages/patient/manage/team/confirm', { teamId, fromTeamId, transferType: 'TEAM' })

/** From which team the patients go to which team or doctor, read from the address of the confirmation page. */
export function routeOf(query: Query<'pages/patient/manage/team/confirm'>): TransferRoute {
  const { transferType, fromTeamId, doctorId, teamId } = query
  return transferType === 'PHYSICIAN'
    ? { fromTeamId, transferType, toTeamUserId: doctorId }
    : { fromTeamId, transferType: 'TEAM', toTeamId: teamId }
}

export function applicationFault(route: TransferRoute, patients: readonly TeamPatient[]) {
  if (!patients.length) return '请先选择患者'
  if (route.toTeamId || route.toTeamUserId) return undefined
  return route.transferType === 'PHYSICIAN' ? '请先选择医生' : '请先选择团队'
}
