import { parseJson } from './json'
import { withServerAddresses } from './outgoingPictures'
import { ownsStorage } from './signIn'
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

/** What the last visit has left unsent. */
export function storedDraft<Key extends StorageKey>(key: Key) {
  const draft = storage.get(key)
  return isUnderWay(key, draft) ? undefined : draft
}

/**
 * Sends what was written. Until the server has it, it stays stored as the draft, so the doctor may leave
 * meanwhile; what a later visit has stored in its place stays too.
 */
export async function sendDraft<Key extends StorageKey, Reply extends { success: boolean }>(
  key: Key,
  draft: StorageKeys[Key] | undefined,
  send: () => Promise<Reply>,
) {
  const sent = JSON.stringify(draft)
  storeDraft(key, draft)
  underWay.set(key, sent)
  try {
    const reply = await send()
    if (reply.success && isSame(sent, storage.get(key))) storage.remove(key)
    return reply
  } finally {
    underWay.delete(key)
  }
}
