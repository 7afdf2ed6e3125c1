import type { Physician } from '@/common/user'
import { linkTo } from '@/urls/links'
import { hasOpenSubmission } from './certificationState'

/**
 * The address of the certification page for this doctor: `openPage(certificationEntry(physician))`. Undefined while an
 * approval has not reached the doctor's record yet.
 */
export function certificationEntry(physician?: Physician, source?: 'Settings') {
  if (physician?.isAudited) return linkTo('pages/user/userInfo', { from: 'My', source })
  if (!physician?.tempStatus) return linkTo('pages/user/identified')
  return hasOpenSubmission(physician) ? linkTo('pages/user/userInfo', { from: 'Submit', source }) : undefined
}
