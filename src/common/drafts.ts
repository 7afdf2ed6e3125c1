import { topPage } from '@/runtime/navigation'
import { parseJson } from './json'
import { withServerAddresses } from './outgoingPictures'
import { getUserId, ownsStorage } from './signIn'
import { storage, type StorageKey, type StorageKeys } from './storage'

/** The drafts on their way to the server, as text. */
const underWay = new Map<StorageKey, string>()

/** Two drafts are the same if only their pictures have arrived meanwhile. */
const isSame = (text: string | undefined, draft: unknown) =>
  !!text && withServerAddresses(text) === withServerAddresses(JSON.stringify(draft) ?? '')

export const isUnderWay = <Key extends StorageKey>(key: Key, draft: StorageKeys[Key] | undefined) =>
  isSame(underWay.get(key), draft)

/** Undefined removes the draft. After a sign-out nothing is stored: the next doctor would find it. */
export function storeDraft<Key extends StorageKey>(key: Key, draft: StorageKeys[Key] | undefined) {
  if (!ownsStorage()) return
  storage.set(key, draft && parseJson(withServerAddresses(JSON.stringify(draft))))
}

/** For a draft that did not arrive, while the next one that the doctor has begun is stored in its place. */
const returnedKey = (key: StorageKey) => `form-returned-${key}` as const

/** What the last visit has left. Once nothing is there, a draft that did not arrive has its turn. */
export function storedDraft<Key extends StorageKey>(key: Key) {
  if (!storage.get(key)) storage.set(key, storage.take(returnedKey(key)) as StorageKeys[Key] | undefined)
  const draft = storage.get(key)
  return isUnderWay(key, draft) ? undefined : draft
}

/**
 * Sends what was written. Until the server has it, it stays stored as the draft, so the doctor may leave meanwhile, and
 * even begin another notice. If the first one fails then, the second keeps its place, and the first shows after it.
 */
export async function sendDraft<Key extends StorageKey, Reply extends { success: boolean }>(
  key: Key,
  draft: StorageKeys[Key] | undefined,
  send: () => Promise<Reply>,
) {
  const sent = JSON.stringify(draft)
  const page = topPage()
  const doctor = getUserId()
  let hasArrived = false
  storeDraft(key, draft)
  underWay.set(key, sent)
  try {
    const reply = await send()
    hasArrived = reply.success
    return reply
  } finally {
    underWay.delete(key)
    const isInPlace = isSame(sent, storage.get(key))
    if (hasArrived && isInPlace) storage.remove(key)
    if (!hasArrived && !isInPlace && page?.place === 'gone' && getUserId() === doctor)
      storeDraft(returnedKey(key), parseJson(sent))
  }
}
