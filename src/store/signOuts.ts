import { ignoreNetworkError, request, SIGN_IN_ENDED, type RequestOptions } from '@/common/server/httpClient'
import type { Session } from '@/common/server/session'
import { storage } from '@/common/storage'

declare module '@/common/storage' {
  interface StorageKeys {
    /** The sessions that the user has ended while the server could not be reached: their tokens still work. */
    signOuts: Session[]
  }
}

function keepOthers({ token }: Session, ...more: Session[]) {
  const left = (storage.get('signOuts') ?? []).filter((other) => other.token !== token).concat(more)
  storage.set('signOuts', left.length ? left : undefined)
}

/** Tells the server that a session has ended. Resolves with its reply. */
export async function reportSignOut(session: Session, options: RequestOptions) {
  keepOthers(session, session)
  const reply = await request('/user/logout', { token: session.token ?? '' }, { ...options, session })
  if (reply.success || reply.code === SIGN_IN_ENDED) keepOthers(session)
  return reply
}

/** Repeats the sign-outs that did not reach the server, for example without a network. */
export function repeatSignOuts() {
  for (const session of storage.get('signOuts') ?? [])
    reportSignOut(session, { showError: false }).catch(ignoreNetworkError)
}
