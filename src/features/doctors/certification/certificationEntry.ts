import type { Physician } from '@/common/user'
import { urls } from '@/urls/builders'
import { hasOpenSubmission } from './certificationState'

/**
 * Where an offer to certify leads: `openPage(certificationEntry(physician))`.
 * Nowhere while an approval has not reached the record yet.
 */
export function certificationEntry(physician?: Physician, source?: 'Settings') {
  if (physician?.isAudited) return urls.userInfo('', 'My', source)
  if (!physician?.tempStatus) return urls.identified()
  return hasOpenSubmission(physician) ? urls.userInfo('', 'Submit', source) : undefined
}
