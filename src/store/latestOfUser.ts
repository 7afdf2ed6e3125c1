import { latestOnly } from '@/common/latest'
import { storage } from '@/common/storage'

/** For a late reply: whether nobody has signed out or in since. */
export function sameSignIn() {
  const token = storage.get('token')
  return () => token === storage.get('token')
}

/** Like `latestOnly`, but a sign-out overtakes too: a late reply must not bring the last user's data back. */
export function latestOfUser() {
  const beginWork = latestOnly()
  return function begin() {
    const isLatest = beginWork()
    const isSameUser = sameSignIn()
    return () => isLatest() && isSameUser()
  }
}
