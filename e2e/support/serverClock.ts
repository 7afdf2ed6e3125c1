import { rewritingIn } from '../../sandbox/engine/faults'
import type { Sandbox } from '../../sandbox/server'

/** Moves the time in the server's replies ahead by so many milliseconds. */
export function moveServerClock({ world }: Sandbox, by: number) {
  const timestamp = () => Math.floor((Date.now() + by) / 1000)
  rewritingIn(world).rewrite = (reply) => ({ ...(reply as object), timestamp: timestamp() })
}
