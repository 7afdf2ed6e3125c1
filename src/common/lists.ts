/** The list without `item` if it held it, else with `item` at its end. */
export const toggled = <Item>(list: readonly Item[], item: Item) =>
  list.includes(item) ? list.filter((other) => other !== item) : [...list, item]

/** The list without `row` if it held a record with its id, else with `row` at its end. */
export const toggledById = <Row extends { id: string }>(rows: readonly Row[], row: Row) =>
  hasId(rows, row.id) ? rows.filter(({ id }) => id !== row.id) : [...rows, row]

export const hasId = (rows: readonly { id: string }[] | undefined, id: string) =>
  !!rows?.some((row) => row.id === id)

export const idsOf = (rows: readonly { id: string }[]) => rows.map(({ id }) => id)

/** The rows of a list reply; undefined for a failed one, as `useLoader` wants it. */
export const rowsOf = <Row>({ success, list = [] }: { success: boolean; list?: Row[] }) =>
  success ? list : undefined

/** The rows of several lists in one; undefined if one of the lists is undefined, because its call failed. */
export const joined = <Row>(lists: readonly (Row[] | undefined)[]) =>
  lists.includes(undefined) ? undefined : lists.flatMap((rows = []) => rows)

const keys = new WeakMap<object, number>()
let lastKey = 0

/**
 * The `key` for a list's rows that have no id. If the index were the key, the next row would take over the open buttons
 * of a removed one.
 */
export function rowKey(row: object) {
  const key = keys.get(row) ?? ++lastKey
  keys.set(row, key)
  return key
}
