import { momentText } from '@/common/dates'
import type { UserRole } from '@/common/user'
import { STATUS_TO_SIGN } from '@/store/signing/sending'
import { unsentSignature } from '@/store/signing/signatures'
import type { ListedPrescription, Prescription, PrescriptionStatus } from './api'
import { UNSENT, type StateLabel } from './progress'

type ByStatus<Value> = Partial<Record<PrescriptionStatus, Value>>

const WAITING: StateLabel = { text: '待审核', tone: 'warning' }
const PASSED: StateLabel = { text: '已通过', tone: 'success' }
const REFUSED: StateLabel = { text: '已拒绝', tone: 'danger' }
const FOR_ALL: ByStatus<StateLabel> = { Init: { text: '待签名' }, DispensedSign: PASSED }

interface Review {
  refusal: PrescriptionStatus
  notice: string
  standings: ByStatus<StateLabel>
}

const REVIEWS: Partial<Record<UserRole, Review>> = {
  Pharmacist: {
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
    refusal: 'DispenseReject',
    notice: '待审核：复审药师核对中',
    standings: { AuditPass: WAITING, AuditPassSign: WAITING, DispenseReject: REFUSED },
  },
}

export const isRefused = ({ status }: Partial<Prescription> = {}) =>
  status === 'AuditReject' || status === 'DispenseReject'

/** The review of a prescription that a user in this role may give now, if any. */
export const dueReview = (role: UserRole, { status }: Partial<Prescription> = {}) =>
  status && STATUS_TO_SIGN[role] === status ? REVIEWS[role] : undefined

/** The user's signature under a prescription for which the server still waits. */
export function awaitedSignature(role: UserRole, { id, tradeId, status }: Partial<Prescription> = {}) {
  const signature = status && STATUS_TO_SIGN[role] === status && unsentSignature(tradeId || id)
  return signature && signature.prescriptionId === id ? signature : undefined
}

export function stateForReviewer(role: UserRole, prescription: Prescription): StateLabel {
  if (awaitedSignature(role, prescription)) return UNSENT
  const { status } = prescription
  return (status && (REVIEWS[role]?.standings[status] ?? FOR_ALL[status])) ?? { text: '未知' }
}

export function cardRows(role: UserRole, row: ListedPrescription) {
  const isIn = (...statuses: (PrescriptionStatus | undefined)[]) =>
    !!row.status && statuses.includes(row.status)
  const isReviewedTwice = isIn('DispenseReject', 'DispensedSign')
  return [
    { label: '处方单号：', value: row.outTradeNo, shown: true },
    { label: '开方医生：', value: row.physicianName, shown: true },
    { label: '开方时间：', value: momentText(row.createTime), shown: true },
    {
      label: '初审药师：',
      value: row.approvedByName,
      shown: isReviewedTwice || isIn('AuditPassSign', 'AuditReject'),
    },
    { label: '复审药师：', value: row.dispensedByName, shown: isReviewedTwice && role === 'Dispense' },
    { label: '拒绝原因：', value: row.rejectReason, shown: isIn(REVIEWS[role]?.refusal) },
  ].filter(({ shown }) => shown)
}

/**
 * Whether a prescription opens as a form, as its picture, or read-only, drawn from its lines.
 * `isClosed`: its inquiry has ended, or the patient has died.
 */
export function viewOf(role: UserRole, mayPrescribe: boolean, prescription?: Prescription, isClosed = false) {
  const isOpen = !isClosed && (!prescription || prescription.status === 'Init' || isRefused(prescription))
  // A signed prescription whose signature has not gone out can still be corrected, though its picture may exist
  // already.
  if (mayPrescribe && isOpen) return 'form'
  const showsPicture = role === 'Doctor' ? !isOpen || !isRefused(prescription) : role in REVIEWS
  return showsPicture && prescription?.posterUrl ? 'picture' : 'readOnly'
}
