/** Runs at most `places` tasks at a time; the others wait in the order in which they came. */
export function limitConcurrency(places: number) {
  const waiting: (() => void)[] = []
  let free = places

  return async function inTurn<Result>(task: () => Promise<Result>): Promise<Result> {
    if (free) free--
    else await new Promise<void>((go) => waiting.push(go))
    try {
      return await task()
    } finally {
      const next = waiting.shift()
      if (next) next()
      else free++
    }
  }
}
