import { shallowRef } from 'vue'
import { editedFields } from '@/common/edits/storedForms'
import { storage } from '@/common/storage'
import { linkTo } from '@/urls/links'
import { useStore } from '../central'
import { endsInquiry, isReview, type FaceVerificationAnswer } from './answer'

/** A signature that the server does not have yet. It holds ids only, and belongs to the user who signed. */
export interface Signature extends FaceVerificationAnswer {
  userId: string
  signedAt?: number
  /**
   * Whether the signature no longer counts. It then only reminds the doctor that the prescription was not submitted.
   */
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

// A reviewer's signature is not kept for the next start: the prescription that was reviewed may have changed by then.
store((storage.get('signatures') ?? []).filter((signature) => !isReview(signature)))

export const ownSignatures = () => signatures.value.filter(({ userId }) => userId === useStore().userId)

/**
 * The id of the signed order. For a prescription without an order, this and every `orderId` below is the prescription's
 * id.
 */
export const orderIdOf = ({ tradeId, prescriptionId }: FaceVerificationAnswer) => tradeId || prescriptionId

/** The user's signature for an order, also one that is void. */
export const findSignature = (orderId?: string) =>
  ownSignatures().find((signature) => orderIdOf(signature) === orderId)

/** The signature that the user has given for an order and the server does not have. */
export function unsentSignature(orderId?: string) {
  const signature = findSignature(orderId)
  return signature?.isVoid ? undefined : signature
}

/** Whether the user has signed the order's prescription before, and must do so again. */
export const needsNewSignature = (orderId?: string) => !!findSignature(orderId)?.isVoid

export function dropSignature(orderId?: string) {
  const dropped = findSignature(orderId)
  store(signatures.value.filter((other) => other !== dropped))
}

/**
 * Marks an order's signature as void, since its record or prescription was rewritten or the order has ended.
 * `newVersion` is the id of the prescription that must be signed instead. A signature that was to end the inquiry is
 * dropped.
 */
export function voidSignature(orderId?: string, newVersion?: string) {
  const former = findSignature(orderId)
  dropSignature(orderId)
  if (!former || endsInquiry(former)) return
  const prescriptionId = newVersion ?? former.prescriptionId
  store([...signatures.value, { ...former, prescriptionId, isVoid: true }])
}

/** Stores a new signature. It replaces an earlier one for the same order. */
export function saveSignature(answer: FaceVerificationAnswer) {
  dropSignature(orderIdOf(answer))
  const signature = { ...answer, userId: useStore().userId, signedAt: Date.now() }
  store([...signatures.value, signature])
  return signature
}

/** The names under which the unsaved record and prescription of an order are stored. */
export const recordDraft = (tradeId?: string) => `outpatient-${tradeId}`
export const prescriptionDraft = (id?: string) => `prescription-${id}`

/**
 * Whether the prescription has unsaved changes that are newer than the signature on the record, or the record ones that
 * are newer than the signature on the prescription. One signature counts for both.
 */
export const isOtherUnsaved = (signature: FaceVerificationAnswer & Partial<Signature>) =>
  !!editedFields(
    (endsInquiry(signature) ? prescriptionDraft : recordDraft)(signature.tradeId),
    signature.signedAt,
  )

/**
 * The address of the page with the signed record or prescription, or with the other one of the two if that has unsaved
 * changes.
 */
export function linkToSigned(signature: FaceVerificationAnswer) {
  const { tradeId, prescriptionId } = signature
  return endsInquiry(signature) === isOtherUnsaved(signature)
    ? linkTo('pages/inquiry/add-prescription', { prescriptionId, tradeId })
    : linkTo('pages/inquiry/finish-inquiry', { tradeId })
}
