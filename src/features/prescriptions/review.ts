import type { UserRole } from '@/common/user'
import type { Tone } from '@/components/tone'
import type { ListedPrescription, Prescription, PrescriptionStatus } from './api'

type ByStatus<Value> = Partial<Record<PrescriptionStatus, Value>>

interface Standing {
  text: string
  tone?: Tone
}

const WAITING: Standing = { text: '待审核', tone: 'warning' }
const PASSED: Standing = { text: '已通过', tone: 'success' }
const REFUSED: Standing = { text: '已拒绝', tone: 'danger' }
const FOR_ALL: ByStatus<Standing> = { Init: { text: '待签名' }, DispensedSign: PASSED }

interface Review {
  /** The status in which it is this role's turn. */
  awaits: PrescriptionStatus
  refusal: PrescriptionStatus
  notice: string
  standings: ByStatus<Standing>
}

const REVIEWS: Partial<Record<UserRole, Review>> = {
  Pharmacist: {
    awaits: 'Submit',
    refusal: 'AuditReject',
    notice: '待审核：初审药师核对中',
    standings: {
      Submit: WAITING,
      AuditReject: REFUSED,
      Dispensed: REFUSED,
      AuditPass: PASSED,
      AuditPassSign: PASSED,
      DispenseReject: PASSED,
    },
  },
  Dispense: {
    awaits: 'AuditPassSign',
    refusal: 'DispenseReject',
    notice: '待审核：复审药师核对中',
    standings: { AuditPass: WAITING, AuditPassSign: WAITING, DispenseReject: REFUSED },
  },
}

export const isRefused = ({ status }: Partial<Prescription> = {}) =>
  status === 'AuditReject' || status === 'DispenseReject'

/** The review that this role may give now, if any. */
export const dueReview = (role: UserRole, { status }: Partial<Prescription> = {}) =>
  status && REVIEWS[role]?.awaits === status ? REVIEWS[role] : undefined

export const standingOf = (role: UserRole, { status }: Prescription): Standing =>
  (status && (REVIEWS[role]?.standings[status] ?? FOR_ALL[status])) ?? { text: '未知' }

export function cardRows(role: UserRole, row: ListedPrescription) {
  const isIn = (...statuses: (PrescriptionStatus | undefined)[]) =>
    !!row.status && statuses.includes(row.status)
  const isReviewedTwice = isIn('DispenseReject', 'DispensedSign')
  return [
    { label: '处方单号：', value: row.outTradeNo, shown: true },
    { label: '开方医生：', value: row.physicianName, shown: true },
    { label: '开方时间：', value: row.createTime, shown: true },
    {
      label: '初审药师：',
      value: row.approvedByName,
      shown: isReviewedTwice || isIn('AuditPassSign', 'AuditReject'),
    },
    { label: '复审药师：', value: row.dispensedByName, shown: isReviewedTwice && role === 'Dispense' },
    { label: '拒绝原因：', value: row.rejectReason, shown: isIn(REVIEWS[role]?.refusal) },
  ].filter(({ shown }) => shown)
}

/** How a prescription is shown. Without a picture it is drawn from its lines, so that nobody reviews a blank. */
export function viewOf(role: UserRole, mayPrescribe: boolean, prescription?: Prescription) {
  const showsPicture = role === 'Doctor' ? !isRefused(prescription) : role in REVIEWS
  if (showsPicture && prescription?.posterUrl) return 'picture'
  const isOpen = !prescription || prescription.status === 'Init' || isRefused(prescription)
  return mayPrescribe && isOpen ? 'form' : 'readOnly'
}
