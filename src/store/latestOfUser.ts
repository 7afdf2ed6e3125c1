import { latestOnly } from '@/common/latest'
import { storage } from '@/common/storage'

/** Like `latestOnly`, but a sign-out overtakes too: a late reply must not bring the last user's data back. */
export function latestOfUser() {
  const beginWork = latestOnly()
  return function begin() {
    const isLatest = beginWork()
    const token = storage.get('token')
    return () => isLatest() && token === storage.get('token')
  }
}
