/** Gives a function that runs the work once, however often it is called in one tick. */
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

/** Gives a function that runs the work once at a time: a call during a run gets the result of that run. */
export function oneAtATime<Args extends unknown[], Result>(run: (...args: Args) => Promise<Result>) {
  let running: Promise<Result> | undefined
  return (...args: Args) => (running ??= run(...args).finally(() => (running = undefined)))
}

/**
 * Tells whether work that had to wait, such as a request, was begun anew meanwhile: its result is then out of date.
 * Call the result when the work starts, and what that returns once it has waited:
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
