import type { DataOf } from '@/common/server/endpoints'
import type { Tone } from '@/components/tone'
import { endsInquiry } from '@/store/signing/answer'
import { isInquiryOver } from '@/store/signing/sending'
import { linkToSigned, unsentSignature, type Signature } from '@/store/signing/signatures'
import { linkTo } from '@/urls/links'
import type { PrescriptionStatus } from './api'
import { checkMayPrescribe } from './prescriber'

/** Where a document stands, in the words of every screen. */
export interface StateLabel {
  text: string
  tone?: Tone
}

/** A standing with what the doctor does next: `run` comes first, and `to` opens unless it gives false. */
export interface Progress extends StateLabel {
  step?: { text: string; run?(): unknown; to?: string }
}

export const UNSENT: StateLabel = { text: '已签名，未提交', tone: 'danger' }
const PASSED_ONCE: StateLabel = { text: '初审药师审核通过', tone: 'success' }
const REFUSED: StateLabel = { text: '审核拒绝', tone: 'danger' }

export const STANDINGS: Partial<Record<PrescriptionStatus, StateLabel>> = {
  Init: { text: '待签名', tone: 'warning' },
  Submit: { text: '待审核', tone: 'warning' },
  AuditPass: PASSED_ONCE,
  AuditPassSign: PASSED_ONCE,
  DispensedSign: { text: '审核通过', tone: 'success' },
  AuditReject: REFUSED,
  DispenseReject: REFUSED,
}

/** The doctor's next step, as long as the inquiry runs. */
const NEXT: Partial<Record<PrescriptionStatus, string>> = {
  Init: '去签名',
  AuditReject: '重新开具',
  DispenseReject: '重新开具',
}

type Order = NonNullable<DataOf<'/trade/get'>>

/** It goes out where its doctor sees what was signed. */
const unsent = (signature: Signature): Progress => ({
  ...UNSENT,
  step: { text: '去提交', to: linkToSigned(signature) },
})

/** How it came to its end. */
export const endText = ({ status }: Pick<Order, 'status'>) =>
  status === 'Cancel' || status === 'AutoCancel' ? '问诊已取消' : '问诊已结束'

/** The doctor's signature under an order's prescription, while the server does not have it. */
export function unsentPrescriptionSignature({ id }: Pick<Order, 'id'>) {
  const signature = unsentSignature(id)
  return signature && !endsInquiry(signature) ? signature : undefined
}

/** Leads to the newest version. */
export const prescriptionLink = ({ id, patientId }: Order) =>
  linkTo('pages/inquiry/add-prescription', { patientId, tradeId: id })

/** Of an order's newest prescription. There is no next step for somebody who has died. */
export function prescriptionProgress(order: Order, hasDied = false): Progress | undefined {
  const { status, prescription } = order
  const signature = unsentPrescriptionSignature(order)
  if (signature) return hasDied ? UNSENT : unsent(signature)

  const standing = prescription?.status && STANDINGS[prescription.status]
  if (isInquiryOver(order) && (!prescription || prescription.status === 'Init')) return { text: '未开具' }
  const text = !hasDied && prescription?.status && status === 'Confirm' && NEXT[prescription.status]
  const step = text ? { text, run: checkMayPrescribe, to: prescriptionLink(order) } : undefined
  return standing && { ...standing, step }
}

/** The signature with which the doctor ended an inquiry, while the server does not have it. */
export function unsentEndingSignature({ id }: Pick<Order, 'id'>) {
  const signature = unsentSignature(id)
  return signature && endsInquiry(signature) ? signature : undefined
}

/** Of the outpatient record, which the server itself tells of once it is there. */
export function endingProgress(order: Order) {
  const signature = unsentEndingSignature(order)
  return signature && unsent(signature)
}
