/**
 * Caches the result of `read` for each text, and never drops any. Use this only for texts of which there are few, such
 * as units.
 */
export function memoize<Result>(read: (text: string) => Result) {
  const known = new Map<string, Result>()
  return (text: string): Result => {
    const result = known.get(text) ?? read(text)
    known.set(text, result)
    return result
  }
}
