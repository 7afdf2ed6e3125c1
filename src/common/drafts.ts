import { storage, type StorageKey, type StorageKeys } from './storage'

/** The drafts on their way to the server, as text. */
const underWay = new Map<StorageKey, string>()

export const isUnderWay = <Key extends StorageKey>(key: Key, draft: StorageKeys[Key] | undefined) =>
  !!draft && underWay.get(key) === JSON.stringify(draft)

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
  storage.set(key, draft)
  underWay.set(key, sent)
  try {
    const reply = await send()
    if (reply.success && JSON.stringify(storage.get(key)) === sent) storage.remove(key)
    return reply
  } finally {
    underWay.delete(key)
  }
}
