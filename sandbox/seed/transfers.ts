import type { SynchroConfig, TransferStatus, TransferType } from '@/features/transfers/api'
import { table } from '../world'
import { daysAgo } from './dates'
import { PATIENT, teamPatientId } from './patients'
import { TEAM, teamNameOf } from './teams'

/** The ids of the seeded transfers of patients. */
export const TRANSFER = {
  /** A transfer of three patients, who wait to join the main team. */
  toTeam: 'transfer-to-team',
  /** A transfer of one patient, who waits for the first doctor to name a team. */
  toDoctor: 'transfer-to-doctor',
  /** A transfer of two patients, one refused and one lapsed, from a team that has been renamed since. */
  ended: 'transfer-ended',
  /** A transfer by the first doctor, between two teams of their own. */
  done: 'transfer-done',
} as const

export interface TransferredPatient {
  id: string
  patientId: string
  teamPatientId: string
  status: TransferStatus
  auditResult?: string
}

export interface StoredTransfer {
  id: string
  transferType: TransferType
  applicantUserId: string
  fromTeamId: string
  /** The receiving team. A transfer to a doctor has none until that doctor accepts patients and names it. */
  toTeamId?: string
  toTeamUserId?: string
  fromTeamName?: string
  toTeamName?: string
  reason?: string
  synchroConfigs: SynchroConfig[]
  /** The text that the patients get when they move. */
  notice?: string
  createdAt: number
  entries: TransferredPatient[]
}

type Line = [patientId: string, status: TransferStatus, auditResult?: string]

export const transfersIn = table((world): StoredTransfer[] => {
  const filed = (
    head: Omit<StoredTransfer, 'entries' | 'transferType'>,
    ...lines: Line[]
  ): StoredTransfer => ({
    transferType: head.toTeamUserId ? 'PHYSICIAN' : 'TEAM',
    fromTeamName: teamNameOf(world, head.fromTeamId),
    toTeamName: teamNameOf(world, head.toTeamId),
    ...head,
    entries: lines.map(([patientId, status, auditResult]) => ({
      id: `${patientId}-of-${head.id}`,
      patientId,
      status,
      auditResult,
      teamPatientId: teamPatientId(patientId, head.fromTeamId),
    })),
  })

  return [
    filed(
      {
        id: TRANSFER.toTeam,
        applicantUserId: 'colleague-2',
        createdAt: daysAgo(1, '16:40'),
        fromTeamId: TEAM.outside,
        toTeamId: TEAM.main,
        reason: '放疗已结束，转回内科继续全身治疗。',
        synchroConfigs: ['ManagementPlan', 'PatientTag', 'Remark'],
      },
      ['patient-47', 'Submit'],
      ['patient-48', 'Submit'],
      ['patient-49', 'Submit'],
    ),
    filed(
      {
        id: TRANSFER.toDoctor,
        applicantUserId: 'colleague-1',
        createdAt: daysAgo(2, '11:05'),
        fromTeamId: TEAM.joined,
        toTeamUserId: 'doctor',
        reason: '术后恢复良好，请接续辅助治疗。',
        synchroConfigs: ['ImRecord'],
      },
      ['patient-44', 'Submit'],
    ),
    filed(
      {
        id: TRANSFER.ended,
        applicantUserId: 'colleague-7',
        createdAt: daysAgo(3, '09:20'),
        fromTeamId: TEAM.noRole,
        fromTeamName: '肝癌介入随访组',
        toTeamId: TEAM.digestive,
        synchroConfigs: [],
      },
      ['patient-45', 'Rejected', '介入治疗尚未结束，请疗程结束后再转入。'],
      ['patient-46', 'Invalid', '患者选择留在原团队'],
    ),
    filed(
      {
        id: TRANSFER.done,
        applicantUserId: 'doctor',
        createdAt: daysAgo(30, '08:10'),
        fromTeamId: TEAM.main,
        toTeamId: TEAM.paid,
        reason: '进入内分泌治疗阶段，转专病随访。',
        synchroConfigs: ['Remark', 'ImRecord'],
      },
      [PATIENT.transferred, 'Audited'],
    ),
  ]
})
