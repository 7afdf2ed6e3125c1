import { nameAmong } from '@/features/patients/namesOf'
import { linkTo, type LinkQuery } from '@/urls/links'
import type { SynchroConfig, TransferPatient, TransferRequest } from '../api'

export const carries = (transfer: TransferRequest, code: SynchroConfig) =>
  !!transfer.synchroConfigs?.includes(code)

/** A receiver sees a patient in the giving team, and only what goes along, until the patient is passed. */
function receiverView(transfer: TransferRequest, entry: TransferPatient): LinkQuery<'pages/patient/detail'> {
  // The entry's membership is that of the giving team, and finds no row in the receiving one.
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

/** Whom an audit is about. */
export function nameIn({ patientRelModels = [] }: TransferRequest, transferPatientId: string) {
  const patientOf = ({ teamPatient }: TransferPatient) => teamPatient?.patient
  const entry = patientRelModels.find(({ id }) => id === transferPatientId)
  return nameAmong(entry && patientOf(entry), patientRelModels.map(patientOf))
}

/** What a pass does, for its question. */
export const moveOf = (transfer: TransferRequest, transferPatientId: string, teamName = '该团队') =>
  `${nameIn(transfer, transferPatientId)}将转入${teamName}`
