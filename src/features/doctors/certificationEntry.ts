import type { Physician } from '@/common/user'
import { openPage } from '@/runtime/navigation'
import { urls } from '@/urls/builders'
import { hasOpenSubmission } from './certificationState'

/** Where an offer to certify leads; nowhere while an approval has not reached the record yet. */
export function certificationEntry(physician?: Physician, source?: 'Settings') {
  if (physician?.isAudited) return urls.userInfo('', 'My', source)
  if (!physician?.tempStatus) return urls.identified()
  return hasOpenSubmission(physician) ? urls.userInfo('', 'Submit', source) : undefined
}

/** What every screen that offers the certification does on a tap. */
export function openCertification(physician?: Physician, source?: 'Settings') {
  const address = certificationEntry(physician, source)
  if (address) openPage(address)
}
