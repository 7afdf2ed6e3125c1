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
  /**
   * The fields that an ended app has left. They stay stored until the server's record has come, also where they equal
   * the still empty form: a name that was emptied is an edit.
   */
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
    /** The restored fields and what was typed since, to be laid over the server's record when that comes. Given once. */
    take() {
      if (!restored.length) return undefined
      const fields = fieldsOf(changes())
      restored = []
      return fields
    },
  }
}
