/** What the device refused to keep (storage full or blocked) lasts until the app ends. */
const overflow = new Map<string, string>()

function attempt<T>(operation: (device: Storage) => T): T | undefined {
  try {
    return operation(localStorage)
  } catch {
    return undefined
  }
}

/** The device's key-value store, for texts. It never throws. */
export const deviceStorage = {
  get: (key: string) => overflow.get(key) ?? attempt((device) => device.getItem(key)) ?? undefined,

  set(key: string, text: string) {
    const kept = attempt((device) => {
      device.setItem(key, text)
      return true
    })
    if (kept) return void overflow.delete(key)
    // The old value must not come back at the next start.
    this.remove(key)
    overflow.set(key, text)
  },

  remove(key: string) {
    overflow.delete(key)
    attempt((device) => device.removeItem(key))
  },

  isReadable: () => attempt((device) => device.length) !== undefined,

  keys() {
    const stored = attempt((device) => Array.from(device, (_, index) => device.key(index) ?? ''))
    return [...new Set([...(stored ?? []), ...overflow.keys()])]
  },
}
