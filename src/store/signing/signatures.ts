import { shallowRef } from 'vue'
import { storage } from '@/common/storage'
import { useStore } from '../central'
import type { FaceVerificationAnswer } from './answer'

/** A signed answer that the server does not have yet. It holds ids only, and waits for the user who signed. */
export interface Signature extends FaceVerificationAnswer {
  userId: string
}

declare module '@/common/storage' {
  interface StorageKeys {
    signatures: Signature[]
  }
}

const signatures = shallowRef(storage.get('signatures') ?? [])

export const ownSignatures = () => signatures.value.filter(({ userId }) => userId === useStore().userId)

/** What the user has signed for an order, while the server does not have it. */
export const unsentSignature = (tradeId?: string) =>
  ownSignatures().find((signature) => signature.tradeId === tradeId)

function store(list: Signature[]) {
  signatures.value = list
  storage.set('signatures', list.length ? list : undefined)
}

/** Also for an order whose record or prescription was written anew: what was signed before no longer counts. */
export function dropSignature(tradeId?: string) {
  const dropped = unsentSignature(tradeId)
  store(signatures.value.filter((other) => other !== dropped))
}

/** An order waits for one signature at a time. */
export function keepSignature(answer: FaceVerificationAnswer) {
  dropSignature(answer.tradeId)
  const signature = { ...answer, userId: useStore().userId }
  store([...signatures.value, signature])
  return signature
}
