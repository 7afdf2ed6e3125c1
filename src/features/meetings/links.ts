import { storage } from '@/common/storage'
import { openPage } from '@/runtime/navigation'
import { linkTo } from '@/urls/links'

/** Opens the editor on a meeting, or on a new one, without what an earlier visit left behind. */
export function openEditor(id?: string) {
  storage.remove('sponsorList', 'attendeeList', 'meetingNoticeList')
  return openPage(linkTo('pages/medical/medical-initiate', { id }))
}

export const joinMeeting = (id: string) => openPage(linkTo('pages/medical/meeting', { id }))

/** The first step towards a case-discussion file. */
export const patientChoiceLink = (id?: string) => linkTo('pages/medical/medical-detail-patient', { id })
