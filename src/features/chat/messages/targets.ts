import { webUrl } from '@/common/webAddress'
import { download, saveFile } from '@/platform/download'
import { logger } from '@/platform/logger'
import { systemInfo } from '@/platform/system'
import { openPage } from '@/runtime/navigation'
import { msg } from '@/runtime/toast'
import { useStore } from '@/store/central'
import { urls } from '@/urls/builders'
import { linkTo } from '@/urls/links'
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

/** Downloads a document and hands it to the system; with `inApp`, Android shows it in the app's own view. */
export async function openDocument(url: string | undefined, { name = '', inApp = false } = {}) {
  const address = webUrl(url)
  if (!address) return
  const file = await download(address.href, (percent) => msg(`正在下载 ${percent}%`, 600)).catch(
    logger.errLogger,
  )
  if (!file) return
  if (!inApp || systemInfo().platform !== 'android') {
    return saveFile(file, name || address.pathname.slice(address.pathname.lastIndexOf('/') + 1))
  }
  const store = useStore()
  URL.revokeObjectURL(store.pdfViewData.filePath)
  const filePath = URL.createObjectURL(file)
  store.SET_PDF_VIEW_DATA({ filePath, url: address.href, title: name || '文件预览' })
  await openPage(linkTo('pages/inquiry/pdf-view', { filePath }))
}
