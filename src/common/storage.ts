import { deviceStorage } from '@/platform/storage'
import { parseJson } from './json'

/** Every storage key with what it holds. A key is declared by the module that owns it. */
export interface StorageKeys {
  /** The one-time guides: each key is written once its guide has been seen. */
  [guide: `${string}guide${string}`]: unknown
}

export type StorageKey = keyof StorageKeys

export const storage = {
  get: <K extends StorageKey>(key: K) => parseJson<StorageKeys[K]>(deviceStorage.get(key)),

  /** Stores a value; undefined removes the key. */
  set<K extends StorageKey>(key: K, value: StorageKeys[K] | undefined) {
    if (value === undefined) deviceStorage.remove(key)
    else deviceStorage.set(key, JSON.stringify(value))
  },

  remove(...keys: StorageKey[]) {
    keys.forEach(deviceStorage.remove)
  },

  /** Reads a stored value that is meant for one reader, and removes it. */
  take<K extends StorageKey>(key: K) {
    const value = storage.get(key)
    storage.remove(key)
    return value
  },

  holdsText: (text: string) => deviceStorage.keys().some((key) => deviceStorage.get(key)?.includes(text)),

  /** Replaces a text in everything that is stored. */
  replaceText(text: string, replacement: string) {
    for (const key of deviceStorage.keys()) {
      const stored = deviceStorage.get(key)
      if (stored?.includes(text)) deviceStorage.set(key, stored.replaceAll(text, replacement))
    }
  },

  /** Roughly how much is stored, in bytes. */
  size: () =>
    deviceStorage.keys().reduce((sum, key) => sum + 2 * (key + (deviceStorage.get(key) ?? '')).length, 0),
}

const INSTALLATION_KEYS = [
  'distinctId',
  'hostKey',
  'firstEntry',
  'dev_mode',
  'launchTime',
  /^(?!form-).*guide/,
]

/** Keys that survive when the user clears the cache. */
const LOCALSTORAGE_WHITE_KEYS = [
  ...INSTALLATION_KEYS,
  ...['user_id', 'token', 'user', 'userId', 'signOuts'],
  // The keys of unsent texts, which are not part of the cache.
  ...['outbox', /^(about-)?im-/, /^form-/, /^create-team/],
  ...['signatures', 'newVersions', 'reportLocks', 'uncertain'],
]

/** Keys that survive a sign-out. All others are removed, since they may hold a patient's data or a draft. */
const SIGN_OUT_SURVIVORS = [
  ...INSTALLATION_KEYS,
  ...['ENV', 'apiHost', 'appVersion', 'is_mock', 'versionStorage', /^app-version-key/],
  ...['userId', 'userPlatform', 'globalControlConfig', 'imListRangeConfig', 'teamId'],
  'shareKey',
  // Ids of signed documents that the server does not have yet. Only the doctor who signed sends them.
  'signatures',
  'newVersions',
  // Ids of the reports that can't be edited on a computer until this phone releases their locks.
  'reportLocks',
  'signOuts',
  // Unsent messages of other doctors. Those of the doctor who signs out are deleted separately, after a warning.
  'outbox',
]

function clearExcept(survivors: Array<string | RegExp>) {
  const survives = (key: string) =>
    survivors.some((name) => (typeof name === 'string' ? name === key : name.test(key)))
  for (const key of deviceStorage.keys()) if (!survives(key)) deviceStorage.remove(key)
}

/**
 * Clears the cache: removes all keys but those in `LOCALSTORAGE_WHITE_KEYS`. False, with nothing removed, when the
 * stored keys cannot be listed.
 */
export function clearCache() {
  if (!deviceStorage.isReadable()) return false
  clearExcept(LOCALSTORAGE_WHITE_KEYS)
  return true
}

export const clearForSignOut = () => clearExcept(SIGN_OUT_SURVIVORS)
export const clearStorage = () => clearExcept([])
