import type { DataOf } from '@/common/server/endpoints'
import type { Tone } from '@/components/tone'
import { endsInquiry } from '@/store/signing/answer'
import { isInquiryOver } from '@/store/signing/sending'
import { linkToSigned, unsentSignature, type Signature } from '@/store/signing/signatures'
import { linkTo } from '@/urls/links'
import type { PrescriptionStatus } from './api'
import { checkMayPrescribe } from './prescriber'

/** The text and colour for the state of a prescription or outpatient record, the same on every screen. */
export interface StateLabel {
  text: string
  tone?: Tone
}

/** A state with the doctor's next step. `run` is called first; then `to` opens, unless `run` has returned false. */
export interface StateWithStep extends StateLabel {
  step?: { text: string; run?(): unknown; to?: string }
}

/** The state of a document that the user has signed, but whose signature the server has not received. */
export const UNSENT: StateLabel = { text: '已签名，未提交', tone: 'danger' }
const PASSED_ONCE: StateLabel = { text: '初审药师审核通过', tone: 'success' }
const REFUSED: StateLabel = { text: '审核拒绝', tone: 'danger' }

/** The state of a prescription as its doctor reads it, by status. */
export const STATE_LABELS: Partial<Record<PrescriptionStatus, StateLabel>> = {
  Init: { text: '待签名', tone: 'warning' },
  Submit: { text: '待审核', tone: 'warning' },
  AuditPass: PASSED_ONCE,
  AuditPassSign: PASSED_ONCE,
  DispensedSign: { text: '审核通过', tone: 'success' },
  AuditReject: REFUSED,
  DispenseReject: REFUSED,
}

/** The text of the doctor's next step for each status of a prescription, as long as the inquiry runs. */
const NEXT: Partial<Record<PrescriptionStatus, string>> = {
  Init: '去签名',
  AuditReject: '重新开具',
  DispenseReject: '重新开具',
}

type Order = NonNullable<DataOf<'/trade/get'>>

/**
 * The state of a document whose signature the server does not have yet. The step leads to that document, where the
 * doctor can submit the signature.
 */
const unsent = (signature: Signature): StateWithStep => ({
  ...UNSENT,
  step: { text: '去提交', to: linkToSigned(signature) },
})

/** The text that says whether an inquiry was cancelled or has ended. */
export const endText = ({ status }: Pick<Order, 'status'>) =>
  status === 'Cancel' || status === 'AutoCancel' ? '问诊已取消' : '问诊已结束'

/** The doctor's signature under an order's prescription, while the server does not have it. */
export function unsentPrescriptionSignature({ id }: Pick<Order, 'id'>) {
  const signature = unsentSignature(id)
  return signature && !endsInquiry(signature) ? signature : undefined
}

/** The address of the order's prescription page, which shows the newest version. */
export const prescriptionLink = ({ id, patientId }: Order) =>
  linkTo('pages/inquiry/add-prescription', { patientId, tradeId: id })

/** The state of an order's newest prescription. There is no next step for a patient who has died. */
export function prescriptionProgress(order: Order, hasDied = false): StateWithStep | undefined {
  const { status, prescription } = order
  const signature = unsentPrescriptionSignature(order)
  if (signature) return hasDied ? UNSENT : unsent(signature)

  const state = prescription?.status && STATE_LABELS[prescription.status]
  if (isInquiryOver(order) && (!prescription || prescription.status === 'Init')) return { text: '未开具' }
  const text = !hasDied && prescription?.status && status === 'Confirm' && NEXT[prescription.status]
  const step = text ? { text, run: checkMayPrescribe, to: prescriptionLink(order) } : undefined
  return state && { ...state, step }
}

/** The signature with which the doctor ended an inquiry, while the server does not have it. */
export function unsentEndingSignature({ id }: Pick<Order, 'id'>) {
  const signature = unsentSignature(id)
  return signature && endsInquiry(signature) ? signature : undefined
}

/**
 * The state of the outpatient record while the server does not have its signature. Afterwards the server itself gives
 * the state.
 */
export function unsentRecordProgress(order: Order) {
  const signature = unsentEndingSignature(order)
  return signature && unsent(signature)
}
