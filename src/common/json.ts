/** Characters that reverse the direction of writing. In a name, they would also reverse the text after the name. */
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

/**
 * The names of fields with a time, a count or an amount as a number. A `timeStamp`, which payments have, stays a text,
 * and so does an `account`.
 */
const NUMBER_FIELD =
  /([tT]imestamps?|(^c|C)ount|(^n|N)um|(^t|T)otal|[pP]rice|[aA]mount|[dD]ose|Fee)$|^(page|page_total|size|cunt)$/

function tidy(value: unknown) {
  if (Array.isArray(value)) return value.forEach(tidy)
  if (!isRecord(value)) return
  for (const [name, field] of Object.entries(value)) {
    if (field === null) Reflect.deleteProperty(value, name)
    else if (typeof field !== 'string') tidy(field)
    else if (NUMBER_FIELD.test(name) && /^\d+(\.\d+)?$/.test(field)) value[name] = Number(field)
  }
}

/**
 * Reads JSON from the server. Removes its null fields, so that screens have to deal only with missing ones. Times,
 * counts and amounts are numbers afterwards, since some servers write long numbers and decimals as text.
 */
export function parseServerJson<T = unknown>(text: string): T | undefined {
  const value = parseJson<T>(text)
  tidy(value)
  return value
}

const byName = ([one]: [string, unknown], [other]: [string, unknown]) => (one < other ? -1 : 1)

/**
 * A text that is the same for two values with the same content: in whatever order their fields came, for a number and
 * the text that was typed for it, and for an emptied field and a missing one. Nor do blanks around a text count, or how
 * its lines break, since a server may change both; it may also write a text that is JSON anew.
 */
export const comparableJson = (value: unknown) =>
  JSON.stringify(value, (_name, field: unknown) => {
    const part = (typeof field === 'string' && /^[[{]/.test(field) && parseJson(field)) || field
    if (part === null) return undefined
    if (typeof part === 'number') return String(part)
    if (typeof part === 'string') return part.trim().replace(/\r\n/g, '\n')
    return isRecord(part) ? Object.fromEntries(Object.entries(part).sort(byName)) : part
  })

/** A deep copy of plain data, reactive or not. */
export function copyOf<T>(value: T): T {
  return value === undefined ? value : JSON.parse(JSON.stringify(value))
}
