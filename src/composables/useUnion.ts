import { isRecord } from '@/common/json'
import { merge, type MergeOptions } from '@/common/merge'
import { useOverwriteQuestion, type FieldNames } from './useOverwriteQuestion'

const isEmpty = (value: unknown) => (value ?? '') === '' || (Array.isArray(value) && !value.length)

/** What both sides would have come from: where one is empty, it counts as unchanged there. */
function originOf(entered: unknown, stored: unknown): unknown {
  if (isEmpty(entered)) return entered
  if (isEmpty(stored)) return stored
  if (!isRecord(entered) || !isRecord(stored)) return undefined
  const names = Object.keys({ ...entered, ...stored })
  return Object.fromEntries(names.map((name) => [name, originOf(entered[name], stored[name])]))
}

/**
 * Puts what was entered anew into a record of the same thing that stands already. What was left empty here stays as it is
 * there. Where both have something, the doctor is asked; resolves with undefined if he thinks better of it.
 */
export function useUnion<Model extends object>(names: FieldNames, options?: MergeOptions) {
  const mayOverwrite = useOverwriteQuestion(names)

  return async function unite(entered: Model, stored: Model) {
    const { value, conflicts } = merge(originOf(entered, stored) as Model, entered, stored, options)
    return (await mayOverwrite(conflicts)) ? value : undefined
  }
}
