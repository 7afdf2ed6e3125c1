import { serverTime } from '@/common/dates'
import type { MessageTemplate } from '@/features/answers/api'
import type { ImMessage } from '../api'
import type { MsgType } from '../kinds'
import { isOwn } from '../messages/context'

const MINUTE = 60_000

const isOneOf = ({ msgType }: ImMessage, ...types: MsgType[]) => !!msgType && types.includes(msgType)

const UNAUDITED: MsgType[] = ['PrescriptionSigned', 'PrescriptionAuditReject', 'PrescriptionAdd']

export function mayWithdraw(message: ImMessage) {
  if (isOneOf(message, ...UNAUDITED, 'PrescriptionAuditPass', 'PrescriptionAuditPassSign', 'Transfer'))
    return false
  const age = serverTime() - (message.createTimestamps ?? 0)
  return isOwn(message) && age < (message.patientReadStatus === 'Unread' ? 10 : 5) * MINUTE
}

interface MenuConditions {
  /** Whether the recording's transcript is shown already. */
  translated: boolean
  mayExtract: boolean
  mayAnswer: boolean
}

const OFFERED = {
  复制: (message) => isOneOf(message, 'Text', 'Remind', 'BackHospital', 'Notice') && !!message.content,
  引用: (message, { mayAnswer }) =>
    mayAnswer && !isOneOf(message, ...UNAUDITED, 'Voice') && !message.msgExtData?.pictureUrl?.length,
  记录AE: (message) => message.senderRole === 'User' && isOneOf(message, 'Text', 'Voice', 'Picture'),
  转文字: (message, { translated }) => isOneOf(message, 'Voice') && !translated,
  撤回: mayWithdraw,
  不处理: (message, { mayExtract }) => isOneOf(message, 'Picture') && !!message.notProcessed && mayExtract,
  存为模板: (message) =>
    message.senderRole === 'Doctor' && isOneOf(message, 'Text', 'Voice', 'Picture', 'Notice'),
} satisfies Record<string, (message: ImMessage, conditions: MenuConditions) => boolean>

export type MenuLabel = keyof typeof OFFERED

/** What the long-press menu offers for a message, from left to right. */
export const menuOf = (message: ImMessage, conditions: MenuConditions) =>
  (Object.keys(OFFERED) as MenuLabel[]).filter((label) => OFFERED[label](message, conditions))

export function templateFrom({ msgType, content = '', msgExtData = {} }: ImMessage): MessageTemplate {
  if (msgType === 'Picture') return { contentType: 'Text', content: '', extData: { pictureUrl: [content] } }
  return { contentType: msgType === 'Voice' ? 'Voice' : 'Text', content, extData: msgExtData }
}
