import { copyOf } from '../json'
import { areEqual, merge, valueAt, type MergeOptions } from './merge'

/** A record while it is edited. Each function below returns the next state; a save calls them in this order. */
export interface Versions<Draft extends object> {
  /**
   * The record that the edits were made to. A field in conflict keeps its old value here until the doctor has decided.
   */
  base: Draft
  /** The draft on the screen. */
  shown: Draft
  /** The draft that was sent and got no answer. The server may have it. */
  sent?: Draft
  /** The record as it was last read from the server. What this phone stores is a `StoredForm`. */
  stored?: Draft
}

/** A field that was changed here and elsewhere, to different values. */
export interface Conflict {
  /** Where the field is in the record, such as "serviceProduct.price". */
  path: string
  /** The server's value of the field. */
  there: unknown
  /** The value in the doctor's draft. */
  here: unknown
  /** Whether this field is not in conflict itself, but belongs to one that is, as a unit belongs to its number. */
  isContext?: boolean
}

/**
 * Merges a record that has just been read into the draft: the doctor's edits stay, all other fields take the new
 * values.
 */
export function mergeStored<Draft extends object>(
  versions: Versions<Draft>,
  stored: Draft,
  merging?: MergeOptions,
): Versions<Draft> {
  const { base, shown, sent } = versions
  const { value, conflicts } = merge(base, shown, stored, merging, sent)
  const next = copyOf(stored)
  for (const path of conflicts) {
    const end = path.lastIndexOf('.')
    const owner = end < 0 ? next : (valueAt(next, path.slice(0, end)) as object)
    Reflect.set(owner, path.slice(end + 1), valueAt(base, path))
  }
  return { ...versions, base: next, shown: value, stored }
}

/** The conflicts that the doctor has to decide, each with the fields that belong to it (`mergeTogether`). */
export function openConflicts<Draft extends object>(versions: Versions<Draft>, merging: MergeOptions = {}) {
  const { base, shown, stored = base } = versions
  const conflictAt = (path: string): Conflict => ({
    path,
    there: valueAt(stored, path),
    here: valueAt(shown, path),
  })
  const open = merge(base, shown, stored, merging).conflicts.map(conflictAt)

  const paths = open.flatMap(({ path }) => {
    const owner = path.slice(0, path.lastIndexOf('.') + 1)
    const group = merging.mergeTogether?.find((names) => names.includes(path.slice(owner.length)))
    return group?.map((name) => owner + name) ?? path
  })
  return [...new Set(paths)].map(
    (path) => open.find((conflict) => conflict.path === path) ?? { ...conflictAt(path), isContext: true },
  )
}

/** Ends the conflicts after the doctor has kept the draft's text, which now counts as an edit of `stored`. */
export const keepOwnText = <Draft extends object>(
  versions: Versions<Draft>,
  stored = versions.base,
): Versions<Draft> => ({ ...versions, base: stored })

/** Notes the draft as sent, right before the save goes out. */
export const markSent = <Draft extends object>(versions: Versions<Draft>): Versions<Draft> => ({
  ...versions,
  sent: copyOf(versions.shown),
})

/**
 * Applies the server's answer to a save. After a successful save only what was typed since is an edit. Without an
 * answer, don't call this: the draft then stays in `sent`.
 */
export const applyAnswer = <Draft extends object>(
  { sent, ...versions }: Versions<Draft>,
  isSaved: boolean,
): Versions<Draft> => (isSaved && sent ? { base: sent, shown: versions.shown, stored: sent } : versions)

/** The fields in which a draft differs from the stored record. */
export const unsavedFields = (shown: object, stored: object): Conflict[] =>
  Object.keys({ ...shown, ...stored })
    .map((path) => ({ path, there: valueAt(stored, path), here: valueAt(shown, path) }))
    .filter(({ there, here }) => !areEqual(there, here))

const pick = (state: object, names: string[]) =>
  Object.fromEntries(names.map((name) => [name, Reflect.get(state, name)]))

/**
 * The edits as the phone stores them in case the app ends: only the edited fields, since the others are read again. A
 * group of fields (`mergeTogether`) is stored whole, or the merge would take those that are missing for emptied ones.
 * The fields in `chosenAnew` are left out.
 */
export function toStoredEdits<Draft extends object>(
  { base, shown, sent }: Versions<Draft>,
  chosenAnew: (keyof Draft)[] = [],
  { mergeTogether = [] }: MergeOptions = {},
) {
  const isEdited = (name: string) =>
    [shown, sent ?? base].some((state) => !areEqual(Reflect.get(state, name), Reflect.get(base, name)))
  const groupOf = (name: string) => mergeTogether.find((names) => names.includes(name)) ?? [name]
  const names = Object.keys({ ...shown, ...sent }).filter(
    (name) => !chosenAnew.includes(name as keyof Draft) && groupOf(name).some(isEdited),
  )
  if (!names.length) return undefined
  return {
    edited: pick(shown, names),
    base: pick(base, names),
    sent: sent && pick(sent, names),
  }
}

/** What phones have stored: earlier versions of the app kept a text that came too late for its record in `beside`. */
type StoredEdits = NonNullable<ReturnType<typeof toStoredEdits>> & {
  beside?: { path: string; here: unknown; isUnsent?: boolean }[]
}

/** Lays stored edits over a record that has been read again. */
export function restoreEdits<Draft extends object>(
  { base, shown }: Versions<Draft>,
  { beside = [], ...kept }: StoredEdits,
): Versions<Draft> {
  const late = beside.filter(({ isUnsent }) => isUnsent).map(({ path, here }) => [path, here])
  const edited = { ...kept.edited, ...Object.fromEntries(late) }
  // The stored `base`, `edited` and `sent` may each lack some fields, since storage drops empty ones.
  const names = Object.keys({ ...kept.base, ...edited, ...kept.sent })
  const over = (state: Draft, fields: object) => ({ ...state, ...pick(fields, names) })
  return {
    base: over(base, kept.base),
    shown: over(shown, edited),
    sent: kept.sent && over(base, kept.sent),
  }
}
