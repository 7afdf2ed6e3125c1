import { nameOf } from '@/features/patients/namesOf'
import { linkTo, type LinkQuery } from '@/urls/links'
import type { SynchroConfig, TransferPatient, TransferRequest } from '../api'

export const carriesData = (transfer: TransferRequest, code: SynchroConfig) =>
  !!transfer.synchroConfigs?.includes(code)

/**
 * The link for a receiver who has not decided yet: the patient in the old team, with only the data that would be
 * transferred.
 */
function receiverView(transfer: TransferRequest, entry: TransferPatient): LinkQuery<'pages/patient/detail'> {
  // An accepted patient opens in the new team. The link has no `id`, since the transfer only knows the patient's
  // membership in the old team.
  if (entry.status === 'Audited') return { id: '', teamId: transfer.toTeamId }
  const preview = {
    teamId: transfer.fromTeamId,
    filter: 'transApply',
    showTag: carriesData(transfer, 'PatientTag'),
  }
  if (entry.status !== 'Submit') return preview
  return {
    ...preview,
    transferId: transfer.id,
    transferPatientId: entry.id,
    showTransferButton: true,
    showRemark: carriesData(transfer, 'Remark'),
    synchroConfigs: entry.synchroConfigs?.join(','),
    reviewStatus: entry.status,
  }
}

/**
 * The link to the page of a patient in a transfer request. The doctor who is to take the patient gets other data there
 * than the one who gives the patient away.
 */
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
  return nameOf(patientRelModels.find(({ id }) => id === transferPatientId)?.teamPatient?.patient)
}

/** The sentence that says which patient goes to which team if the transfer is accepted. */
export const moveOf = (transfer: TransferRequest, transferPatientId: string, teamName = '该团队') =>
  `${nameIn(transfer, transferPatientId)}将转入${teamName}`
