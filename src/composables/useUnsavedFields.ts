import { unref, type MaybeRef } from 'vue'
import { useUnsaved } from './useUnsaved'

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
  /** Whether these differ from the server's is known only once that has sent its own. */
  let restored: string[] = []

  function changes() {
    const before = new Map<string, unknown>(Object.entries(saved()))
    return Object.entries(unref(draft)).filter(
      ([field, value]) =>
        restored.includes(field) || JSON.stringify(value) !== JSON.stringify(before.get(field)),
    )
  }
  const fieldsOf = (entries: Array<[string, unknown]>) =>
    Object.fromEntries(entries.map(([field, value]) => [field, value ?? undefined])) as Partial<Draft>

  /** An emptied field is null. */
  const stored = useUnsaved<Record<string, unknown>>(name, () =>
    isEdited() ? Object.fromEntries(changes().map(([field, value]) => [field, value ?? null])) : undefined,
  )
  restored = Object.keys(stored ?? {})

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
