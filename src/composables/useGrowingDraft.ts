import { useTimeoutFn } from '@vueuse/core'
import { watch } from 'vue'
import { storeDraft } from '@/common/edits/drafts'
import type { StorageKey, StorageKeys } from '@/common/storage'
import { onPageHide, usePage } from '@/runtime/page'

const PAUSE_MS = 300

/**
 * Stores a draft while it grows: a phone ends an app in the background without a word. Undefined removes it. A closed
 * page stores nothing more: after "不保存" the draft would be back.
 */
export function useGrowingDraft<Key extends StorageKey>(key: Key, draft: () => StorageKeys[Key] | undefined) {
  const page = usePage()
  const store = () => {
    stop()
    if (page.place !== 'gone') storeDraft(key, draft())
  }
  const { start, stop } = useTimeoutFn(store, PAUSE_MS, { immediate: false })
  // A draft that was sent must not come back.
  watch(draft, (grown) => (grown ? start() : store()), { deep: true })
  // A draft may hold what no watcher sees, such as the ticks that a case file keeps in storage.
  onPageHide(store)
  return { stop }
}
