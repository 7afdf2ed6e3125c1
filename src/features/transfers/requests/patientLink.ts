import { nameAmong } from '@/features/patients/namesOf'
import { linkTo, type LinkQuery } from '@/urls/links'
import type { SynchroConfig, TransferPatient, TransferRequest } from '../api'

export const carries = (transfer: TransferRequest, code: SynchroConfig) =>
  !!transfer.synchroConfigs?.includes(code)

/**
 * The link for a receiver who has not decided yet: the patient in the old team, with only the data that would be
 * transferred.
 */
function receiverView(transfer: TransferRequest, entry: TransferPatient): LinkQuery<'pages/patient/detail'> {
  // The membership is that of the old team. After an accepted transfer it has no row in the new one, so the link has no
  // `id`.
  if (entry.status === 'Audited') return { id: '', teamId: transfer.toTeamId }
  const preview = {
    teamId: transfer.fromTeamId,
    filter: 'transApply',
    showTag: carries(transfer, 'PatientTag'),
  }
  if (entry.status !== 'Submit') return preview
  return {
    ...preview,
    transferId: transfer.id,
    transferPatientId: entry.id,
    showTransferButton: true,
    showRemark: carries(transfer, 'Remark'),
    synchroConfigs: entry.synchroConfigs?.join(','),
    reviewStatus: entry.status,
  }
}

export const patientLink = (transfer: TransferRequest, entry: TransferPatient, isReceiver: boolean) =>
  linkTo('pages/patient/detail', {
    patientId: entry.patientId,
    id: entry.teamPatient?.id ?? '',
    source: 'teamReferral',
    ...(transfer.transferType === 'PHYSICIAN'
      ? { toUserId: transfer.toTeamUserId }
      : { toTeamId: transfer.toTeamId }),
    ...(isReceiver ? receiverView(transfer, entry) : { teamId: transfer.fromTeamId }),
  })

/** The name of the patient about whom the doctor decides. */
export function nameIn({ patientRelModels = [] }: TransferRequest, transferPatientId: string) {
  const patientOf = ({ teamPatient }: TransferPatient) => teamPatient?.patient
  const entry = patientRelModels.find(({ id }) => id === transferPatientId)
  return nameAmong(entry && patientOf(entry), patientRelModels.map(patientOf))
}

/** What a pass does, for its question. */
export const moveOf = (transfer: TransferRequest, transferPatientId: string, teamName = '该团队') =>
  `${nameIn(transfer, transferPatientId)}将转入${teamName}`
