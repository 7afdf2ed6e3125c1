import type { FollowStatus, InquiryStatus, MdtStatus, ReportDraft } from '@/features/orders/api'
import type { IllnessDescription, MedicalAdvice } from '@/features/prescriptions/api'
import { table, type World } from '../world'
import { daysAgo, daysAhead, minutesAgo } from './dates'
import { diagnosisId } from './formulary'
import { PATIENT, patientsIn, teamPatientsIn } from './patients'
import { reportSheet } from './pictures'
import { membersOf, TEAM } from './teams'

export const HOUR = 3_600_000
export const DAY = 24 * HOUR

/** The seeded personal inquiries, all in `TEAM.personal`. */
export const INQUIRY = {
  /** `PATIENT.newcomer`: paid, not yet accepted; five pictures. */
  waiting: 'inquiry-waiting',
  /** `PATIENT.stomach`: accepted, two rounds so far. */
  begun: 'inquiry-begun',
  /** `PATIENT.lung`: five rounds done, so the outpatient record can be written. */
  ready: 'inquiry-ready',
  /** `PATIENT.bowel`: record written, prescription refused by the pharmacist. */
  refused: 'inquiry-refused',
  /** `PATIENT.breast`: ended, with its record and a dispensed prescription. */
  done: 'inquiry-done',
  cancelled: 'inquiry-cancelled',
  expired: 'inquiry-expired',
} as const

/** The seeded MDT consultations. `doctor` leads them, with `colleague-1` to `-3`, unless said otherwise. */
export const CONSULTATION = {
  booked: 'mdt-booked',
  running: 'mdt-running',
  /** The opinion of `colleague-1` is missing. */
  opinions: 'mdt-opinions',
  /** All opinions are in. */
  report: 'mdt-report',
  /** Led by `colleague-9`; the opinion of `doctor` is missing. */
  joined: 'mdt-joined',
  /** The file exists; `doctor` and `colleague-3` have not signed. */
  signing: 'mdt-signing',
  done: 'mdt-done',
  cancelled: 'mdt-cancelled',
  refunded: 'mdt-refunded',
} as const

/** The seeded follow-up packages. Every other holder of one has `package-<patient id>`. */
export const PACKAGE = {
  /** `PATIENT.bowel`: waits for confirmation. */
  unconfirmed: 'package-unconfirmed',
  /** `PATIENT.breast`: two renewals that wait for confirmation. */
  renewal: 'package-renewal',
  secondRenewal: 'package-second-renewal',
  /** `PATIENT.lung`: a confirmed renewal whose period has not begun. */
  queued: 'package-queued',
  /** `PATIENT.lung`: in service, with overdue messages. */
  running: `package-${PATIENT.lung}`,
  done: 'package-done',
  cancelled: 'package-cancelled',
} as const

export interface StoredOrder {
  id: string
  number: string
  teamId: string
  patientId: string
  /** In fen. */
  fee: number
  paidAt: number
  confirmedAt?: number
  endedAt?: number
  cancelledAt?: number
  cancelReason?: string
}

export interface StoredInquiry extends StoredOrder {
  status: InquiryStatus
  description: IllnessDescription
  /** Exchanges between patient and doctor so far. */
  rounds: number
  advice?: MedicalAdvice
  /** The outpatient record was signed. */
  isRecordSigned?: boolean
}

export interface Consultant {
  userId: string
  isLead: boolean
  /** In fen. */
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
  /** The lead first. */
  doctors: Consultant[]
  report: Partial<Omit<ReportDraft, 'tradeId' | 'consultationOpinion'>>
  isGenerated?: boolean
  isLocked?: boolean
}

export interface StoredPackage extends StoredOrder {
  status: FollowStatus
  days: number
  beginsAt: number
  isRenewal?: boolean
  /** When it is cancelled unless confirmed. */
  confirmBy?: number
  overdueMessages?: number
}

const numbered = <Row>(prefix: string, rows: Row[]) =>
  rows.map((row, index) => ({ ...row, number: `${prefix}${880_201_460_100 + index * 37}` }))

const COMPLAINTS: Record<string, [complaint: string, diagnose: string]> = {
  [PATIENT.newcomer]: [
    '体检发现右肺上叶 8mm 磨玻璃结节，没有咳嗽和胸痛，想请医生看看是否需要手术。',
    '肺结节',
  ],
  [PATIENT.stomach]: ['第三周期化疗后恶心、吃不下饭，一周瘦了两公斤。', '胃恶性肿瘤'],
  [PATIENT.lung]: ['服用奥希替尼后面部和前胸皮疹加重，伴瘙痒，药也快吃完了。', '肺恶性肿瘤'],
  [PATIENT.bowel]: ['化疗后腹泻三天，每天四到五次，没有发热。', '结肠恶性肿瘤'],
  [PATIENT.breast]: ['术后内分泌治疗中，近两周潮热、关节酸痛，需要续方。', '乳腺恶性肿瘤'],
}
const ROUTINE: [string, string] = ['刚做完复查，想请医生看看报告，是否需要调整用药。', '恶性肿瘤治疗后随诊']

/** What a patient would write when asking for an inquiry. */
export function illnessOf(world: World, patientId: string, pictures = 1): IllnessDescription {
  const [chiefComplaint, diagnose] = COMPLAINTS[patientId] ?? ROUTINE
  const titles = ['胸部 CT 报告', '血常规检验报告', '肿瘤标志物报告', '肝肾功能报告', '心电图报告']
  return {
    ...{ chiefComplaint, diagnose, pastHistory: '否认高血压、糖尿病以外的慢性病史', allergicHistory: '无' },
    pastMedicalHistory: '无肿瘤家族史',
    diseaseAttachment: titles
      .slice(0, pictures)
      .map((title) => reportSheet(world, title, ['详见纸质报告。'])),
  }
}

export const inquiriesIn = table((world): StoredInquiry[] => {
  function inquiry(
    id: string,
    patientId: string,
    status: InquiryStatus,
    paidAt: number,
    rest?: Partial<StoredInquiry>,
  ) {
    const description = illnessOf(world, patientId, id === INQUIRY.waiting ? 5 : 2)
    return {
      id,
      patientId,
      status,
      paidAt,
      description,
      teamId: TEAM.personal,
      fee: 10_000,
      rounds: 0,
      ...rest,
    }
  }
  const accepted = (minutes: number, rounds: number) => ({ confirmedAt: minutesAgo(minutes), rounds })
  function recorded(patientId: string) {
    const { diagnose = '', diseaseAttachment: _pictures, ...history } = illnessOf(world, patientId, 0)
    const advice = {
      ...history,
      presentHistory: '治疗期间出现上述症状，一般情况尚可。',
      diagnosisIds: [diagnosisId(diagnose)],
      diagnosisNames: [diagnose],
      dispose: '对症处理，两周后复查；症状加重及时到院就诊。',
    }
    return { advice, isRecordSigned: true }
  }
  const ended = (id: string, patientId: string, days: number) =>
    inquiry(id, patientId, 'DoctorComplete', daysAgo(days, '09:12'), {
      ...{ confirmedAt: daysAgo(days, '10:05'), endedAt: daysAgo(days, '11:40'), rounds: 6 },
      ...recorded(patientId),
    })
  return numbered('WZ', [
    inquiry(INQUIRY.waiting, PATIENT.newcomer, 'Init', minutesAgo(25)),
    inquiry(INQUIRY.begun, PATIENT.stomach, 'Confirm', minutesAgo(70), accepted(45, 2)),
    inquiry(INQUIRY.ready, PATIENT.lung, 'Confirm', minutesAgo(200), accepted(150, 5)),
    inquiry(INQUIRY.refused, PATIENT.bowel, 'Confirm', minutesAgo(400), {
      ...accepted(320, 6),
      ...recorded(PATIENT.bowel),
    }),
    ended(INQUIRY.done, PATIENT.breast, 2),
    inquiry(INQUIRY.cancelled, PATIENT.longName, 'Cancel', daysAgo(3), {
      cancelledAt: daysAgo(3, '09:40'),
      cancelReason: '患者主动取消',
    }),
    inquiry(INQUIRY.expired, 'patient-1', 'AutoCancel', daysAgo(6), {
      cancelledAt: daysAgo(5),
      cancelReason: '医生超时未接诊',
    }),
    ...[9, 33, 38, 45, 66, 97, 130].map((days, index) =>
      ended(`inquiry-${index + 1}`, `patient-${index + 2}`, days),
    ),
  ])
})

const CASES = {
  [TEAM.mdt]: {
    presentIllness: '确诊肺腺癌，近期复查提示原发灶较前增大，偶有干咳。',
    treatmentProcess: '一线治疗后曾达部分缓解。否认手术及输血史。',
    inspection: '胸部增强 CT：右肺病灶 3.2cm×2.6cm，纵隔淋巴结肿大。CEA 18.6 ng/mL。',
    diagnosis: '右肺腺癌，局部进展',
    treatmentPlan: '维持原方案，对症支持。',
  },
  [TEAM.mdtJoined]: {
    presentIllness: '结肠癌肝转移，一线化疗 8 周期后肝内病灶增大。',
    treatmentProcess: '原发灶切除术后，奥沙利铂联合氟尿嘧啶类化疗。',
    inspection: '腹部增强 MRI：肝右叶多发转移灶，最大 4.1cm。CEA 86 ng/mL。',
    diagnosis: '结肠腺癌肝转移，IV 期',
    treatmentPlan: '拟更换二线方案。',
  },
}
const OPINIONS = [
  '目前不具备根治性手术条件，建议先行全身治疗，两周期后再评估。',
  '进展病灶局限，可考虑立体定向放疗，注意保护周围器官。',
  '影像符合局部进展，建议补充头颅增强 MRI 与骨扫描。',
]
const SUMMARY = {
  consultationDiagnosis: '右肺腺癌，寡进展。',
  consultationTreatmentPlan: '继续全身治疗，对进展病灶行局部放疗，8 周后复查。',
  patientIsJoin: true,
}

interface Progress extends Partial<StoredConsultation> {
  teamId?: keyof typeof CASES
  /** Who has not yet written an opinion, or signed. Without the list, nobody has. */
  owesOpinion?: string[]
  owesSignature?: string[]
}

export const consultationsIn = table((world): StoredConsultation[] => {
  function booking(id: string, patientId: string, status: MdtStatus, startsAt: number, progress?: Progress) {
    const { teamId = TEAM.mdt, owesOpinion, owesSignature, ...rest } = progress ?? {}
    const doctors = membersOf(world, teamId).map(({ userId = '', role, receptionAmountYuan = 0 }, index) => ({
      ...{ userId, isLead: role.includes('Admin'), share: receptionAmountYuan * 100 },
      ...(index > 0 &&
        owesOpinion?.includes(userId) === false && {
          opinion: OPINIONS[index - 1],
          opinionAt: startsAt + HOUR,
        }),
      ...(owesSignature?.includes(userId) === false && { signedAt: startsAt + 3 * HOUR }),
    }))
    return {
      ...{ id, patientId, status, startsAt, teamId, doctors, paidAt: startsAt - 3 * DAY },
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
  return numbered('HZ', [
    booking(CONSULTATION.booked, PATIENT.lung, 'ToBeServered', daysAhead(1, '15:00'), {
      recommenderId: 'member',
    }),
    booking(CONSULTATION.running, PATIENT.longName, 'InServer', minutesAgo(10)),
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

/** How long a doctor has to confirm a package. */
const CONFIRM_WITHIN = DAY

export const packagesIn = table((world): StoredPackage[] => {
  function bought(
    id: string,
    patientId: string,
    status: FollowStatus,
    beginsAt: number,
    rest?: Partial<StoredPackage>,
  ) {
    const teamId = teamPatientsIn(world).find((row) => row.patientId === patientId)?.teamId ?? TEAM.paid
    return {
      id,
      patientId,
      status,
      beginsAt,
      teamId,
      days: 90,
      fee: 59_700,
      paidAt: beginsAt - HOUR,
      ...rest,
    }
  }
  const unconfirmed = (minutes: number, isRenewal = false) => ({
    isRenewal,
    paidAt: minutesAgo(minutes),
    confirmBy: minutesAgo(minutes) + CONFIRM_WITHIN,
  })
  const running = patientsIn(world).flatMap(({ id, expirationDay }) => {
    if (!expirationDay) return []
    const beginsAt = daysAgo(89 - expirationDay)
    const overdueMessages = id === PATIENT.lung ? 2 : 0
    return bought(`package-${id}`, id, 'InServer', beginsAt, { confirmedAt: beginsAt, overdueMessages })
  })
  return numbered('SF', [
    bought(PACKAGE.unconfirmed, PATIENT.bowel, 'ToBeServered', Date.now(), unconfirmed(40)),
    bought(PACKAGE.renewal, PATIENT.breast, 'ToBeServered', daysAhead(6), unconfirmed(95, true)),
    bought(PACKAGE.secondRenewal, PATIENT.breast, 'ToBeServered', daysAhead(96), unconfirmed(90, true)),
    bought(PACKAGE.queued, PATIENT.lung, 'WaitService', daysAhead(87), {
      isRenewal: true,
      paidAt: daysAgo(1),
    }),
    ...running,
    bought(PACKAGE.done, PATIENT.stomach, 'Completed', daysAgo(125), {
      confirmedAt: daysAgo(125),
      endedAt: daysAgo(36, '23:59'),
    }),
    bought(PACKAGE.cancelled, PATIENT.longName, 'Cancel', daysAgo(2), {
      cancelledAt: daysAgo(2, '11:00'),
      cancelReason: '患者已转往当地医院随访',
    }),
  ])
})
