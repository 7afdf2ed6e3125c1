import { comparableJson, copyOf, isRecord } from '../json'

type Row = Record<string, unknown>

export interface MergeOptions {
  /**
   * Fields whose parts are independent. The parts are merged one by one, and a conflict has a path like
   * "serviceProduct.price".
   */
  mergeByPart?: readonly string[]
  /**
   * Gives the key of a row, such as the day of a plan's visit. It counts where the row has no id yet, or all rows of the
   * list have got new ones.
   */
  keyOf?: (row: never) => unknown
  /**
   * Fields that list codes, pictures or people. Their entries are merged one by one, since each is either there or not.
   */
  mergeByEntry?: readonly string[]
  /** Groups of fields that mean something only together, such as a number and its unit: each comes from one side. */
  mergeTogether?: readonly (readonly string[])[]
  /**
   * The field of a group that the others describe, such as the indicator that has two limits. As long as nobody has
   * changed it, the others are merged one by one.
   */
  mergeSubject?: string
}

export const areEqual = (one: unknown, other: unknown) => comparableJson(one) === comparableJson(other)

/**
 * Whether nobody has changed a value: `now` still has all that `was` had. What only the server adds, such as ids, is no
 * change.
 */
function isUnchangedSince(now: unknown, was: unknown): boolean {
  if (isRecord(was) && isRecord(now))
    return Object.keys(was).every((name) => isUnchangedSince(now[name], was[name]))
  if (Array.isArray(was) && Array.isArray(now))
    return was.length === now.length && was.every((part, at) => isUnchangedSince(now[at], part))
  return areEqual(now, was)
}

const isList = (value: unknown): value is unknown[] => Array.isArray(value)

/**
 * What an entry in a list of codes is known by: its id if it is a record, else the entry itself. A record's other
 * fields, such as a person's title, are not edited here.
 */
const codeOf = (code: unknown) => (isRecord(code) ? code.id : code)
const isIn = (codes: unknown[], code: unknown) => codes.some((other) => codeOf(other) === codeOf(code))

/**
 * Merges two versions of a list of codes: what one side has added is in it, and what one side has taken out is not. So
 * these lists are never in conflict.
 */
const mergeCodes = (was: unknown[], mine: unknown[], theirs: unknown[]) => [
  ...theirs.filter((code) => isIn(mine, code) || !isIn(was, code)),
  ...mine.filter((code) => !isIn(was, code) && !isIn(theirs, code)),
]

/** The value of a field, by a path such as "serviceProduct.price". */
export const valueAt = (record: unknown, path: string) =>
  path.split('.').reduce((part, name) => (isRecord(part) ? part[name] : undefined), record)

/**
 * Applies the edits between `before` and `edited` to the record as it is `now`: field by field, and in lists row by
 * row. A field that both sides have changed, to different values, keeps the edited value, and `conflicts` gets its
 * path. So does a list in which one side has removed a row that the other side has changed.
 *
 * `sent` is a draft that was sent and got no answer. A field in which the record has the value of `sent` counts as
 * saved by this phone, and not as changed by somebody else.
 */
export function merge<T extends object>(
  before: T,
  edited: T,
  now: T,
  {
    mergeByPart = [],
    keyOf = () => undefined,
    mergeByEntry = [],
    mergeTogether = [],
    mergeSubject,
  }: MergeOptions = {},
  sent?: object,
) {
  const conflicts = new Set<string>()
  const keyOfRow = (row: Row) => keyOf(row as never)
  /** What a row is known by, the most reliable first. A member who was only just picked has no `id` yet. */
  const marks = [(row: Row) => row.id, (row: Row) => row.userId, keyOfRow]

  /** Whether a value is a list whose rows can be told apart. Any other list is merged as one value. */
  const isRows = (list: unknown): list is Row[] =>
    Array.isArray(list) && list.every((row) => isRecord(row) && marks.some((markOf) => markOf(row)))

  /** For each row, the same row in all versions of the record. */
  const versionsOf = new Map<Row, Row[]>()
  const rowIn = (list: unknown, row: Row) =>
    isRows(list) ? list.find((other) => versionsOf.get(row)?.includes(other)) : undefined

  /**
   * Finds the same rows in several versions of a value. They all get the id from the last version, since some servers
   * give the rows of a list new ids at each save.
   */
  function matchRows(values: unknown[]) {
    const matched: Row[][] = []
    for (const list of values.filter(isRows)) {
      const [rows, known] = [new Set(list), new Set(matched)]
      const ids = new Set(matched.flat().map(({ id }) => id))
      const isRewritten = !list.some(({ id }) => ids.has(id))
      for (const markOf of marks)
        for (const row of rows) {
          // A row without an id is new, even if the doctor has just removed one with the same key. While other rows have
          // kept their ids, so is a row with a new id: a colleague's own visit on the same day.
          const isOther = ({ id }: Row) => markOf === keyOfRow && id && !(row.id && isRewritten)
          const isSame = (other: Row) => markOf(row) && markOf(other) === markOf(row) && !isOther(other)
          const versions = [...known].find((each) => each.some(isSame))
          if (!versions) continue
          versions.push(row)
          known.delete(versions)
          rows.delete(row)
        }
      matched.push(...Array.from(rows, (row) => [row]))
    }
    for (const versions of matched) {
      for (const row of versions) {
        row.id = versions.at(-1)?.id
        versionsOf.set(row, versions)
      }
      matchRows(versions)
    }
    const records = values.filter(isRecord)
    for (const name of Object.keys(records.at(-1) ?? {}))
      if (!mergeByEntry.includes(name)) matchRows(records.map((record) => record[name]))
  }

  function mergeField(was: unknown, mine: unknown, theirs: unknown, sent: unknown, name: string): unknown {
    // Comes first, since `sent` may have an answer for each part: the doctor may have taken back what has arrived.
    if (mergeByPart.includes(name) && isRecord(was) && isRecord(mine) && isRecord(theirs))
      return mergeRecord(was, mine, theirs, sent, (field) => `${name}.${field}`)
    if (areEqual(mine, theirs)) return theirs
    if (areEqual(theirs, was)) return mine
    // Also without an edit, since the doctor may have taken back a row that has arrived.
    if (isRows(mine) && isRows(theirs)) return mergeRows(was, mine, theirs, sent, name)
    if (areEqual(mine, was)) return theirs
    conflicts.add(name)
    return mine
  }

  function mergeRecord(was: Row, mine: Row, theirs: Row, sent: unknown, nameOf: (field: string) => string) {
    for (const [name, now] of Object.entries(isRecord(sent) ? theirs : {})) {
      const out = valueAt(sent, name)
      if (!isUnchangedSince(now, out)) continue
      was[name] = now
      if (areEqual(mine[name], out)) mine[name] = now
    }
    const differ = (one: Row, other: Row, names: readonly string[]) =>
      names.some((name) => !areEqual(one[name], other[name]))

    const merged = Object.keys({ ...theirs, ...mine }).map((name): [string, unknown] => {
      const [before, own, now] = [was[name], mine[name], theirs[name]]
      if (mergeByEntry.includes(name) && isList(before) && isList(own) && isList(now))
        return [name, mergeCodes(before, own, now)]
      const group = mergeTogether.find((names) => names.includes(name))
      const subject = group?.filter((member) => member === mergeSubject)
      if (!group || (subject?.length && !differ(mine, was, subject) && !differ(theirs, was, subject)))
        return [name, mergeField(before, own, now, valueAt(sent, name), nameOf(name))]
      const isMine = differ(mine, was, group) && differ(mine, theirs, group)
      if (isMine && !areEqual(before, now)) conflicts.add(nameOf(name))
      return [name, isMine ? own : now]
    })
    return Object.fromEntries(merged)
  }

  /** Merges two lists row by row. For a conflict within a row, `conflicts` gets the path of the list. */
  function mergeRows(was: unknown, mine: Row[], theirs: Row[], sent: unknown, list = ''): Row[] {
    /** Whether a row is new, or has changed since. The server may not keep all of a row, such as a member's picture. */
    const isNewOrChanged = (row: Row, former?: Row) =>
      !former || Object.keys(former).some((name) => name in row && !isUnchangedSince(row[name], former[name]))

    const kept = theirs.flatMap((row) => {
      const [former, own, out] = [was, mine, sent].map((rows) => rowIn(rows, row))
      if (own) return [mergeRecord(former ?? {}, own, row, out, (field) => list || field)]
      // Either the doctor has removed the row, or a colleague has added it.
      if (!isNewOrChanged(row, former) || !isNewOrChanged(row, out)) return []
      if (former) conflicts.add(list)
      return former ? [] : [row]
    })
    const added = mine.filter((row) => {
      const former = rowIn(was, row)
      if (rowIn(theirs, row) || !isNewOrChanged(row, former)) return false
      if (former) conflicts.add(list)
      return true
    })
    return [...kept, ...added]
  }

  const versions = copyOf([sent, before, edited, now])
  matchRows(versions)
  const [out, was, mine, theirs] = versions as [unknown, Row, Row, Row]
  const value =
    isRows(mine) && isRows(theirs)
      ? mergeRows(was, mine, theirs, out)
      : mergeRecord(was, mine, theirs, out, (field) => field)
  return { value: value as T, conflicts: [...conflicts] }
}
