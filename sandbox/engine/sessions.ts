import { randomBytes } from 'node:crypto'
import type { UserInfo } from '@/common/user'
import { usersIn } from '../seed/users'
import { table, type World } from '../world'

/** The sessions: the id of the signed-in user, by token. */
export const sessionsIn = table(() => new Map<string, string>())

export function issueToken(world: World, userId: string): string {
  const token = randomBytes(16).toString('hex')
  sessionsIn(world).set(token, userId)
  return token
}

/** The user who is signed in with a token; undefined once the session has ended. */
export function userOfToken(world: World, token: string | null | undefined): UserInfo | undefined {
  const userId = sessionsIn(world).get(token ?? '')
  return usersIn(world).find((user) => user.id === userId)
}

export function endSessions(world: World, userId: string) {
  for (const [token, owner] of sessionsIn(world)) if (owner === userId) sessionsIn(world).delete(token)
}
