import { onBeforeUnmount, unref, watch, type MaybeRef } from 'vue'
import { storage } from '@/common/storage'
import { usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useGrowingDraft } from './useGrowingDraft'

declare module '@/common/storage' {
  interface StorageKeys {
    /** The changed fields of an open form, or of one that was open when the app ended. An emptied one is null. */
    [form: `form-${string}`]: Record<string, unknown>
  }
}

/**
 * What is typed into a form outlives the app, until the form is saved or left. Only the fields that differ from
 * `saved` are stored, so that the others are as fresh as the server has them.
 */
export function useUnsavedFields<Draft extends object>(
  name: string,
  draft: MaybeRef<Draft>,
  saved: () => Draft,
  isEdited: () => boolean,
) {
  const page = usePage()
  // A picker starts from what its opener lends it.
  if (!name || page.isPicker) return { take: () => undefined }

  const key = `form-${name}` as const
  const stored = storage.get(key)
  /** Whether these differ from the server's is known only once that has sent its own. */
  let restored = Object.keys(stored ?? {})

  function changes() {
    const before = new Map<string, unknown>(Object.entries(saved()))
    return Object.entries(unref(draft)).filter(
      ([field, value]) =>
        restored.includes(field) || JSON.stringify(value) !== JSON.stringify(before.get(field)),
    )
  }
  const fieldsOf = (entries: Array<[string, unknown]>) =>
    Object.fromEntries(entries.map(([field, value]) => [field, value ?? undefined])) as Partial<Draft>

  useGrowingDraft(key, () =>
    isEdited() ? Object.fromEntries(changes().map(([field, value]) => [field, value ?? null])) : undefined,
  )
  const forget = () => storage.remove(key)
  onBeforeUnmount(forget)
  // The page that takes this one's place may hold the same form, and is set up before this one is unmounted.
  watch(
    () => page.place === 'gone',
    (gone) => gone && forget(),
    { flush: 'sync' },
  )
  if (stored) msg('已恢复上次未保存的内容')

  return {
    found: stored && fieldsOf(Object.entries(stored)),
    /** What was restored, and typed since, for the moment when the server's fields come. Given once. */
    take() {
      if (!restored.length) return undefined
      const fields = fieldsOf(changes())
      restored = []
      return fields
    },
  }
}
