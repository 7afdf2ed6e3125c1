export type Query = Record<string, string | undefined>

/** An address of the app, taken apart. */
export interface Destination {
  /** The page's path as the page table writes it: no leading slash, no query. */
  route: string
  query: Query
  /** The whole address, with its leading slash. */
  address: string
}

function encode(value: unknown) {
  return encodeURIComponent(typeof value === 'object' ? JSON.stringify(value) : String(value))
}

/**
 * Writes the values of a query into an address; all addresses are made here. Lists and records travel as JSON; absent
 * values are left out.
 */
export function encodeQuery(query: object) {
  return Object.entries(query)
    .filter(([, value]) => value !== undefined && value !== null)
    .map(([name, value]) => `${name}=${encode(value)}`)
    .join('&')
}

/** Adds values to an address, which may have a query already. */
export function withQuery(address: string, query: object = {}) {
  const text = encodeQuery(query)
  if (!text) return address
  if (/[?&]$/.test(address)) return address + text
  return `${address}${address.includes('?') ? '&' : '?'}${text}`
}

function decode(text: string) {
  try {
    return decodeURIComponent(text)
  } catch {
    // The text is not encoded: addresses written by the server or by hand can hold a bare "%".
    return text
  }
}

function splitAt(text: string, mark: string): [string, string] {
  const at = text.indexOf(mark)
  return at < 0 ? [text, ''] : [text.slice(0, at), text.slice(at + 1)]
}

/** What an absent value becomes when a server or a web page writes an address as text. */
const ABSENT = ['null', 'undefined']

/** Takes an address apart; the values of all queries are read here. */
export function parseAddress(text: string): Destination {
  const address = text.startsWith('/') ? text : `/${text}`
  const [path, fields] = splitAt(address, '?')
  const entries = fields
    .split('&')
    .filter(Boolean)
    .map((field) => splitAt(field, '=').map(decode))
    .filter(([, value = '']) => !ABSENT.includes(value))
  return { route: path.slice(1), query: Object.fromEntries(entries), address }
}
