import { copyOf, isRecord } from '../json'
import { areEqual, merge, valueAt, type MergeOptions } from './merge'

/** A record while it is edited. Each step below gives the next value; they stand in the order in which a save takes them. */
export interface Versions<Draft extends object> {
  /**
   * The record that the edits were made to. A disputed field keeps its former value here until the doctor has been
   * asked.
   */
  base: Draft
  /** The draft on the screen. */
  shown: Draft
  /** The draft that went out and got no answer. The server may have it. */
  sent?: Draft
  /** The record as it was last read from the server. What this phone keeps is a `StoredForm`. */
  stored?: Draft
  /** The form's `outcome` as the doctor last saw it, if others' changes have altered it and he has not agreed yet. */
  meant?: string
  /** The texts that lie beside the form, until it is saved or the doctor puts them away. */
  beside?: SideNote[]
}

/** A field that was changed here and elsewhere, to different values. */
export interface Dispute {
  /** Such as "serviceProduct.price". */
  path: string
  there: unknown
  here: unknown
  /** Nobody has changed this field there, but it means something only together with one that was changed. */
  isContext?: boolean
}

/** A dispute whose other text the doctor wants to keep in sight. */
export interface SideNote extends Dispute {
  /** Somebody else has closed the record, so that what was typed here can't be saved. */
  isUnsent?: boolean
}

/** The record has come, for the first time or anew. It goes under the edits, never over them. */
export function withStored<Draft extends object>(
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

export function disputes<Draft extends object>(
  { base, shown, stored = base }: Versions<Draft>,
  merging?: MergeOptions,
): Dispute[] {
  const { conflicts } = merge(base, shown, stored, merging)
  return conflicts.map((path) => ({ path, there: valueAt(stored, path), here: valueAt(shown, path) }))
}

/**
 * The fields about which the doctor has to be asked, each with those that give it its meaning. A doctor who has the
 * other text beside the form, and has changed his own since, has put both together and is not asked.
 */
export function undecided<Draft extends object>(versions: Versions<Draft>, merging: MergeOptions = {}) {
  const { shown, stored, beside = [] } = versions
  const isDecided = ({ path, there, here }: Dispute) =>
    beside.some((asked) => asked.path === path && areEqual(asked.there, there) && !areEqual(asked.here, here))
  const open = disputes(versions, merging).filter((dispute) => !isDecided(dispute))

  const paths = open.flatMap(({ path }) => {
    const owner = path.slice(0, path.lastIndexOf('.') + 1)
    const group = merging.together?.find((names) => names.includes(path.slice(owner.length)))
    return group?.map((name) => owner + name) ?? path
  })
  return [...new Set(paths)].map(
    (path): Dispute =>
      open.find((dispute) => dispute.path === path) ?? {
        path,
        there: valueAt(stored, path),
        here: valueAt(shown, path),
        isContext: true,
      },
  )
}

export const addSideNotes = <Draft extends object>(
  versions: Versions<Draft>,
  asked: SideNote[],
): Versions<Draft> => ({
  ...versions,
  beside: [
    ...(versions.beside ?? []).filter(({ path }) => asked.every((dispute) => dispute.path !== path)),
    ...asked,
  ],
})

export const removeSideNotes = <Draft extends object>(
  versions: Versions<Draft>,
  texts: readonly SideNote[],
): Versions<Draft> => ({ ...versions, beside: versions.beside?.filter((text) => !texts.includes(text)) })

/** The doctor has chosen his own text over the one in `stored`, and so it is now an edit of that one. */
export const keepOwnText = <Draft extends object>(
  versions: Versions<Draft>,
  stored = versions.base,
): Versions<Draft> => ({ ...versions, base: stored })

export const markSent = <Draft extends object>(versions: Versions<Draft>): Versions<Draft> => ({
  ...versions,
  sent: copyOf(versions.shown),
})

/**
 * After a yes, only what was typed meanwhile is an edit. Without an answer this step is not taken, and the draft stays
 * in `sent`.
 */
export const applyAnswer = <Draft extends object>(
  { sent, ...versions }: Versions<Draft>,
  isSaved: boolean,
): Versions<Draft> => (isSaved && sent ? { base: sent, shown: versions.shown, stored: sent } : versions)

/** Somebody else has closed the record. What is stored shows, and what was typed lies beside it. */
export function closeRecord<Draft extends object>(
  versions: Versions<Draft>,
  stored: Draft,
  merging: MergeOptions = {},
): Versions<Draft> {
  const { shown, beside } = withStored(versions, stored, merging)
  const unsent = differences(shown, stored, merging.loose).map((path) => ({
    path,
    there: valueAt(stored, path),
    here: valueAt(shown, path),
    isUnsent: true,
  }))
  return addSideNotes({ base: stored, shown: stored, stored, beside }, unsent)
}

function differences(one: object, other: object, loose: readonly string[] = [], within = ''): string[] {
  return Object.keys({ ...one, ...other }).flatMap((name) => {
    const [path, mine, theirs] = [within + name, Reflect.get(one, name), Reflect.get(other, name)]
    if (areEqual(mine, theirs)) return []
    const isLoose = loose.includes(path) && isRecord(mine) && isRecord(theirs)
    return isLoose ? differences(mine, theirs, loose, `${path}.`) : path
  })
}

const pick = (state: object, names: string[]) =>
  Object.fromEntries(names.map((name) => [name, Reflect.get(state, name)]))

/** What the phone keeps should the app end: the edited fields alone, since the others are read anew. */
export function toStoredEdits<Draft extends object>(
  { base, shown, sent, beside, meant }: Versions<Draft>,
  chosenAnew: (keyof Draft)[] = [],
) {
  const isEdited = (name: keyof Draft) =>
    !chosenAnew.includes(name) && [shown, sent ?? base].some((state) => !areEqual(state[name], base[name]))
  const names = Object.keys({ ...shown, ...sent }).filter((name) => isEdited(name as keyof Draft))
  if (!names.length && !beside?.length) return undefined
  return {
    edited: pick(shown, names),
    base: pick(base, names),
    sent: sent && pick(sent, names),
    beside,
    meant,
  }
}

export function restoreEdits<Draft extends object>(
  { base, shown }: Versions<Draft>,
  kept: NonNullable<ReturnType<typeof toStoredEdits>>,
): Versions<Draft> {
  // The phone stores no empty fields, so each of the three may lack some.
  const names = Object.keys({ ...kept.base, ...kept.edited, ...kept.sent })
  const over = (state: Draft, fields: object) => ({ ...state, ...pick(fields, names) })
  return {
    base: over(base, kept.base),
    shown: over(shown, kept.edited),
    sent: kept.sent && over(base, kept.sent),
    beside: kept.beside,
    meant: kept.meant,
  }
}
