import { withLineBreaks } from '@/common/text'
import type { PickedTemplate } from '@/features/answers/api'
import type { ImMessage, OutgoingMessage } from '../api'
import type { QuotableType, TypeTable } from '../kinds'

export interface Member {
  /** The colleague's user id; empty if only the name is known. */
  value: string
  name: string
  /** The colleague's name, with a detail that distinguishes colleagues of the same name. */
  label?: string
}

const escaped = (text: string) =>
  text.replaceAll('&', '&amp;').replaceAll('<', '&lt;').replaceAll('>', '&gt;')

const span = (word: string, attributes = '') =>
  `<span${attributes} style="color:#386EF5;">${escaped(word)} </span>`

export const mentionWords = (members: readonly Member[]) => members.map(({ name }) => `@${name}`).join('')

export const quoteFields = (replyId?: string) => ({ reply: !!replyId, replyId: replyId ?? null })

/** The forms of "@" that keyboards type. A mention always goes out with the first of them. */
export const AT = /[@＠﹫]/

/** The text in single characters, but each mention in one piece. */
function piecesOf(text: string, members: readonly Member[]) {
  // A colleague's name may begin with another colleague's, so longer names are tried first.
  const names = members.flatMap(({ name }) => name || []).sort((a, b) => b.length - a.length)
  const pieces: { text: string; name?: string }[] = []
  for (let at = 0; at < text.length;) {
    const sign = text.charAt(at)
    const name = AT.test(sign) ? names.find((each) => text.startsWith(each, at + 1)) : undefined
    pieces.push({ text: name ? `@${name}` : sign, name })
    at += 1 + (name?.length ?? 0)
  }
  return pieces
}

/** The colleagues who were picked for a text and are still mentioned in it, but have left the team. */
export function departedMentions(picked: readonly Member[], text: string, colleagues: readonly Member[]) {
  const pieces = piecesOf(text, [...picked, ...colleagues])
  const hasLeft = ({ value }: Member) => !colleagues.some((member) => member.value === value)
  return picked.filter((member) => hasLeft(member) && pieces.some(({ name }) => name === member.name))
}

/**
 * The message for a typed text. If several colleagues have a name that the text mentions, the message goes only to
 * those of them who were `picked`.
 */
export function textMessage(
  text: string,
  colleagues: readonly Member[],
  picked: readonly Member[] = [],
): OutgoingMessage {
  const pieces = piecesOf(text, [...picked, ...colleagues])
  const content = pieces
    .map((piece) => piece.text)
    .join('')
    .replace(/\r?\n/g, '<br/>')
  const receivers = pieces.flatMap(({ name }) => {
    const hasName = (member: Member) => member.name === name
    const chosen = picked.filter(hasName).map(({ value }) => value)
    const among = colleagues.filter(hasName).map(({ value }) => value)
    return chosen.length ? among.filter((value) => chosen.includes(value)) : among
  })
  if (!receivers.length)
    return { msgType: 'Text', msgExtData: { textNode: null }, content, receiveUserId: null }
  const textNode = pieces.map((piece) => (piece.name ? span(piece.text) : escaped(piece.text))).join('')
  return { msgType: 'Transfer', msgExtData: { textNode }, content, receiveUserId: [...new Set(receivers)] }
}

/** A note that reminds colleagues of something. */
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

/** The text that a quote shows, by the type of the quoted message. "…" stands for that message's own text. */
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

/** The text that the quote bar shows for a message. */
export function getReferenceText({
  msgType = 'Text',
  msgDesc,
  content = '',
  senderRole,
  msgExtData,
}: ImMessage) {
  if (msgType === 'File') return `[文件]${msgExtData?.name ?? ''}`
  if (msgDesc) return withLineBreaks(msgDesc)
  if (msgType === 'Scale' && senderRole !== 'Doctor') return `[症状反馈]${content}`
  const quote = QUOTES[msgType] ?? '…'
  return quote.replace('…', () => withLineBreaks(content).replaceAll('</br>', ' '))
}
