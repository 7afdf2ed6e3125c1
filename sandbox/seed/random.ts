/** Random numbers that are the same on every run. Pass the table's name, so that tables don't disturb each other. */
export function seededRandom(name: string) {
  let state = [...name].reduce((hash, letter) => Math.imul(hash ^ letter.charCodeAt(0), 16777619), 2166136261)

  /** A number from 0 up to, but not including, 1. */
  function next(): number {
    state = (state + 0x6d2b79f5) | 0
    let mixed = Math.imul(state ^ (state >>> 15), state | 1)
    mixed ^= mixed + Math.imul(mixed ^ (mixed >>> 7), mixed | 61)
    return ((mixed ^ (mixed >>> 14)) >>> 0) / 2 ** 32
  }

  /** A whole random number from `min` to `max`, both included. */
  const int = (min: number, max: number) => min + Math.floor(next() * (max - min + 1))

  return {
    next,
    int,
    decimal: (min: number, max: number, digits = 1) => Number((min + next() * (max - min)).toFixed(digits)),
    chance: (probability: number) => next() < probability,
    pick: <Item>(items: readonly Item[]) => items[int(0, items.length - 1)] as Item,
    /** Picks `count` different items at random. */
    some<Item>(items: readonly Item[], count: number): Item[] {
      const rest = [...items]
      return items.slice(0, count).flatMap(() => rest.splice(int(0, rest.length - 1), 1))
    },
  }
}
