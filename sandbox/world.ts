/** The data of one running sandbox, in tables that each module declares for itself. */
export interface World {
  /** The address at which this sandbox listens, such as `http://127.0.0.1:41320`. */
  readonly origin: string
}

/**
 * Declares a table: `const teamsIn = table((world) => [...])`, read as `teamsIn(world)`. `seed` runs when a world first
 * reads the table. From then on, its data is changed in place.
 */
export function table<Data>(seed: (world: World) => Data): (world: World) => Data {
  const seeded = new WeakMap<World, Data>()
  return (world) => {
    if (!seeded.has(world)) seeded.set(world, seed(world))
    return seeded.get(world) as Data
  }
}

const countersIn = table(() => new Map<string, number>())

/** An id for a new row, which no seeded row has: `team-new-1`, `team-new-2`, … */
export function newId(world: World, kind: string): string {
  const count = (countersIn(world).get(kind) ?? 0) + 1
  countersIn(world).set(kind, count)
  return `${kind}-new-${count}`
}

/** Takes the matching rows out of a table and returns them. */
export function removeRows<Row>(rows: Row[], matches: (row: Row) => boolean): Row[] {
  const removed = rows.filter(matches)
  for (const row of removed) rows.splice(rows.indexOf(row), 1)
  return removed
}
