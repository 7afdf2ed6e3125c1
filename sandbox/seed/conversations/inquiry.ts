import type { MsgType } from '@/features/chat/kinds'
import { patientView } from '../../patients'
import type { World } from '../../world'
import { minutesAgo } from '../dates'
import { inquiriesIn, type StoredInquiry } from '../inquiries'
import { prescriptionsIn, type StoredPrescription } from '../prescriptions'
import type { Room } from '../rooms'
import { says, sends, systemSends, type Line, type Scene } from './lines'

/** The chat card with which an inquiry opens. */
export function inquiryCard(world: World, { id, patientId, description }: StoredInquiry): Line {
  const { name, sex, age } = patientView(world, patientId)
  return sends('patient', 'Inquiry', '', { trade: { id, ...description, patientInfo: { name, sex, age } } })
}

const ROUNDS = [
  ['您好，这种情况有多久了？', '大概一周了。'],
  ['有没有发热，或者别的不舒服？', '没有发热，就是有点乏力。'],
  ['目前在吃哪些药？', '一直按您上次开的吃，没有加别的。'],
  ['最近一次复查是什么时候？', '上个月，报告已经传上来了。'],
  ['报告看到了，问题不大，先对症处理。', '好的，需要注意什么吗？'],
  ['清淡饮食，两周后复查，加重随时来院。', '谢谢医生。'],
] as const

const CARD_KINDS: Record<string, MsgType | undefined> = {
  Submit: 'PrescriptionSigned',
  AuditPassSign: 'PrescriptionAuditPassSign',
  DispensedSign: 'PrescriptionAuditPass',
}

/** The chat card that shows the status of a signed prescription. */
export function prescriptionCard(prescription: StoredPrescription): Line {
  const { id: prescriptionId, status, doctorId, patientId, picture, rejectReason } = prescription
  return sends(doctorId, CARD_KINDS[status] ?? 'PrescriptionAuditReject', '', {
    prescriptionId,
    rejectReason,
    prescriptionPngOssUrl: picture,
    patient: { id: patientId },
    trade: { prescription: { posterUrl: picture } },
  })
}

/** The seeded messages of an inquiry's chat. Later changes of the inquiry post their own messages. */
export function inquiryConversation(world: World, room: Room) {
  const seeded = (moment?: number) => (moment && moment < minutesAgo(5) ? moment : undefined)
  const inquiry = inquiriesIn(world).find(
    ({ teamId, patientId, paidAt }) =>
      teamId === room.teamId && patientId === room.patientId && seeded(paidAt),
  )
  if (!inquiry) return undefined
  const { id, status, rounds, paidAt } = inquiry
  const [confirmedAt, endedAt, cancelledAt] = [inquiry.confirmedAt, inquiry.endedAt, inquiry.cancelledAt].map(
    seeded,
  )
  const talk = ROUNDS.slice(0, confirmedAt ? rounds : 0).flatMap(([question, answer], index) => [
    says('doctor', question, { beginInquiry: index === 0 }),
    says('patient', answer),
  ])
  const lines = [
    inquiryCard(world, inquiry),
    ...talk,
    ...prescriptionsIn(world)
      .filter(({ tradeId, createdAt }) => tradeId === id && seeded(createdAt))
      .map(prescriptionCard),
    ...(endedAt ? [systemSends('InquiryEnd', '问诊结束')] : []),
    ...(cancelledAt ? [systemSends('InquiryMpCancel', '本次问诊已取消')] : []),
  ]
  const scenes: Scene[] = [[0, lines.map((line) => ({ ...line, trade: { id, status } }))]]
  return { scenes, end: endedAt ?? cancelledAt ?? (confirmedAt ?? paidAt) + talk.length * 120_000 }
}
