/**
 * Tells overtaken work from the newest. Call the result when the work starts, and what that returns
 * once it has waited:
 *
 *     const isLatest = begin()
 *     const reply = await request(…)
 *     if (!isLatest()) return
 */
export function latestOnly() {
  let latest = 0
  return function begin() {
    const mine = ++latest
    return () => mine === latest
  }
}
