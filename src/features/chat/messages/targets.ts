import { urls } from '@/urls/builders'
import type { ImMessage } from '../api'
import { kindOf } from '../kinds'

/** Where a tap on a task card leads. */
export function taskAddress({ id, msgType, msgExtData, formRecordId, imChatRoomId, patientId }: ImMessage) {
  if (msgType === 'PatientEducation') return urls.teachingdetail(msgExtData?.targetId)
  if (msgType === 'UploadMedicalRecord') return urls.patientInfo(patientId, 0)
  if (msgType === 'PatientInfoEdit' || msgType === 'PatientInfoSubmit') return urls.patientInfo(patientId, 1)
  return urls.scalerecorddetail(formRecordId, imChatRoomId, id)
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
    return referMessage && urls.scalerecorddetail(referMessage.formRecordId, imChatRoomId, referMessage.id)
  switch (msgType) {
    case 'PatientEducation':
      return urls.teachingdetail(msgExtData.targetId)
    case 'Questionnaire':
    case 'Scale':
    case 'CommonScale':
      return formRecordId && urls.scalerecorddetail(formRecordId, imChatRoomId, referenceMessageId)
    case 'MedicalAdvice':
      return trade?.medicalRecordPngOssUrl && urls.picView(trade.medicalRecordPngOssUrl, '门诊病历')
    case 'RecommendMDTInquiry':
      return mdtAddress(msgExtData.mdtTeamId)
    default:
      if (kindOf({ id: '', msgType }).body !== 'prescription') return undefined
      return prescriptionId && urls.addprescription(patientId, prescriptionId)
  }
}
