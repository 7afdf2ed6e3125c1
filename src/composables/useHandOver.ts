import { watch } from 'vue'
import { storage, type StorageKey, type StorageKeys } from '@/common/storage'
import { openPicker, topPage } from '@/runtime/navigation'
import { usePage } from '@/runtime/page'

/**
 * Gives the function that opens a picker. When the picker has left a value under `key` and this page is on top again,
 * `onPick` gets the value, once. No other page takes it, and a stale value is never mistaken for a pick.
 */
export function useHandOver<K extends StorageKey>(key: K, onPick: (value: StorageKeys[K]) => unknown) {
  const page = usePage()
  let awaited = false

  watch(
    () => topPage() === page,
    (onTop) => {
      if (!onTop || !awaited) return
      awaited = false
      const value = storage.take(key)
      if (value !== undefined) return onPick(value)
    },
  )

  /** `current` is what the picker finds under the key, for one that starts from the present choice. */
  return function pick(address: string | undefined, current?: StorageKeys[K]) {
    storage.set(key, current)
    awaited = true
    return openPicker(address)
  }
}
