import { logger } from './logger'
import { safe } from './safe'
import { isShell } from './system'

/** The values that the device refused to keep, since its storage was full or blocked. They last until the app ends. */
const overflow = new Map<string, string>()

/**
 * The keys that hold the tokens of sessions. A shell keeps their values in the phone's secure storage, and stores here
 * only a note that they exist.
 */
const SECRETS = ['token', 'signOuts']
const IN_SAFE = '"in safe"'
const secrets = new Map<string, string>()

const isSecret = (key: string) => isShell && SECRETS.includes(key)

function attempt<T>(operation: (device: Storage) => T): T | undefined {
  try {
    return operation(localStorage)
  } catch {
    return undefined
  }
}

/** The device's key-value store, for texts. It never throws. */
export const deviceStorage = {
  get: (key: string) =>
    isSecret(key)
      ? secrets.get(key)
      : (overflow.get(key) ?? attempt((device) => device.getItem(key)) ?? undefined),

  set(key: string, value: string) {
    if (isSecret(key)) {
      secrets.set(key, value)
      safe.write(key, value).catch(logger.errLogger)
    }
    const text = isSecret(key) ? IN_SAFE : value
    const kept = attempt((device) => {
      device.setItem(key, text)
      return true
    })
    if (kept) return void overflow.delete(key)
    // Removes the old value, which must not come back at the next start.
    overflow.delete(key)
    attempt((device) => device.removeItem(key))
    overflow.set(key, text)
  },

  remove(key: string) {
    if (isSecret(key)) {
      secrets.delete(key)
      safe.remove(key).catch(logger.errLogger)
    }
    overflow.delete(key)
    attempt((device) => device.removeItem(key))
  },

  isReadable: () => attempt((device) => device.length) !== undefined,

  keys() {
    const stored = attempt((device) => Array.from(device, (_, index) => device.key(index) ?? ''))
    return [...new Set([...(stored ?? []), ...overflow.keys()])]
  },
}

/** Calls `listener` when another tab changes or removes the stored value of this key. */
export const onStoredElsewhere = (name: string, listener: () => unknown) =>
  addEventListener('storage', ({ key }) => key === name && listener())

/** Loads the tokens from the phone's secure storage. Until then nobody counts as signed in. */
export async function loadSecrets() {
  if (!isShell) return
  for (const key of SECRETS) {
    const noted = attempt((device) => device.getItem(key))
    if (noted === IN_SAFE) {
      const secret = await safe.read(key).catch(logger.errLogger)
      if (typeof secret === 'string') secrets.set(key, secret)
    }
    // An older version of the app has stored the token itself in place of the note.
    else if (noted) deviceStorage.set(key, noted)
    // An iPhone keeps the token even after the app was deleted. Without a note here, the token is removed.
    else deviceStorage.remove(key)
  }
}
