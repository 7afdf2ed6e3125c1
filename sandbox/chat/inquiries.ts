// An inquiry runs in its chat: replies move the order on, and the order's changes come back as messages.
import { countInquiryReply, inquiryOfChat, inquiryView, inquiryWatchers } from '../orders/inquiries'
import { inquiryCard } from '../seed/conversations/inquiry'
import { sends, systemSends } from '../seed/conversations/lines'
import { leadOf } from '../seed/teams'
import type { NewMessage } from './compose'
import { beforeMessage, postMessage } from './post'

const REPLIES = ['Text', 'Remind', 'Voice', 'Picture']

beforeMessage.push((message, world) => {
  const { teamId, patientId, senderRole, msgType } = message
  const inquiry = inquiryOfChat(world, teamId, patientId, ['Init', 'Confirm', 'DoctorComplete', 'Cancel'])
  if (!inquiry) return
  if (senderRole === 'Doctor' && REPLIES.includes(msgType)) {
    const before = inquiryView(world, inquiry)
    countInquiryReply(world, teamId, patientId)
    message.beginInquiry = before.status === 'Init'
    message.reachFiveRounds = !before.fiveRounds && inquiryView(world, inquiry).fiveRounds
  }
  message.trade = { id: inquiry.id, status: inquiry.status }
})

inquiryWatchers.push((inquiry, world) => {
  const post = (draft: NewMessage) => postMessage(world, inquiry, draft)
  if (inquiry.status === 'Init') post(inquiryCard(world, inquiry))
  if (inquiry.status === 'Cancel') post(systemSends('InquiryMpCancel', '本次问诊已取消'))
  if (inquiry.status !== 'DoctorComplete') return
  const { medicalRecordPngOssUrl } = inquiryView(world, inquiry)
  const doctor = leadOf(world, inquiry.teamId)?.userId ?? 'system'
  if (medicalRecordPngOssUrl) post(sends(doctor, 'MedicalAdvice', '', { medicalRecordPngOssUrl }))
  post(systemSends('InquiryEnd', '问诊结束'))
  post({ from: 'system', msgType: 'DoctorComplete', messageScene: 'Signal' })
})
