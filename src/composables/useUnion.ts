import type { FieldWords } from '@/common/edits/fieldWords'
import { areEqual, type MergeOptions } from '@/common/edits/merge'
import { loaded, undecided } from '@/common/edits/versions'
import { isRecord } from '@/common/json'
import { useOverwriteQuestion } from './useOverwriteQuestion'

const isEmpty = (value: unknown) => (value ?? '') === '' || (Array.isArray(value) && !value.length)

/** What both sides would have come from: where one is empty, it counts as unchanged there. */
function originOf(entered: unknown, stored: unknown): unknown {
  if (isEmpty(entered)) return entered
  if (isEmpty(stored) || areEqual(entered, stored)) return stored
  if (!isRecord(entered) || !isRecord(stored)) return undefined
  const names = Object.keys({ ...entered, ...stored })
  return Object.fromEntries(names.map((name) => [name, originOf(entered[name], stored[name])]))
}

/**
 * Puts what was entered anew into a record of the same thing that stands already. What was left empty here stays as it is
 * there. Where both have something, the doctor is asked; resolves with undefined if he thinks better of it.
 */
export function useUnion<Model extends object>(words: FieldWords, options?: MergeOptions) {
  const mayOverwrite = useOverwriteQuestion(words)

  return async function unite(entered: Model, stored: Model) {
    const versions = { base: originOf(entered, stored) as Model, shown: entered }
    const union = loaded(versions, stored, options)
    return (await mayOverwrite(undecided(union, options))) ? union.shown : undefined
  }
}
