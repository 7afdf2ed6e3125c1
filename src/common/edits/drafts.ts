import { isRecord, parseJson } from '../json'
import { withServerAddresses } from '../pictures/outgoingPictures'
import { ownsStorage } from '../server/session'
import { storage, type StorageKey, type StorageKeys } from '../storage'

/** Stores a draft; undefined removes it. After a sign-out nothing is stored, since the next doctor would find it. */
export function storeDraft<Key extends StorageKey>(key: Key, draft: StorageKeys[Key] | undefined) {
  if (!ownsStorage()) return
  storage.set(key, draft && parseJson(withServerAddresses(JSON.stringify(draft))))
}

const isObject = (value: unknown) => typeof value === 'object' && value !== null

/**
 * Whether a stored value still fits into `place`, its field in the form, whose shape an update of the app may have
 * changed. A missing value fits, since it may have been empty, and so does a text in place of a number, since a typed
 * number is a text.
 */
export function fits(place: unknown, value: unknown): boolean {
  if (value === null || value === undefined || place === null || place === undefined) return true
  if (isRecord(value) && isRecord(place))
    return Object.entries(place).every(([name, part]) => fits(part, value[name]))
  return isObject(value) === isObject(place) && Array.isArray(value) === Array.isArray(place)
}

/** Whether a stored draft still has the shape of the form's draft, with all its lists and parts. */
export const hasShapeOf = (like: object, stored: unknown) =>
  isRecord(stored) &&
  fits(like, stored) &&
  Object.entries(like).every(([name, part]) => !isObject(part) || isObject(stored[name]))
