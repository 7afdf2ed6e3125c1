import { linkTo } from '@/urls/links'
import type { ImMessage } from '../api'
import { kindOf, type QuoteTarget } from '../kinds'

/** Where a tap on a task card leads. */
export function taskAddress({ id, msgType, msgExtData, formRecordId, imChatRoomId, patientId }: ImMessage) {
  if (msgType === 'PatientEducation')
    return linkTo('pages/article/teaching-detail', { id: msgExtData?.targetId })
  if (msgType === 'UploadMedicalRecord') return linkTo('pages/patient/info', { id: patientId, tabIndex: 0 })
  if (msgType === 'PatientInfoEdit' || msgType === 'PatientInfoSubmit')
    return linkTo('pages/patient/info', { id: patientId, tabIndex: 1 })
  return linkTo('pages/management-plan/scale-record-detail', {
    id: formRecordId,
    imChatRoomId,
    imMessageId: id,
  })
}

export const mdtTeamAddress = (teamId = '') => linkTo('pages/team/mdtTeamDetail', { teamId })

const formLink = (formRecordId: string | undefined, { imChatRoomId }: ImMessage, imMessageId?: string) =>
  linkTo('pages/management-plan/scale-record-detail', { id: formRecordId, imChatRoomId, imMessageId })

/** The page of a quoted message, by the quote's kind. There is none if the message lacks the id that the page needs. */
const QUOTED: Record<QuoteTarget, (message: ImMessage) => string | undefined | null> = {
  article: ({ msgExtData }) => linkTo('pages/article/teaching-detail', { id: msgExtData?.targetId }),
  form: (message) =>
    message.msgExtData?.formRecordId &&
    formLink(message.msgExtData.formRecordId, message, message.referenceMessageId),
  advice: ({ msgExtData }) =>
    msgExtData?.trade?.medicalRecordPngOssUrl &&
    linkTo('pages/picView', { title: '门诊病历', url: msgExtData.trade.medicalRecordPngOssUrl }),
  mdtTeam: ({ msgExtData }) => mdtTeamAddress(msgExtData?.mdtTeamId),
  prescription: ({ msgExtData, patientId }) =>
    msgExtData?.prescriptionId &&
    linkTo('pages/inquiry/add-prescription', { patientId, prescriptionId: msgExtData.prescriptionId }),
  none: () => undefined,
}

/** The page behind the card or the symptom feedback that a message quotes, if it has one. */
export function quotedAddress(message: ImMessage) {
  const { referenceMessageType: msgType, msgExtData } = message
  const feedback = msgExtData?.referMessage
  if (!msgType) return feedback && formLink(feedback.formRecordId, message, feedback.id)
  return QUOTED[kindOf({ id: '', msgType }).quote ?? 'none'](message) || undefined
}
