import type { MsgExtData } from '@/features/chat/cardRecords'
import type { MsgType } from '@/features/chat/kinds'
import type { NewMessage } from '../../chat/compose'

/**
 * A message of a seeded conversation. `quotes` is the `id` that was given to an earlier message, which this one quotes.
 */
export type Line = NewMessage & { quotes?: string }

/**
 * A part of a seeded conversation: messages two minutes apart, which end that many days before the room's last message.
 */
export type Scene = [daysBefore: number, lines: Line[]]

export const says = (from: string, content: string, rest?: Partial<Line>): Line => ({
  from,
  msgType: 'Text',
  content,
  ...rest,
})

export const sends = (
  from: string,
  msgType: MsgType,
  content = '',
  msgExtData?: MsgExtData,
  rest?: Partial<Line>,
): Line => ({ from, msgType, content, msgExtData, ...rest })

/** A message that no person has written, such as a notice. */
export const systemSends = (msgType: MsgType, content: string) => sends('system', msgType, content)

export const WELCOME = '您好，欢迎加入。请先上传近期的病历和检查报告。'
