import type { DataOf, Write } from '@/common/server/endpoints'
import { request, type RequestOptions, write } from '@/common/server/httpClient'
import { roleOf, type UserRole } from '@/common/user'
import { showModal } from '@/runtime/dialog'
import { openPage, refreshTopPage, topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '../central'
import { endsInquiry, type FaceVerificationAnswer } from './answer'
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
import { mayLeaveUnread } from './patientMessages'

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

export const HAS_DIED = '患者已去世，不能开具处方'

/** The result of a signature that has gone out. */
const OUTCOMES: Partial<Record<UserRole, string>> = {
  Doctor: '处方已提交，等待药师审核',
  Pharmacist: '初审已通过，等待复审',
  Dispense: '审核已通过',
}

const currentRole = () => roleOf(useStore().userInfo)

type Order = NonNullable<DataOf<'/trade/get'>>

/** Whether the inquiry is over, so that nothing can be written for it any more. */
export const isInquiryOver = ({ status }: Pick<Order, 'status'>) => !!status && status !== 'Confirm'

/** Whether the order has another prescription than the signed one, which was written anew, maybe on another phone. */
const isOutdated = ({ prescriptionId }: Signature, { prescription }: Order) =>
  !!prescription && prescription.id !== prescriptionId

/**
 * Whether the server still waits for this signature. It has the signature if only the reply was lost, and needs none if
 * the inquiry is over or its prescription was written anew.
 */
function isAwaited(signature: Signature, order: Order) {
  const { prescription } = order
  const role = currentRole()
  const isSame = (prescription?.id ?? '') === (signature.prescriptionId ?? '')
  if (!isSame || (role === 'Doctor' && isInquiryOver(order))) return false
  return endsInquiry(signature) || prescription?.status === STATUS_TO_SIGN[role]
}

/** The doctor's prescription has not gone out. */
const isUnsigned = ({ prescription }: Order) =>
  currentRole() === 'Doctor' && prescription?.status === STATUS_TO_SIGN.Doctor

/** What a void signature reminds its doctor of. */
export const voidText = (order?: Order) =>
  order && isInquiryOver(order) ? '处方未提交，问诊已结束' : '处方需要重新签名'

const tellVoid = (order: Order) => findSignature(order.id) && msg(voidText(order))

/**
 * Names the newest prescription in a reply that brings an order. A signature that was given before that call, and is
 * not awaited any more, no longer counts.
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

/** An order as it is by now. */
export const readOrder = (id = '', options?: RequestOptions) =>
  reconcileOrder(request('/trade/get', { id }, options))

/** The order that was signed for. A prescription without one is read by itself, and takes its place. */
async function requestSigned({ tradeId, prescriptionId: id = '' }: Signature, options: RequestOptions) {
  if (tradeId) return request('/trade/get', { id: tradeId }, options)
  const reply = await request('/prescription/get', { id }, options)
  const prescription = reply.success ? reply.data : undefined
  const { teamId, patientId } = prescription ?? {}
  return { ...reply, data: prescription && { id, teamId, patientId, prescription } }
}

/** What `requestSigned` brings, as it is by now. */
export const readSigned = (signature: Signature, options: RequestOptions) =>
  reconcileOrder(requestSigned(signature, options))

/** A colleague may have recorded the death while the signature was being given. */
async function hasDied({ prescriptionId = '' }: Signature) {
  const options = { showLoading: true, showError: false }
  const prescription = await request('/prescription/get', { id: prescriptionId }, options)
  const id = prescription.success && prescription.data?.patientId
  // A reviewer may be refused the patient's file.
  const patient = id && (await request('/patient/get', { id }, options))
  return !!patient && patient.success && !!patient.data?.isDeath
}

/** Undefined if the patient has died: then a prescription goes no further. */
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

/** The ids of the orders whose signature is on its way: another tap must not send it beside the first. */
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
 * Sends a signature by the tap that gave it. Until the server says yes the phone keeps the signature, and another tap
 * sends it.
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

/** Nothing is signed or submitted while the other document that the signature covers has unsaved changes: they come first. */
export function leadsToUnsaved(signature: FaceVerificationAnswer) {
  if (!isOtherUnsaved(signature)) return false
  msg(`${endsInquiry(signature) ? '处方' : '病历'}有未保存的修改`)
  return openPage(linkToSigned(signature))
}

/**
 * Sends a signature that was kept, by a tap on the page that shows what was signed: nobody has to sign twice, unless
 * the server does not take the signature. Resolves with true once the server has it.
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
