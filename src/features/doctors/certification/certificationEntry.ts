import type { Physician } from '@/common/user'
import { linkTo } from '@/urls/links'
import { hasOpenSubmission } from './certificationState'

/**
 * Where an offer to certify leads: `openPage(certificationEntry(physician))`.
 * Nowhere while an approval has not reached the record yet.
 */
export function certificationEntry(physician?: Physician, source?: 'Settings') {
  if (physician?.isAudited) return linkTo('pages/user/userInfo', { from: 'My', source })
  if (!physician?.tempStatus) return linkTo('pages/user/identified')
  return hasOpenSubmission(physician) ? linkTo('pages/user/userInfo', { from: 'Submit', source }) : undefined
}
