import type { MdtStatus, ReportDraft } from '@/features/orders/api'
import { table } from '../world'
import { DAY, daysAgo, daysAhead, HOUR, minutesAgo } from './dates'
import { withOrderNumbers, type StoredOrder } from './orders'
import { PATIENT } from './patients'
import { membersOf, TEAM } from './teams'

/** The seeded MDT consultations. `doctor` leads them, with `colleague-1` to `-3`, unless said otherwise. */
export const CONSULTATION = {
  booked: 'mdt-booked',
  running: 'mdt-running',
  /** A consultation in which the opinion of `colleague-1` is missing. */
  opinions: 'mdt-opinions',
  /** A consultation for which all doctors have given their opinions. */
  report: 'mdt-report',
  /** A consultation led by `colleague-9`, in which the opinion of `doctor` is missing. */
  joined: 'mdt-joined',
  /** A consultation whose report is a file already, which `doctor` and `colleague-3` have not signed. */
  signing: 'mdt-signing',
  done: 'mdt-done',
  cancelled: 'mdt-cancelled',
  refunded: 'mdt-refunded',
} as const

export interface Consultant {
  userId: string
  isLead: boolean
  /** The doctor's share of the consultation's fee, in fen. */
  share: number
  opinion?: string
  opinionAt?: number
  signedAt?: number
}

export interface StoredConsultation extends StoredOrder {
  status: MdtStatus
  startsAt: number
  description: string
  recommenderId?: string
  /** The doctors of the consultation, the lead first. */
  doctors: Consultant[]
  report: Partial<Omit<ReportDraft, 'tradeId' | 'consultationOpinion'>>
  isGenerated?: boolean
  isLocked?: boolean
}

const CASES = {
  [TEAM.mdt]: {
    presentIllness: '确诊肺腺癌，治疗后病灶缩小，近期复查稳定，偶有干咳。',
    treatmentProcess: '一线治疗达部分缓解。否认输血史。',
    inspection: '胸部增强 CT：右肺病灶最大径 1.6cm，与前相仿，未见新发病灶。CEA 4.1 ng/mL。',
    diagnosis: '右肺腺癌，治疗后稳定',
    treatmentPlan: '维持原方案，评估残留病灶是否需要局部治疗。',
  },
  [TEAM.mdtJoined]: {
    presentIllness: '结肠癌肝转移，一线化疗 6 周期并维持治疗后肝内病灶增大。',
    treatmentProcess: '原发灶切除术后，奥沙利铂联合氟尿嘧啶类化疗。',
    inspection: '腹部增强 MRI：肝右叶多发转移灶，最大 3.6cm。CEA 112 ng/mL。',
    diagnosis: '结肠腺癌肝转移，IV 期',
    treatmentPlan: '拟更换二线方案。',
  },
}
const OPINIONS = [
  '目前不具备根治性手术条件，建议继续全身治疗，两个月后再评估。',
  '残留病灶局限，可考虑立体定向放疗，注意保护周围器官。',
  '影像未见进展，建议补充头颅增强 MRI 与骨扫描。',
]
const SUMMARY = {
  consultationDiagnosis: '右肺腺癌，部分缓解后稳定。',
  consultationTreatmentPlan: '继续全身治疗，对残留病灶行局部放疗，8 周后复查。',
  patientIsJoin: true,
}

interface Progress extends Partial<StoredConsultation> {
  teamId?: keyof typeof CASES
  /** The doctors whose opinion, or whose signature, is missing. Without the list, all are missing. */
  owesOpinion?: string[]
  owesSignature?: string[]
}

export const consultationsIn = table((world): StoredConsultation[] => {
  function booking(id: string, patientId: string, status: MdtStatus, startsAt: number, progress?: Progress) {
    const { teamId = TEAM.mdt, owesOpinion, owesSignature, ...rest } = progress ?? {}
    const doctors = membersOf(world, teamId).map(({ userId = '', role, receptionAmountYuan = 0 }, index) => ({
      userId,
      isLead: role.includes('Admin'),
      share: receptionAmountYuan * 100,
      ...(index > 0 &&
        owesOpinion?.includes(userId) === false && {
          opinion: OPINIONS[index - 1],
          opinionAt: startsAt + HOUR,
        }),
      ...(owesSignature?.includes(userId) === false && { signedAt: startsAt + 3 * HOUR }),
    }))
    return {
      id,
      patientId,
      status,
      startsAt,
      teamId,
      doctors,
      paidAt: startsAt - 3 * DAY,
      fee: doctors.reduce((sum, { share }) => sum + share, 0),
      description: `${CASES[teamId].presentIllness}希望多学科专家评估下一步治疗。`,
      report: { ...CASES[teamId], ...(owesSignature && SUMMARY) },
      isGenerated: !!owesSignature,
      ...rest,
    }
  }
  const finished = (days: number) => ({ owesOpinion: [], owesSignature: [], endedAt: daysAgo(days, '18:00') })
  const cancelled = (days: number) => ({ cancelledAt: daysAgo(days, '10:30') })
  const yesterday = (time: string) => daysAgo(1, time)
  // Keeps the running consultation on today's schedule, also just after midnight.
  const justNow = Math.max(minutesAgo(10), daysAgo(0, '00:00'))
  return withOrderNumbers('HZ', [
    booking(CONSULTATION.booked, PATIENT.lung, 'ToBeServered', daysAhead(1, '15:00'), {
      recommenderId: 'member',
    }),
    booking(CONSULTATION.running, PATIENT.longName, 'InServer', justNow),
    booking(CONSULTATION.opinions, 'patient-1', 'WaitFillInReport', yesterday('16:00'), {
      owesOpinion: ['colleague-1'],
    }),
    booking(CONSULTATION.report, 'patient-2', 'WaitFillInReport', yesterday('15:00'), { owesOpinion: [] }),
    booking(CONSULTATION.joined, PATIENT.bowel, 'WaitFillInReport', yesterday('14:00'), {
      teamId: TEAM.mdtJoined,
      owesOpinion: ['doctor'],
      recommenderId: 'doctor',
    }),
    booking(CONSULTATION.signing, 'patient-3', 'WaitFillInReport', daysAgo(2, '15:00'), {
      owesOpinion: [],
      owesSignature: ['doctor', 'colleague-3'],
    }),
    booking(CONSULTATION.cancelled, 'patient-4', 'CustomCancelled', daysAgo(8, '15:00'), cancelled(9)),
    booking(CONSULTATION.done, PATIENT.lung, 'Completed', daysAgo(35, '15:00'), finished(35)),
    booking(CONSULTATION.refunded, PATIENT.joined, 'CompletedAndCustomCancelled', daysAgo(42, '15:00'), {
      ...finished(42),
      ...cancelled(40),
    }),
  ])
})
