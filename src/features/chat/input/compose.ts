import { plainText } from '@/common/text'
import type { PickedTemplate } from '@/features/answers/api'
import type { ImMessage, OutgoingMessage } from '../api'
import type { QuotableType, TypeTable } from '../kinds'

export interface Member {
  /** The user id. */
  value: string
  name: string
}

const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

const span = (word: string, attributes = '') =>
  `<span${attributes} style="color:#386EF5;">${escaped(word)} </span>`

export const mentionWords = (members: readonly Member[]) => members.map(({ name }) => `@${name}`).join('')

export const quoting = (replyId?: string) => ({ reply: !!replyId, replyId: replyId ?? null })

const AT = /[@＠]/

/** Whether a text has an "@" besides those of the `picked`, which may name a colleague too. */
export const mayMentionMore = (text: string, picked: readonly Member[]) =>
  AT.test(picked.reduce((rest, member) => rest.replaceAll(mentionWords([member]), ''), text))

/** A typed text. Among colleagues of one name, a mention means those who were `picked`. */
export function textMessage(
  text: string,
  colleagues: readonly Member[],
  picked: readonly Member[] = [],
): OutgoingMessage {
  // A name may begin with another one, so the longer is tried first.
  const names = [...picked, ...colleagues]
    .flatMap(({ name }) => name || [])
    .sort((a, b) => b.length - a.length)
  const receivers = new Set<string>()
  let textNode = ''
  for (let at = 0; at < text.length;) {
    const sign = text.charAt(at)
    const name = AT.test(sign) ? names.find((each) => text.startsWith(each, at + 1)) : undefined
    const piece = sign + (name ?? '')
    textNode += name ? span(piece) : escaped(piece)
    at += piece.length
    if (!name) continue
    const among = picked.some((member) => member.name === name) ? picked : colleagues
    for (const member of among) if (member.name === name) receivers.add(member.value)
  }
  const content = text.replace(/\r?\n/g, '<br/>')
  return receivers.size
    ? { msgType: 'Transfer', msgExtData: { textNode }, content, receiveUserId: [...receivers] }
    : { msgType: 'Text', msgExtData: { textNode: null }, content, receiveUserId: null }
}

/** A note to colleagues that the patient does not see. */
export function reminderMessage(members: readonly Member[], text: string): OutgoingMessage {
  const spans = members.map(({ value, name }) => span(`@${name}`, ` data-id="${encodeURIComponent(value)}"`))
  return {
    msgType: 'Transfer',
    msgExtData: { textNode: `${spans.join('')} ${escaped(text)}` },
    content: `${mentionWords(members)} ${text}`,
    receiveUserId: members.map(({ value }) => value),
  }
}

export const templateMessage = ({ type, title = '', extData }: PickedTemplate): OutgoingMessage =>
  type === 'Voice'
    ? { msgType: 'Voice', msgExtData: { voiceTime: extData?.voiceLength }, content: title }
    : { msgType: 'Remind', msgExtData: { pictureUrl: extData?.pictureUrl }, content: title }

/** What a quote says in place of the message; "…" is the message's own text. */
const QUOTES: TypeTable<QuotableType, string> = {
  Text: '…',
  Remind: '…',
  InHospital: '…',
  BackHospital: '…',
  Notice: '[公告通知]…',
  Transfer: '…',
  Picture: '[图片]',
  File: '[文件]',
  Voice: '…',
  PatientEducation: '[患教]…',
  Questionnaire: '[问卷]…',
  CommonScale: '[量表]…',
  Scale: '[量表]…',
  PatientInfoEdit: '[患者信息录入]',
  PatientInfoSubmit: '…',
  UploadMedicalRecord: '[上传病历]',
  MedicalRecordUploadRemind: '[上传提醒]…',
  MedicalRecord: '[病历]',
  ActionCard: '…',
  Inquiry: '[问诊]',
  VideoCommunicate: '[视频沟通]',
  MedicalAdvice: '[门诊病历]',
  PrescriptionAdd: '…',
  PrescriptionSigned: '…',
  PrescriptionAuditPassSign: '…',
  PrescriptionAuditPass: '[处方-审核通过]',
  PrescriptionAuditReject: '…',
  InviteBind: '[邀请绑定]',
  RecommendMDTInquiry: '…',
  RecommendFollowUpServicePack: '[推荐随访包]',
  Recommend1v1Inquiry: '[推荐个人问诊]',
}

/** A message as the quote bar shows it. */
export function getReferenceText({
  msgType = 'Text',
  msgDesc,
  content = '',
  senderRole,
  msgExtData,
}: ImMessage) {
  if (msgType === 'File') return `[文件]${msgExtData?.name ?? ''}`
  if (msgDesc) return plainText(msgDesc)
  if (msgType === 'Scale' && senderRole !== 'Doctor') return `[症状反馈]${content}`
  const quote = QUOTES[msgType] ?? '…'
  return quote.replace('…', () => plainText(content).replaceAll('</br>', ' '))
}
