import { randomBytes } from 'node:crypto'
import type { UserInfo } from '@/common/user'
import { usersIn } from '../seed/users'
import { table, type World } from '../world'

/** User ids by token. */
export const sessionsIn = table(() => new Map<string, string>())

export function issueToken(world: World, userId: string): string {
  const token = randomBytes(16).toString('hex')
  sessionsIn(world).set(token, userId)
  return token
}

/** Who is signed in with that token, if it is alive. */
export function userOfToken(world: World, token: string | null | undefined): UserInfo | undefined {
  const userId = sessionsIn(world).get(token ?? '')
  return usersIn(world).find((user) => user.id === userId)
}

export function endSessions(world: World, userId: string) {
  for (const [token, owner] of sessionsIn(world)) if (owner === userId) sessionsIn(world).delete(token)
}
