import { latestOnly } from '@/common/latest'
import { sameSignIn } from '@/common/server/signIn'

/** Like `latestOnly`, but a sign-out overtakes too: a late reply must not bring the last user's data back. */
export function latestOfUser() {
  const beginWork = latestOnly()
  return function begin() {
    const isLatest = beginWork()
    const isSameUser = sameSignIn()
    return () => isLatest() && isSameUser()
  }
}
