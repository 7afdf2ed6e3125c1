import type { MsgExtData } from '@/features/chat/cardRecords'
import type { MsgType } from '@/features/chat/kinds'
import type { NewMessage } from '../../chat/compose'

/** `quotes`: the `id` that an earlier line was given. */
export type Line = NewMessage & { quotes?: string }

/** Messages at intervals of two minutes. They end that many days before the room's last message. */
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

export const notes = (msgType: MsgType, content: string) => sends('system', msgType, content)

export const WELCOME = '您好，欢迎加入。请先上传近期的病历和检查报告。'
