import type { InquiryStatus } from '@/features/orders/api'
import type { IllnessDescription, MedicalAdvice } from '@/features/prescriptions/api'
import { table, type World } from '../world'
import { daysAgo, minutesAgo } from './dates'
import { diagnosisId } from './formulary'
import { withOrderNumbers, type StoredOrder } from './orders'
import { PATIENT } from './patients'
import { reportSheet } from './pictures'
import { allergiesOf, pastDiseasesOf, reportPicturesOf } from './records'
import { TEAM } from './teams'

/** The seeded personal inquiries, all in `TEAM.personal`. */
export const INQUIRY = {
  /** An inquiry of `PATIENT.newcomer`: paid, not yet accepted; five pictures. */
  waiting: 'inquiry-waiting',
  /** An inquiry of `PATIENT.stomach`: accepted, two rounds of questions and answers so far. */
  begun: 'inquiry-begun',
  /** An inquiry of `PATIENT.lung`: five rounds done, so the outpatient record can be written. */
  ready: 'inquiry-ready',
  /** An inquiry of `PATIENT.bowel`: record written, prescription refused by the pharmacist. */
  refused: 'inquiry-refused',
  /** An inquiry of `PATIENT.breast`: ended, with its record and a dispensed prescription. */
  done: 'inquiry-done',
  /** An inquiry of `PATIENT.lung`: ended months ago; its prescription was refused once, then dispensed. */
  refill: 'inquiry-refill',
  cancelled: 'inquiry-cancelled',
  expired: 'inquiry-expired',
} as const

export interface StoredInquiry extends StoredOrder {
  status: InquiryStatus
  description: IllnessDescription
  /** The number of exchanges between patient and doctor so far. */
  rounds: number
  advice?: MedicalAdvice
  /** Whether the doctor has signed the outpatient record. */
  isRecordSigned?: boolean
}

const COMPLAINTS: Record<string, [complaint: string, diagnose: string]> = {
  [PATIENT.newcomer]: [
    '体检发现右肺上叶 8mm 磨玻璃结节，没有咳嗽和胸痛，想请医生看看是否需要手术。',
    '肺结节',
  ],
  [PATIENT.stomach]: ['第六周期化疗后恶心、吃不下饭，一周瘦了两公斤。', '胃恶性肿瘤'],
  [PATIENT.lung]: ['服用奥希替尼后面部和前胸还有皮疹，伴瘙痒，药也快吃完了。', '肺恶性肿瘤'],
  [PATIENT.bowel]: ['化疗后腹泻三天，每天四到五次，没有发热。', '结肠恶性肿瘤'],
  [PATIENT.breast]: ['术后内分泌治疗中，近两周潮热、关节酸痛，需要续方。', '乳腺恶性肿瘤'],
}
const ROUTINE: [string, string] = ['刚做完复查，想请医生看看报告，是否需要调整用药。', '恶性肿瘤治疗后随诊']

const COLUMNS = ['项目', '结果', '参考范围']
const REPORTS = {
  血常规检验报告: [
    COLUMNS,
    ['白细胞', 5.2, '3.5-9.5'],
    ['血红蛋白', 131, '115-150'],
    ['血小板', 208, '125-350'],
  ],
  '胸部 CT 报告': [
    '检查方法：胸部平扫，层厚 1mm。',
    '纵隔未见肿大淋巴结，无胸腔积液。',
    '建议结合临床，定期复查。',
  ],
  肿瘤标志物报告: [COLUMNS, ['CEA', 3.1, '0-5'], ['CA125', 18.4, '0-35'], ['CA19-9', 12.6, '0-37']],
  肝肾功能报告: [COLUMNS, ['谷丙转氨酶', 24, '7-40'], ['总胆红素', 11.8, '0-21'], ['肌酐', 66, '41-81']],
  心电图报告: ['心率：72 次/分', '窦性心律，正常心电图。'],
}

/** What a patient would write when asking for an inquiry. */
export function illnessOf(world: World, patientId: string, pictures = 1): IllnessDescription {
  const [chiefComplaint, diagnose] = COMPLAINTS[patientId] ?? ROUTINE
  return {
    chiefComplaint,
    diagnose,
    pastHistory: pastDiseasesOf(patientId),
    allergicHistory: allergiesOf(patientId),
    pastMedicalHistory: '无肿瘤家族史',
    diseaseAttachment: [
      ...reportPicturesOf(world, patientId),
      ...Object.entries(REPORTS).map(([title, rows]) => reportSheet(world, title, rows)),
    ].slice(0, pictures),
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
      confirmedAt: daysAgo(days, '10:05'),
      endedAt: daysAgo(days, '11:40'),
      rounds: 6,
      ...recorded(patientId),
    })
  return withOrderNumbers('WZ', [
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
    ...[9, 33, 38, 45, 66, 97].map((days, index) =>
      ended(`inquiry-${index + 1}`, `patient-${index + 2}`, days),
    ),
    ended(INQUIRY.refill, PATIENT.lung, 150),
  ])
})
