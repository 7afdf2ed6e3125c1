import type { SecureStoragePlugin } from '@aparajita/capacitor-secure-storage'

let latest: Promise<unknown> = Promise.resolve()

/**
 * Runs one access to the secure storage after the other, so that a token is never written after the sign-out that
 * should remove it.
 */
function inTurn<T>(step: (store: SecureStoragePlugin, thisDeviceOnly: number) => Promise<T>): Promise<T> {
  const done = latest.then(async () => {
    const { SecureStorage, KeychainAccess } = await import('@aparajita/capacitor-secure-storage')
    return step(SecureStorage, KeychainAccess.whenUnlockedThisDeviceOnly)
  })
  latest = done.catch(() => {})
  return done
}

/**
 * The phone's secure storage, Keychain or Keystore, which only a shell can use. What is stored there never leaves this
 * phone.
 */
export const safe = {
  read: (name: string) => inTurn((store) => store.get(name, false)),
  write: (name: string, text: string) =>
    inTurn((store, thisDeviceOnly) => store.set(name, text, false, false, thisDeviceOnly)),
  remove: (name: string) => inTurn((store) => store.remove(name)),
}
