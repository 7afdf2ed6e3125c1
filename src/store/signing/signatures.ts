import { shallowRef } from 'vue'
import { storage } from '@/common/storage'
import { linkTo } from '@/urls/links'
import { useStore } from '../central'
import { endsInquiry, type FaceVerificationAnswer } from './answer'

/** What may make a signature obsolete: unsaved changes of a document that it covers, or the choice to refuse after all. */
export type Doubt = 'prescription' | 'record' | 'refusal'

/** A signed answer that the server does not have yet. It holds ids only, and waits for the user who signed. */
export interface Signature extends FaceVerificationAnswer {
  userId: string
  signedAt?: number
  /** As long as there are any, the signature goes out only by a tap where they are seen. */
  doubts?: Doubt[]
  /** The talk has gone on since, so it goes out only by a tap. */
  hasTalked?: boolean
  /** What it covers was written anew. It only reminds its user that the prescription needs another one. */
  isVoid?: boolean
}

declare module '@/common/storage' {
  interface StorageKeys {
    signatures: Signature[]
  }
}

const signatures = shallowRef(storage.get('signatures') ?? [])

export const ownSignatures = () => signatures.value.filter(({ userId }) => userId === useStore().userId)

/** Also one that is void. */
export const keptSignature = (tradeId?: string) =>
  ownSignatures().find((signature) => signature.tradeId === tradeId)

/** What the user has signed for an order, while the server does not have it. */
export function unsentSignature(tradeId?: string) {
  const signature = keptSignature(tradeId)
  return signature?.isVoid ? undefined : signature
}

/** The user has signed the order's prescription before, and must do so again. */
export const needsNewSignature = (tradeId?: string) => !!keptSignature(tradeId)?.isVoid

function store(list: Signature[]) {
  signatures.value = list
  storage.set('signatures', list.length ? list : undefined)
}

export function dropSignature(tradeId?: string) {
  const dropped = keptSignature(tradeId)
  store(signatures.value.filter((other) => other !== dropped))
}

/** For an order whose record or prescription was written anew: what was signed before no longer counts. */
export function voidSignature(tradeId?: string) {
  const former = keptSignature(tradeId)
  dropSignature(tradeId)
  if (former && !endsInquiry(former))
    store([...signatures.value, { ...former, doubts: undefined, isVoid: true }])
}

/** An order waits for one signature at a time. */
export function keepSignature(answer: FaceVerificationAnswer) {
  dropSignature(answer.tradeId)
  const signature = { ...answer, userId: useStore().userId, signedAt: Date.now() }
  store([...signatures.value, signature])
  return signature
}

function change(tradeId: string | undefined, changes: (signature: Signature) => Partial<Signature>) {
  const changed = unsentSignature(tradeId)
  if (changed)
    store(signatures.value.map((other) => (other === changed ? { ...other, ...changes(other) } : other)))
}

export const setDoubt = (tradeId: string | undefined, doubt: Doubt, isOpen: boolean) =>
  change(tradeId, ({ doubts = [] }) => ({
    doubts: doubts.filter((other) => other !== doubt).concat(isOpen ? doubt : []),
  }))

export const noteTalk = ({ tradeId }: Signature) => change(tradeId, () => ({ hasTalked: true }))

export const isInDoubt = ({ doubts }: Signature) => !!doubts?.length

/** Leads to the document that was signed, or to the one that is being corrected. */
export function linkToSigned(signature: Signature, patientId?: string) {
  const { tradeId, prescriptionId, doubts } = signature
  return (doubts?.length ? doubts.includes('record') : endsInquiry(signature))
    ? linkTo('pages/inquiry/finish-inquiry', { tradeId })
    : linkTo('pages/inquiry/add-prescription', { patientId, prescriptionId, tradeId })
}
