/** Several calls in one tick run the work once. */
export function oncePerTick<Result>(run: () => Result) {
  let latest: { result: Result } | undefined
  return function runOnce() {
    if (!latest) {
      latest = { result: run() }
      queueMicrotask(() => (latest = undefined))
    }
    return latest.result
  }
}

/** A call while the work is running gets the result of that run. */
export function oneAtATime<Result>(run: () => Promise<Result>) {
  let running: Promise<Result> | undefined
  return () => (running ??= run().finally(() => (running = undefined)))
}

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
