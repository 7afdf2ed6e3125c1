import { watch } from 'vue'
import { storage, type StorageKey, type StorageKeys } from '@/common/storage'
import { openPicker, topPage } from '@/runtime/navigation'
import { usePage } from '@/runtime/page'

/**
 * Gives a function that opens a picker, which is a page of its own. When the picker has stored its value under `key`
 * and this page is on top again, `onPick` gets the value, once. No other page takes it, and a stale value is never
 * mistaken for a pick.
 */
export function usePickerPage<K extends StorageKey>(key: K, onPick: (value: StorageKeys[K]) => unknown) {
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

  /** Opens the picker. `current` is the present choice, for a picker that starts from it. */
  return function pick(address: string | undefined, current?: StorageKeys[K]) {
    storage.set(key, current)
    awaited = true
    return openPicker(address)
  }
}
