import type { SecureStoragePlugin } from '@aparajita/capacitor-secure-storage'

let latest: Promise<unknown> = Promise.resolve()

/** Takes one step after the other, so that no sign-in is written after its sign-out. */
function inTurn<T>(step: (store: SecureStoragePlugin, thisDeviceOnly: number) => Promise<T>): Promise<T> {
  const done = latest.then(async () => {
    const { SecureStorage, KeychainAccess } = await import('@aparajita/capacitor-secure-storage')
    return step(SecureStorage, KeychainAccess.whenUnlockedThisDeviceOnly)
  })
  latest = done.catch(() => {})
  return done
}

/** The phone's Keychain or Keystore, which only a shell reaches. What lies there never leaves this phone. */
export const safe = {
  read: (name: string) => inTurn((store) => store.get(name, false)),
  write: (name: string, text: string) =>
    inTurn((store, thisDeviceOnly) => store.set(name, text, false, false, thisDeviceOnly)),
  remove: (name: string) => inTurn((store) => store.remove(name)),
}
