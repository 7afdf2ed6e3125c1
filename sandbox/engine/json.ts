/** What a client sent as JSON text; undefined if it is not JSON. */
export function parseJson<T = unknown>(text: string | undefined): T | undefined {
  try {
    return JSON.parse(text ?? '') ?? undefined
  } catch {
    return undefined
  }
}
