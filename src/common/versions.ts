import { copyOf } from './json'
import { areEqual, merge, valueAt, type MergeOptions } from './merge'

/** A record while it is edited. Each step below gives the next value; they stand in the order in which a save takes them. */
export interface Versions<Draft extends object> {
  /** What the edits were made to. What is disputed stays as it was, until the doctor has been asked. */
  base: Draft
  /** What stands on the screen. */
  shown: Draft
  /** What went out and got no answer, so that the server may have it. */
  sent?: Draft
  /** What the server has, as it was last read. */
  stored?: Draft
}

/** The record has come, for the first time or anew. It goes under the edits, never over them. */
export function loaded<Draft extends object>(
  { base, shown, sent }: Versions<Draft>,
  stored: Draft,
  merging?: MergeOptions,
): Versions<Draft> {
  const { value, conflicts } = merge(base, shown, stored, { ...merging, sent })
  const next = copyOf(stored)
  for (const path of conflicts) {
    const end = path.lastIndexOf('.')
    const owner = end < 0 ? next : (valueAt(next, path.slice(0, end)) as object)
    Reflect.set(owner, path.slice(end + 1), valueAt(base, path))
  }
  return { base: next, shown: value, sent, stored }
}

/** The fields that were changed here and elsewhere, to different values. */
export const disputed = <Draft extends object>(
  { base, shown, stored = base }: Versions<Draft>,
  merging?: MergeOptions,
) => merge(base, shown, stored, merging).conflicts

/** The doctor wants his own there. */
export const settled = <Draft extends object>(versions: Versions<Draft>, stored: Draft): Versions<Draft> => ({
  ...versions,
  base: stored,
})

export const sending = <Draft extends object>(versions: Versions<Draft>): Versions<Draft> => ({
  ...versions,
  sent: copyOf(versions.shown),
})

/** After a yes, only what was typed meanwhile is an edit. What gets no answer takes no step: it remains `sent`. */
export const answered = <Draft extends object>(
  { sent, ...versions }: Versions<Draft>,
  isSaved: boolean,
): Versions<Draft> => (isSaved && sent ? { ...versions, base: sent, stored: sent } : versions)

/** Nothing can be saved any more. */
export const closed = <Draft extends object>(stored: Draft): Versions<Draft> => ({
  base: stored,
  shown: stored,
  stored,
})

const pick = (state: object, names: string[]) =>
  Object.fromEntries(names.map((name) => [name, Reflect.get(state, name)]))

/** The edited fields alone, to be kept over an ended app: the others are read anew. */
export function keep<Draft extends object>(
  { base, shown, sent }: Versions<Draft>,
  unstored: (keyof Draft)[] = [],
) {
  const isEdited = (name: keyof Draft) =>
    !unstored.includes(name) && [shown, sent ?? base].some((state) => !areEqual(state[name], base[name]))
  const names = Object.keys({ ...shown, ...sent }).filter((name) => isEdited(name as keyof Draft))
  if (!names.length) return undefined
  return { edited: pick(shown, names), base: pick(base, names), sent: sent && pick(sent, names) }
}

export function restored<Draft extends object>(
  { base, shown }: Versions<Draft>,
  kept: NonNullable<ReturnType<typeof keep>>,
): Versions<Draft> {
  // A field that is left out was empty.
  const names = Object.keys({ ...kept.base, ...kept.edited, ...kept.sent })
  const over = (state: Draft, fields: object) => ({ ...state, ...pick(fields, names) })
  return {
    base: over(base, kept.base),
    shown: over(shown, kept.edited),
    sent: kept.sent && over(base, kept.sent),
  }
}
