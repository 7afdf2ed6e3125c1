import { onBeforeUnmount, watch } from 'vue'
import { storage } from '@/common/storage'
import { usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useGrowingDraft } from './useGrowingDraft'

declare module '@/common/storage' {
  interface StorageKeys {
    /** What is unsaved on an open page, or on one that was open when the app ended. */
    [form: `form-${string}`]: object
  }
}

export const RESTORED = '已恢复上次未保存的内容'

/**
 * Stores what is unsaved on this page, should the app end, until the page is saved or left. Gives what an ended app has
 * left. The name must say what the page is about, and be the same on every way to it.
 */
export function useUnsaved<Unsaved extends object>(name: string, unsaved: () => Unsaved | undefined) {
  const page = usePage()
  // A picker starts from what its opener lends it.
  if (!name || page.isPicker) return undefined

  const key = `form-${name}` as const
  const left = storage.get(key) as Unsaved | undefined
  /** What was left stays stored until the page has taken it over. */
  let hasBegun = false
  useGrowingDraft(key, () => {
    const now = unsaved()
    hasBegun ||= !!now
    return hasBegun ? now : left
  })
  const forget = () => storage.remove(key)
  onBeforeUnmount(forget)
  // The page that takes this one's place may hold the same form, and is set up before this one is unmounted.
  watch(
    () => page.place === 'gone',
    (gone) => gone && forget(),
    { flush: 'sync' },
  )
  if (left) msg(RESTORED)
  return left
}
