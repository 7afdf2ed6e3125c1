type Key = string | number | boolean | undefined

function compare(a: Key, b: Key): number {
  if (typeof a === 'string' || typeof b === 'string')
    return String(a ?? '').localeCompare(String(b ?? ''), 'zh')
  return Number(a ?? 0) - Number(b ?? 0)
}

/** The rows in the order of a body's `sort`, such as `{ createTime: 'DESC' }`. `keys` reads each field. */
export function sorted<Row>(
  rows: readonly Row[],
  sort: Partial<Record<string, string>> | undefined,
  keys: Record<string, (row: Row) => Key>,
): Row[] {
  return [...rows].sort((a, b) => {
    for (const [field, direction] of Object.entries(sort ?? {})) {
      const order = compare(keys[field]?.(a), keys[field]?.(b))
      if (order) return direction === 'DESC' ? -order : order
    }
    return 0
  })
}

/** The rows gathered by key, in the order in which each key first appears. */
export function grouped<Row, Value>(rows: readonly Row[], keyOf: (row: Row) => Value) {
  const groups = new Map<Value, [Row, ...Row[]]>()
  for (const row of rows) {
    const group = groups.get(keyOf(row))
    if (group) group.push(row)
    else groups.set(keyOf(row), [row])
  }
  return [...groups]
}

/** Whether a filter lets a row through: one of the row's values was chosen, or no value at all. */
export const among = <Value>(choice: readonly Value[] | null | undefined, ...values: (Value | undefined)[]) =>
  !choice?.length || choice.some((value) => values.includes(value))

/** A row with these fields only. */
export const pick = <Row extends object, Field extends keyof Row>(row: Row, ...fields: Field[]) =>
  Object.fromEntries(fields.map((field) => [field, row[field]])) as Pick<Row, Field>
