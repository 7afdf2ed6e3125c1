import type { FieldWords } from '@/common/edits/fieldWords'
import { areEqual, type MergeOptions } from '@/common/edits/merge'
import { mergeStored, openConflicts } from '@/common/edits/versions'
import { isRecord } from '@/common/json'
import { useOverwriteQuestion } from './useOverwriteQuestion'

const isEmpty = (value: unknown) => (value ?? '') === '' || (Array.isArray(value) && !value.length)

/**
 * Makes up the common base that a merge needs, for two values that were entered separately. If one of them is empty,
 * only the other one counts as changed.
 */
function originOf(entered: unknown, stored: unknown): unknown {
  if (isEmpty(entered)) return entered
  if (isEmpty(stored) || areEqual(entered, stored)) return stored
  if (!isRecord(entered) || !isRecord(stored)) return undefined
  const names = Object.keys({ ...entered, ...stored })
  return Object.fromEntries(names.map((name) => [name, originOf(entered[name], stored[name])]))
}

/**
 * Merges what was entered into the record as it is by now, which `read` gives. A save without `useForm` gives the
 * record as the doctor saw it as `base`. Without `base` a new record of the same thing was entered: where it has
 * nothing, the existing value stays. Where both have a value, the doctor is asked, and the record is read once more
 * after a yes. Resolves with undefined after a no, or if the record can't be read.
 */
export function useMergeIntoExisting<Model extends object>(words: FieldWords, options?: MergeOptions) {
  const mayOverwrite = useOverwriteQuestion(words)

  return async function unite(
    entered: Model,
    read: () => Promise<Model | undefined>,
    base?: Model,
  ): Promise<Model | undefined> {
    const stored = await read()
    if (!stored) return undefined
    const versions = { base: base ?? (originOf(entered, stored) as Model), shown: entered }
    const union = mergeStored(versions, stored, options)
    const asked = openConflicts(union, options)
    if (!asked.length) return union.shown
    return (await mayOverwrite(asked)) ? unite(union.shown, read, stored) : undefined
  }
}
