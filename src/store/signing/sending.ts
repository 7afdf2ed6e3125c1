import type { DataOf, Write } from '@/common/endpoints'
import { ignoreNetworkError, request, type RequestOptions } from '@/common/httpClient'
import { roleOf, type UserRole } from '@/common/user'
import { showModal } from '@/runtime/dialog'
import { refreshTopPage, topPage } from '@/runtime/navigation'
import { msg } from '@/runtime/toast'
import { useStore } from '../central'
import { endsInquiry, type FaceVerificationAnswer } from './answer'
import {
  dropSignature,
  isInDoubt,
  keepSignature,
  keptSignature,
  noteTalk,
  ownSignatures,
  unsentSignature,
  voidSignature,
  type Signature,
} from './signatures'
import { mayGoOn, talkSince } from './talk'

declare module '@/common/endpoints' {
  interface Endpoints {
    '/trade/inquiry/end': Write<{ tradeId?: string; tradeStatus: string; sendType?: string }, object>
    '/prescription/submit': Write<{ prescriptionId: string; tradeId?: string; orderNo?: string }, object>
  }
}

/** The status in which a prescription waits for each role's signature. */
export const AWAITS: Partial<Record<UserRole, string>> = {
  Doctor: 'Init',
  Pharmacist: 'Submit',
  Dispense: 'AuditPassSign',
}

/** What comes of it then. */
const OUTCOMES: Partial<Record<UserRole, string>> = {
  Doctor: '处方已提交，等待药师审核',
  Pharmacist: '初审已通过，等待复审',
  Dispense: '审核已通过',
}

const currentRole = () => roleOf(useStore().userInfo)

function tellServer(signature: Signature, options: RequestOptions) {
  const { tradeId, prescriptionId = '', orderNo, sendType } = signature
  if (!endsInquiry(signature))
    return request('/prescription/submit', { prescriptionId, tradeId, orderNo }, options)
  const body = { tradeId, tradeStatus: 'DoctorComplete', sendType: sendType || 'medicalInput' }
  return request('/trade/inquiry/end', body, options)
}

/** The orders whose signature is on its way: a tap must not send it beside the app's start. */
const underWay = new Set<string | undefined>()

async function send(signature: Signature, options: RequestOptions) {
  const { tradeId } = signature
  if (underWay.has(tradeId)) return undefined
  underWay.add(tradeId)
  const reply = await tellServer(signature, options)
    .catch(ignoreNetworkError)
    .finally(() => underWay.delete(tradeId))
  if (!reply?.success) return reply
  dropSignature(tradeId)
  const outcome = !endsInquiry(signature) && OUTCOMES[currentRole()]
  if (outcome) msg(outcome)
  return reply
}

/** Tells the server what was signed. Until it says yes, the answer is kept and can be sent again. */
export const sendSignature = (answer: FaceVerificationAnswer) =>
  send(keepSignature(answer), { showLoading: true })

type Order = NonNullable<DataOf<'/trade/get'>>

/**
 * False if the server has the signature, as when only the reply was lost, or if the inquiry is over or its prescription
 * was written anew, also on another phone.
 */
function isAwaited(signature: Signature, { status, prescription }: Order) {
  const role = currentRole()
  const isSame = (prescription?.id ?? '') === (signature.prescriptionId ?? '')
  if (!isSame || (role === 'Doctor' && status !== 'Confirm')) return false
  return endsInquiry(signature) || prescription?.status === AWAITS[role]
}

/** The doctor has yet to sign the newest version. */
const isUnsigned = ({ status, prescription }: Order) =>
  currentRole() === 'Doctor' && status === 'Confirm' && prescription?.status === AWAITS.Doctor

/** Hands on the reply that brings an order. What was signed for it before, and is not awaited any more, no longer counts. */
export async function newsOfOrder<Reply extends { success: boolean }>(
  reading: Promise<Reply & { data?: Order }>,
) {
  const askedAt = Date.now()
  const reply = await reading
  const order = reply.success ? reply.data : undefined
  const signature = keptSignature(order?.id)
  if (order && signature && (signature.signedAt ?? 0) <= askedAt && !isAwaited(signature, order))
    (isUnsigned(order) ? voidSignature : dropSignature)(order.id)
  return reply
}

/**
 * Whether the talk has gone on since. The patient may have named an allergy, and no inquiry ends over an open question,
 * also not over the doctor's own. Undefined if that can't be read.
 */
async function hasTalked(signature: Signature, order: Order) {
  const talk = await talkSince(signature.signedAt ?? 0, order).catch(ignoreNetworkError)
  return talk?.some(
    ({ senderRole }) => senderRole === 'User' || (endsInquiry(signature) && senderRole === 'Doctor'),
  )
}

/** By itself a signature goes out only as long as nothing speaks against it, and by a tap once the talk was read. */
async function mayGo(signature: Signature, order: Order, isTapped?: boolean) {
  const hasTalk = currentRole() === 'Doctor'
  if (isTapped) return !hasTalk || mayGoOn(order, topPage()).catch(ignoreNetworkError)
  if (isInDoubt(signature)) return false
  if (!hasTalk) return true
  const talked = await hasTalked(signature, order)
  if (talked) noteTalk(signature)
  return talked === false
}

/** Resolves with undefined if the server does not answer, or if the signature waits for a tap. */
async function retry({ tradeId = '' }: Signature, options: RequestOptions, isTapped?: boolean) {
  const reading = { ...options, showError: !!options.showError }
  const order = await newsOfOrder(request('/trade/get', { id: tradeId }, reading)).catch(ignoreNetworkError)
  if (!order?.success || !order.data) return undefined
  const signature = unsentSignature(tradeId)
  if (signature) {
    if (!(await mayGo(signature, order.data, isTapped))) return undefined
    const reply = await send(signature, options)
    if (!reply?.success) return reply
  }
  refreshTopPage()
  return order
}

/**
 * By a tap, and with the same answer: nobody has to sign twice, unless the server does not take the signature.
 * Resolves with true once the server has it.
 */
export async function sendAgain(signature: Signature) {
  const reply = await retry(signature, { showLoading: true, showError: 'network' }, true)
  if (!reply || reply.success) return !!reply
  const question = {
    title: reply.message || '签名未能提交',
    content: '可以稍后再提交，也可以重新签署',
    confirmText: '重新签署',
    cancelText: '稍后再试',
  }
  if (await showModal(question, { page: topPage() })) voidSignature(signature.tradeId)
  return false
}

let latestRound: Promise<unknown> | undefined

/** When the app starts, or its user signs in. */
export const sendAllAgain = () =>
  (latestRound = Promise.all(
    ownSignatures()
      .filter(({ isVoid }) => !isVoid)
      .map((signature) => retry(signature, { showError: false })),
  ))

/** Resolves once what an earlier run has left was tried again. */
export const allTriedAgain = () => latestRound
