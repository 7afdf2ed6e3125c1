/** Signs that turn the direction of writing. Out of a name they would reach into whatever stands behind it. */
const TURNS = /[\u202A-\u202E\u2066-\u2069]/g
const mayTurn = /[\u202A-\u202E\u2066-\u2069]|\\u20[26]/i

const withoutTurns = (_name: string, value: unknown) =>
  typeof value === 'string' ? value.replace(TURNS, '') : value

/** Reads JSON that arrived as text. Anything that does not parse, and `null`, gives undefined. */
export function parseJson<T = unknown>(text: string | null | undefined): T | undefined {
  if (!text) return undefined
  try {
    return JSON.parse(text, mayTurn.test(text) ? withoutTurns : undefined) ?? undefined
  } catch {
    return undefined
  }
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null && !Array.isArray(value)
}

/** A deep copy of plain data, reactive or not. */
export function copyOf<T>(value: T): T {
  return value === undefined ? value : JSON.parse(JSON.stringify(value))
}
