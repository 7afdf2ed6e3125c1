const textOf = (value: unknown) =>
  typeof value === 'object' && value !== null ? JSON.stringify(value) : String(value ?? '')

/**
 * The one row that holds all that was sent, so that it can be found again when the reply was lost. Undefined if none
 * does, or several.
 */
export function rowHolding<Row extends object>(rows: readonly Row[], sent: object): Row | undefined {
  const fields = Object.entries(sent).filter(([name, value]) => name !== 'id' && textOf(value))
  const found = rows.filter((row) =>
    fields.every(([name, value]) => textOf(Reflect.get(row, name)) === textOf(value)),
  )
  return found.length === 1 ? found[0] : undefined
}
