import { contentOf, isRecord } from '../json'

type Row = Record<string, unknown>

export interface MergeOptions {
  /**
   * Fields whose parts are independent. The parts are merged one by one, and a conflict has a path like
   * "serviceProduct.price".
   */
  loose?: readonly string[]
  /** Gives the key of a row without an id, such as a new visit of a plan. A row gets its id from the server. */
  keyOf?: (row: never) => unknown
  /**
   * Fields that list codes, pictures or people. Their entries are merged one by one, since each is either there or not.
   */
  codes?: readonly string[]
  /** Groups of fields that mean something only together, such as a number and its unit: each comes from one side. */
  together?: readonly (readonly string[])[]
  /**
   * The field of a group that the others describe, such as the indicator that has two limits. As long as nobody has
   * changed it, the others are merged one by one.
   */
  about?: string
}

export const areEqual = (one: unknown, other: unknown) => contentOf(one) === contentOf(other)

/**
 * Whether nobody has changed a value: `now` still has all that `was` had. What only the server adds, such as ids, is no
 * change.
 */
function holds(now: unknown, was: unknown): boolean {
  if (isRecord(was) && isRecord(now)) return Object.keys(was).every((name) => holds(now[name], was[name]))
  if (Array.isArray(was) && Array.isArray(now))
    return was.length === now.length && was.every((part, at) => holds(now[at], part))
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
  { loose = [], keyOf = () => undefined, codes = [], together = [], about }: MergeOptions = {},
  sent?: object,
) {
  const conflicts = new Set<string>()
  /**
   * The ids that tell a row from the others, the most reliable first. A member who was only just picked has no `id`
   * yet.
   */
  const marksOf = (row: Row) => [row.id, row.userId, keyOf(row as never)]

  /** Whether a value is a list whose rows can be told apart. Any other list is merged as one value. */
  const isRows = (list: unknown): list is Row[] =>
    Array.isArray(list) && list.every((row) => isRecord(row) && marksOf(row).some(Boolean))

  /**
   * Compares two rows by the most reliable id that both have. Gives the index of that id in `marksOf` if the rows are
   * the same, else -1.
   */
  function likeness(row: Row, other: Row) {
    const [marks, others] = [marksOf(row), marksOf(other)]
    const at = marks.findIndex((mark, place) => mark && others[place])
    return at >= 0 && marks[at] === others[at] ? at : -1
  }

  const rowIn = (rows: Row[], row: Row) =>
    marksOf(row)
      .map((_, at) => rows.find((other) => likeness(row, other) === at))
      .find(Boolean)

  /**
   * The rows of the record without those that the doctor has added, sent and then taken back. A row that somebody has
   * changed since stays. The server may not keep all of a row, such as a member's picture.
   */
  function withoutTakenBack(was: unknown, mine: unknown, theirs: unknown, name: string) {
    const out = sent && valueAt(sent, name)
    if (!isRows(out) || !isRows(mine) || !isRows(theirs)) return theirs
    return theirs.filter((row) => {
      const own = rowIn(out, row)
      if (!own || rowIn(mine, row) || (isRows(was) && rowIn(was, row))) return true
      return Object.keys(own).some((field) => field in row && !holds(row[field], own[field]))
    })
  }

  function mergeField(was: unknown, mine: unknown, stored: unknown, name: string): unknown {
    const theirs = withoutTakenBack(was, mine, stored, name)
    // Comes first, since `sent` may have an answer for each part: the doctor may have taken back what has arrived.
    if (loose.includes(name) && isRecord(was) && isRecord(mine) && isRecord(theirs))
      return mergeRecord(was, mine, theirs, (field) => `${name}.${field}`)
    if (areEqual(mine, was) || areEqual(mine, theirs)) return theirs
    if (areEqual(theirs, was)) return mine
    if (isRows(mine) && isRows(theirs)) return mergeRows(isRows(was) ? was : [], mine, theirs, name)
    conflicts.add(name)
    return mine
  }

  function mergeRecord(
    former: object,
    edited: object,
    theirs: object,
    nameOf: (field: string) => string,
  ): object {
    const [was, mine] = [{ ...former }, { ...edited }]
    for (const [name, now] of Object.entries(sent ? theirs : {})) {
      const out = valueAt(sent, nameOf(name))
      if (!holds(now, out)) continue
      Reflect.set(was, name, now)
      if (areEqual(Reflect.get(mine, name), out)) Reflect.set(mine, name, now)
    }
    const differ = (one: object, other: object, names: readonly string[]) =>
      names.some((name) => !areEqual(Reflect.get(one, name), Reflect.get(other, name)))

    const merged = Object.keys({ ...theirs, ...mine }).map((name): [string, unknown] => {
      const [before, own, now] = [was, mine, theirs].map((record): unknown => Reflect.get(record, name))
      if (codes.includes(name) && isList(before) && isList(own) && isList(now))
        return [name, mergeCodes(before, own, now)]
      const group = together.find((names) => names.includes(name))
      const subject = group?.filter((member) => member === about)
      if (!group || (subject?.length && !differ(mine, was, subject) && !differ(theirs, was, subject)))
        return [name, mergeField(before, own, now, nameOf(name))]
      const isMine = differ(mine, was, group) && differ(mine, theirs, group)
      if (isMine && !areEqual(before, now)) conflicts.add(nameOf(name))
      return [name, isMine ? own : now]
    })
    return Object.fromEntries(merged)
  }

  /** Merges two lists row by row. For a conflict within a row, `conflicts` gets the path of the list. */
  function mergeRows(was: Row[], mine: Row[], theirs: Row[], list = ''): Row[] {
    /**
     * For a row that one side has removed: whether the other side has changed the row since `former`, which is a
     * conflict.
     */
    function noteIfChanged(row: Row, former: Row) {
      const isChanged = Object.keys(former).some((name) => name in row && !holds(row[name], former[name]))
      if (isChanged) conflicts.add(list)
      return isChanged
    }
    const left = new Set(mine)
    const kept = theirs.flatMap((row) => {
      const former = rowIn(was, row)
      const own = rowIn([...left], row)
      if (own) {
        left.delete(own)
        return [mergeRecord(former ?? {}, own, row, (field) => list || field)]
      }
      if (former) noteIfChanged(row, former)
      return former ? [] : [row]
    })
    const added = [...left].filter((row) => {
      const former = rowIn(was, row)
      return !former || noteIfChanged(row, former)
    })
    return [...kept, ...added] as Row[]
  }

  const value =
    isRows(before) && isRows(edited) && isRows(now)
      ? mergeRows(before, edited, now)
      : mergeRecord(before, edited, now, (field) => field)
  return { value: value as T, conflicts: [...conflicts] }
}
