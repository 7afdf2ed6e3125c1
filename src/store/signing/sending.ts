import type { DataOf, Write } from '@/common/server/endpoints'
import { request, type RequestOptions } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { roleOf, type UserRole } from '@/common/user'
import { showModal } from '@/runtime/dialog'
import { openPage, refreshTopPage, topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '../central'
import { endsInquiry, type FaceVerificationAnswer } from './answer'
import { mayLeaveUnread } from './patientMessages'
import { forgetRewrittenPrescription, applyRewrittenPrescription } from './rewrittenPrescription'
import {
  dropSignature,
  isOtherUnsaved,
  saveSignature,
  findSignature,
  linkToSigned,
  orderIdOf,
  unsentSignature,
  voidSignature,
  type Signature,
} from './signatures'

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/trade/inquiry/end': Write<{ tradeId?: string; tradeStatus: string; sendType?: string }, object>
    '/prescription/submit': Write<{ prescriptionId: string; tradeId?: string; orderNo?: string }, object>
  }
}

/** The status in which a prescription waits for each role's signature. */
export const STATUS_TO_SIGN: Partial<Record<UserRole, string>> = {
  Doctor: 'Init',
  Pharmacist: 'Submit',
  Dispense: 'AuditPassSign',
}

/** The toast for a doctor who signs a prescription for a patient who has died. */
export const HAS_DIED = '患者已去世，不能开具处方'

/** The toast after a prescription's signature was sent, by the user's role. */
const OUTCOMES: Partial<Record<UserRole, string>> = {
  Doctor: '处方已提交，等待药师审核',
  Pharmacist: '初审已通过，等待复审',
  Dispense: '审核已通过',
}

const currentRole = () => roleOf(useStore().userInfo)

type Order = NonNullable<DataOf<'/trade/get'>>

/** Whether the inquiry is over, so that nothing can be written for it any more. */
export const isInquiryOver = ({ status }: Pick<Order, 'status'>) => !!status && status !== 'Confirm'

/** Whether the signed prescription was replaced by a new one, maybe on another phone. */
const isOutdated = ({ prescriptionId }: Signature, { prescription }: Order) =>
  !!prescription && prescription.id !== prescriptionId

/**
 * Whether the server still needs this signature. It has the signature already if only the reply was lost, and needs
 * none if the inquiry has ended or the prescription was replaced.
 */
function isAwaited(signature: Signature, order: Order) {
  const { prescription } = order
  const role = currentRole()
  const isSame = (prescription?.id ?? '') === (signature.prescriptionId ?? '')
  if (!isSame || (role === 'Doctor' && isInquiryOver(order))) return false
  return endsInquiry(signature) || prescription?.status === STATUS_TO_SIGN[role]
}

/** Whether the prescription still needs the doctor's signature. */
const isUnsigned = ({ prescription }: Order) =>
  currentRole() === 'Doctor' && prescription?.status === STATUS_TO_SIGN.Doctor

/** What the doctor reads about a signature that no longer counts. */
export const voidText = (order?: Order) =>
  order && isInquiryOver(order) ? '处方未提交，问诊已结束' : '处方需要重新签名'

const tellVoid = (order: Order) => findSignature(order.id) && msg(voidText(order))

/**
 * Updates an order that is being read, and this phone's signature for it. The order gets the prescription that replaces
 * a refused one. A signature that the server no longer needs is dropped, or marked as void if the prescription must be
 * signed again. A signature that was given after the call began stays.
 */
export async function reconcileOrder<Reply extends { success: boolean }>(
  reading: Promise<Reply & { data?: Order }>,
) {
  const askedAt = Date.now()
  const reply = await reading
  const order = reply.success ? reply.data : undefined
  if (order) applyRewrittenPrescription(order)
  const signature = findSignature(order?.id)
  if (order && signature && (signature.signedAt ?? 0) <= askedAt && !isAwaited(signature, order))
    (isUnsigned(order) ? voidSignature : dropSignature)(order.id)
  return reply
}

/** Reads an order through `reconcileOrder`. */
export const readOrder = (id = '', options?: RequestOptions) =>
  reconcileOrder(request('/trade/get', { id }, options))

/**
 * Reads the order to which a signature belongs. A prescription without an order is read by itself, and returned like an
 * order.
 */
async function requestSigned({ tradeId, prescriptionId: id = '' }: Signature, options: RequestOptions) {
  if (tradeId) return request('/trade/get', { id: tradeId }, options)
  const reply = await request('/prescription/get', { id }, options)
  const prescription = reply.success ? reply.data : undefined
  const { teamId, patientId } = prescription ?? {}
  return { ...reply, data: prescription && { id, teamId, patientId, prescription } }
}

/** Reads the order to which a signature belongs, through `reconcileOrder`. */
export const readSigned = (signature: Signature, options: RequestOptions) =>
  reconcileOrder(requestSigned(signature, options))

/** Whether the patient has died. A colleague may have recorded that while the doctor was signing. */
async function hasDied({ prescriptionId = '' }: Signature) {
  const options = { showLoading: true, showError: false }
  const prescription = await request('/prescription/get', { id: prescriptionId }, options)
  const id = prescription.success && prescription.data?.patientId
  // If a reviewer has no right to read the patient, the patient counts as living.
  const patient = id && (await request('/patient/get', { id }, options))
  return !!patient && patient.success && !!patient.data?.isDeath
}

/** Tells the server about a signature. Undefined if the patient has died: the prescription is then not submitted. */
async function tellServer(signature: Signature, options: RequestOptions) {
  const { tradeId, prescriptionId = '', orderNo, sendType } = signature
  if (endsInquiry(signature)) {
    const body = { tradeId, tradeStatus: 'DoctorComplete', sendType: sendType || 'medicalInput' }
    return write('/trade/inquiry/end', body, options)
  }
  if (!(await hasDied(signature)))
    return write('/prescription/submit', { prescriptionId, tradeId, orderNo }, options)
  msg(HAS_DIED)
  return refreshTopPage()
}

/** The ids of the orders whose signature is being sent. A second tap must not send the signature again. */
const underWay = new Set<string | undefined>()

async function send(signature: Signature, options: RequestOptions) {
  const id = orderIdOf(signature)
  if (underWay.has(id) || !unsentSignature(id)) return undefined
  underWay.add(id)
  const reply = await tellServer(signature, options).finally(() => underWay.delete(id))
  if (!reply?.success) return reply
  dropSignature(id)
  forgetRewrittenPrescription(id)
  const outcome = !endsInquiry(signature) && OUTCOMES[currentRole()]
  if (outcome) msg(outcome)
  return reply
}

/**
 * Sends a signature right after it was given. The phone keeps the signature until the server has it, so that the doctor
 * can send it again with a tap.
 */
export async function sendSignature(answer: FaceVerificationAnswer, page: Page | undefined) {
  const signature = saveSignature(answer)
  if (currentRole() === 'Doctor') {
    const order = await requestSigned(signature, { showLoading: true })
    if (!order.success || !order.data) return
    applyRewrittenPrescription(order.data)
    if (isInquiryOver(order.data) || isOutdated(signature, order.data)) {
      voidSignature(order.data.id)
      const wouldEnd = endsInquiry(signature) && !isInquiryOver(order.data)
      return wouldEnd ? msg('处方刚刚在别处有变化，问诊尚未结束') : tellVoid(order.data)
    }
    if (!(await mayLeaveUnread(order.data, page, true))) return
  }
  await send(signature, { showLoading: true })
}

/**
 * Opens the record or the prescription if it has unsaved changes and the doctor signs the other one of the two: a
 * signature covers both, and nothing is signed or submitted before the changes are saved.
 */
export function leadsToUnsaved(signature: FaceVerificationAnswer) {
  if (!isOtherUnsaved(signature)) return false
  msg(`${endsInquiry(signature) ? '处方' : '病历'}有未保存的修改`)
  return openPage(linkToSigned(signature))
}

/**
 * Sends a signature that the phone has kept, after a tap on the page of the signed document. The doctor has to sign
 * again only if the server refuses the signature. Resolves with true once the server has it.
 */
export async function sendAgain(signature: Signature) {
  const id = orderIdOf(signature)
  const page = topPage()
  if (leadsToUnsaved(signature)) return false
  const order = await readSigned(signature, { showLoading: true })
  if (!order.success || !order.data) return false
  if (!unsentSignature(id)) {
    tellVoid(order.data)
    refreshTopPage()
    return false
  }
  if (currentRole() === 'Doctor' && !(await mayLeaveUnread(order.data, page))) return false
  const reply = await send(signature, { showLoading: true, showError: 'network' })
  if (!reply || reply.success) return !!reply
  const question = {
    title: reply.message || '签名未能提交',
    content: '可以稍后再提交，也可以重新签署',
    confirmText: '重新签署',
    cancelText: '稍后再试',
  }
  if (await showModal(question, { page })) voidSignature(id)
  return false
}
