import { shallowRef } from 'vue'
import { editedFields } from '@/common/edits/storedForms'
import { storage } from '@/common/storage'
import { linkTo } from '@/urls/links'
import { useStore } from '../central'
import { endsInquiry, isReview, type FaceVerificationAnswer } from './answer'

/** A signed answer that the server does not have yet. It holds ids only, and waits for the user who signed. */
export interface Signature extends FaceVerificationAnswer {
  userId: string
  signedAt?: number
  /** The signature can't go out any more, and only reminds its doctor that the prescription has not. */
  isVoid?: boolean
}

declare module '@/common/storage' {
  interface StorageKeys {
    signatures: Signature[]
  }
}

const signatures = shallowRef<Signature[]>([])

function store(list: Signature[]) {
  signatures.value = list
  storage.set('signatures', list.length ? list : undefined)
}

// A review counts for what the reviewer has just read. By the next start the record may be another one.
store((storage.get('signatures') ?? []).filter((signature) => !isReview(signature)))

export const ownSignatures = () => signatures.value.filter(({ userId }) => userId === useStore().userId)

/** The id of the order that was signed for. A prescription without an order stands for itself, here and below. */
export const orderIdOf = ({ tradeId, prescriptionId }: FaceVerificationAnswer) => tradeId || prescriptionId

/** The user's signature for an order, also one that is void. */
export const findSignature = (orderId?: string) =>
  ownSignatures().find((signature) => orderIdOf(signature) === orderId)

/** The signature that the user has given for an order and the server does not have. */
export function unsentSignature(orderId?: string) {
  const signature = findSignature(orderId)
  return signature?.isVoid ? undefined : signature
}

/** The user has signed the order's prescription before, and must do so again. */
export const needsNewSignature = (orderId?: string) => !!findSignature(orderId)?.isVoid

export function dropSignature(orderId?: string) {
  const dropped = findSignature(orderId)
  store(signatures.value.filter((other) => other !== dropped))
}

/**
 * For an order whose record or prescription was written anew, or that has ended: what was signed before no longer counts.
 * `newVersion` is the prescription that is to be signed instead.
 */
export function voidSignature(orderId?: string, newVersion?: string) {
  const former = findSignature(orderId)
  dropSignature(orderId)
  if (!former || endsInquiry(former)) return
  const prescriptionId = newVersion ?? former.prescriptionId
  store([...signatures.value, { ...former, prescriptionId, isVoid: true }])
}

/** An order waits for one signature at a time. */
export function saveSignature(answer: FaceVerificationAnswer) {
  dropSignature(orderIdOf(answer))
  const signature = { ...answer, userId: useStore().userId, signedAt: Date.now() }
  store([...signatures.value, signature])
  return signature
}

/** Under what names the phone keeps what is unsaved about an order. */
export const recordDraft = (tradeId?: string) => `outpatient-${tradeId}`
export const prescriptionDraft = (id?: string) => `prescription-${id}`

/**
 * A signature covers record and prescription. Whether the one that was not signed itself has unsaved changes here that
 * were made since: a doctor who signed over earlier ones knew of them.
 */
export const isOtherUnsaved = (signature: FaceVerificationAnswer & Partial<Signature>) =>
  !!editedFields(
    (endsInquiry(signature) ? prescriptionDraft : recordDraft)(signature.tradeId),
    signature.signedAt,
  )

/** Leads to the document that was signed, or first to the unsaved changes of the other one. */
export function linkToSigned(signature: FaceVerificationAnswer) {
  const { tradeId, prescriptionId } = signature
  return endsInquiry(signature) === isOtherUnsaved(signature)
    ? linkTo('pages/inquiry/add-prescription', { prescriptionId, tradeId })
    : linkTo('pages/inquiry/finish-inquiry', { tradeId })
}
