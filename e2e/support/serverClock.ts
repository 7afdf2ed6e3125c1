import { rewritingIn } from '../../sandbox/engine/faults'
import type { Sandbox } from '../../sandbox/server'

/** From now on, the server's replies tell a time that is so many milliseconds ahead. */
export function moveServerClock({ world }: Sandbox, by: number) {
  const timestamp = () => Math.floor((Date.now() + by) / 1000)
  rewritingIn(world).rewrite = (reply) => ({ ...(reply as object), timestamp: timestamp() })
}
