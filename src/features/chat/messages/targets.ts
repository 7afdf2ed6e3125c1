import { urls } from '@/urls/builders'
import { linkTo } from '@/urls/links'
import type { ImMessage } from '../api'
import { kindOf } from '../kinds'

/** Where a tap on a task card leads. */
export function taskAddress({ id, msgType, msgExtData, formRecordId, imChatRoomId, patientId }: ImMessage) {
  if (msgType === 'PatientEducation') return urls.teachingdetail(msgExtData?.targetId)
  if (msgType === 'UploadMedicalRecord') return linkTo('pages/patient/info', { id: patientId, tabIndex: 0 })
  if (msgType === 'PatientInfoEdit' || msgType === 'PatientInfoSubmit')
    return linkTo('pages/patient/info', { id: patientId, tabIndex: 1 })
  return linkTo('pages/management-plan/scale-record-detail', {
    id: formRecordId,
    imChatRoomId,
    imMessageId: id,
  })
}

export const mdtAddress = (teamId = '') => urls.MDTTeamDetail(`teamId=${encodeURIComponent(teamId)}`)

/** The page behind the card or the symptom feedback that a message quotes, if it has one. */
export function quotedAddress(message: ImMessage): string | undefined {
  const {
    referenceMessageType: msgType,
    referenceMessageId,
    imChatRoomId,
    patientId,
    msgExtData = {},
  } = message
  const { referMessage, formRecordId, prescriptionId, trade } = msgExtData
  if (!msgType)
    return (
      referMessage &&
      linkTo('pages/management-plan/scale-record-detail', {
        id: referMessage.formRecordId,
        imChatRoomId,
        imMessageId: referMessage.id,
      })
    )
  switch (msgType) {
    case 'PatientEducation':
      return urls.teachingdetail(msgExtData.targetId)
    case 'Questionnaire':
    case 'Scale':
    case 'CommonScale':
      return (
        formRecordId &&
        linkTo('pages/management-plan/scale-record-detail', {
          id: formRecordId,
          imChatRoomId,
          imMessageId: referenceMessageId,
        })
      )
    case 'MedicalAdvice':
      return (
        trade?.medicalRecordPngOssUrl &&
        linkTo('pages/picView', { title: '门诊病历', url: trade.medicalRecordPngOssUrl })
      )
    case 'RecommendMDTInquiry':
      return mdtAddress(msgExtData.mdtTeamId)
    default:
      if (kindOf({ id: '', msgType }).body !== 'prescription') return undefined
      return prescriptionId && linkTo('pages/inquiry/add-prescription', { patientId, prescriptionId })
  }
}
