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

/** Undefined removes the draft. Nothing is left to whoever comes after this tab's doctor. */
export function storeDraft<Key extends StorageKey>(key: Key, draft: StorageKeys[Key] | undefined) {
  if (!ownsStorage()) return
  storage.set(key, draft && parseJson(withServerAddresses(JSON.stringify(draft))))
}

/** Where a draft that did not arrive waits, if a later visit has used its place meanwhile. */
const returnedKey = (key: StorageKey) => `form-returned-${key}` as const

/** What the last visit has left unsent, and after that what has come back since. */
export function storedDraft<Key extends StorageKey>(key: Key) {
  if (!storage.get(key)) storage.set(key, storage.take(returnedKey(key)) as StorageKeys[Key] | undefined)
  const draft = storage.get(key)
  return isUnderWay(key, draft) ? undefined : draft
}

/**
 * Sends what was written. Until the server has it, it stays stored as the draft, so the doctor may leave
 * meanwhile. What a later visit has stored in its place stays, and a draft that did not arrive comes after that.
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
