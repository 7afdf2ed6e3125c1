import { isRecord } from './json'

interface Row {
  id?: unknown
  userId?: unknown
}

const areEqual = (one: unknown, other: unknown) => JSON.stringify(one) === JSON.stringify(other)

/** A list whose rows can be told apart. Any other list counts as one value. */
const isRows = (list: unknown): list is Row[] =>
  Array.isArray(list) && list.every((row) => isRecord(row) && (row.id || row.userId))

/** A member who was only just picked has no id yet. */
const rowIn = (rows: Row[], { id, userId }: Row) =>
  rows.find((row) => (id && row.id ? row.id === id : userId && row.userId === userId))

/**
 * Lays the edits that were made to a record over what has become of it elsewhere: field by field, and in lists row by
 * row. A field that was changed here and there, to different values, keeps the edit and is named in `conflicts`.
 * `loose` names the fields that hold several things which do not belong together: these too are merged one by one.
 */
export function merge<T extends object>(before: T, edited: T, now: T, loose: string[] = []) {
  const conflicts = new Set<string>()

  function mergeField(was: unknown, mine: unknown, theirs: unknown, name: string): unknown {
    if (areEqual(mine, was) || areEqual(mine, theirs)) return theirs
    if (areEqual(theirs, was)) return mine
    if (isRows(mine) && isRows(theirs)) return mergeRows(isRows(was) ? was : [], mine, theirs, name)
    if (loose.includes(name) && isRecord(was) && isRecord(mine) && isRecord(theirs))
      return mergeRecord(was, mine, theirs, name)
    conflicts.add(name)
    return mine
  }

  /** In a row the fields go by the name of the list. */
  function mergeRecord(was: object, mine: object, theirs: object, listName = ''): object {
    const fieldOf = (record: object, name: string): unknown => Reflect.get(record, name)
    const merged = Object.keys({ ...theirs, ...mine }).map((name): [string, unknown] => [
      name,
      mergeField(fieldOf(was, name), fieldOf(mine, name), fieldOf(theirs, name), listName || name),
    ])
    return Object.fromEntries(merged)
  }

  function mergeRows(was: Row[], mine: Row[], theirs: Row[], name = ''): Row[] {
    const kept = theirs.flatMap((row) => {
      const former = rowIn(was, row)
      const own = rowIn(mine, row)
      if (!former) return [row]
      return own ? [mergeRecord(former, own, row, name)] : []
    })
    return [...kept, ...mine.filter((row) => !rowIn(was, row) && !rowIn(theirs, row))]
  }

  const value =
    isRows(before) && isRows(edited) && isRows(now)
      ? mergeRows(before, edited, now)
      : mergeRecord(before, edited, now)
  return { value: value as T, conflicts: [...conflicts] }
}
