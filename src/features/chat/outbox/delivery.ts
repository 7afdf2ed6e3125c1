import type { BodyOf, Path, ReplyOf } from '@/common/endpoints'
import { NetworkError, request } from '@/common/httpClient'
import { isLogin } from '@/common/signIn'
import type { ImMessage } from '../api'
import { textMessage } from '../input/compose'
import { MESSAGE_SCENES } from '../kinds'
import { isOwn } from '../messages/context'
import { loadColleagues } from '../room/colleagues'
import type { Unsent } from './api'
import { heldFile, uploadHeld } from './files'

/** The message does not go out as it is, however often it is tried. The text says why. */
export class Refusal extends Error {}

const QUIET = { showError: false, repeatable: true }
const MAX_AGE_MS = 300_000
const IN_PASSING_MS = 10_000
const PAGE_SIZE = 50

async function ask<P extends Path>(path: P, body: BodyOf<P>) {
  const reply = await request(path, body, QUIET)
  // An ended sign-in is no answer: the same doctor may come back.
  if (!reply.success) throw isLogin() ? new Refusal(reply.message) : new NetworkError()
  return reply as Extract<ReplyOf<P>, { success: true }>
}

export const awaitsFile = ({ outgoing: { msgType, content } }: Unsent) =>
  !content && (msgType === 'Voice' || msgType === 'Picture')

/** The message with the receivers or the file that were not known when it was tapped. */
export async function completed(unsent: Unsent, onProgress: (percent: number) => void) {
  const { outgoing, typed, needsColleagues, room } = unsent
  if (needsColleagues && typed) {
    const colleagues = await loadColleagues(room.teamId)
    if (!colleagues) throw new NetworkError()
    const message = textMessage(typed.text, colleagues, typed.picked)
    // It may still be a note to one of them, and only the doctor knows.
    if (!message.receiveUserId) throw new Refusal('“@”后面不是团队成员，请确认后重发')
    return { ...outgoing, ...message }
  }
  if (!awaitsFile(unsent)) return outgoing
  if (!(await heldFile(outgoing.messageCode))) throw new Refusal('文件已不在手机上')
  const ticket = await uploadHeld(outgoing, onProgress)
  if (!ticket) throw new NetworkError()
  return { ...outgoing, content: ticket.url }
}

/** What was right in the lift may be wrong the next morning, or in the next inquiry. */
async function isOutdated({ sentAt, tradeId, room: { teamId, patientId } }: Unsent) {
  const age = Date.now() - sentAt
  if (age > MAX_AGE_MS) return true
  if (!tradeId || age < IN_PASSING_MS) return false
  return (await ask('/trade/get-by-patient', { teamId, patientId })).data?.id !== tradeId
}

export async function refuseOutdated(unsent: Unsent) {
  if (await isOutdated(unsent)) throw new Refusal('情况可能有变，请确认后重发')
}

/** Whether this is the message as the server has it. A quote carries no code, so it is known by what it says. */
export const isSame = (message: ImMessage, { outgoing, after = 0, tried }: Unsent) =>
  message.messageCode === outgoing.messageCode ||
  (!!tried &&
    !!message.referenceMessageId &&
    message.referenceMessageId === outgoing.replyId &&
    message.content === outgoing.content &&
    (message.createTimestamps ?? Infinity) > after &&
    isOwn(message))

/** The server cannot tell a repeated quote from a new one, so the app looks for the first try. */
export async function hasArrived(unsent: Unsent, page = 1): Promise<boolean> {
  if (!unsent.tried || !unsent.outgoing.replyId) return false
  const query = { imChatRoomId: unsent.room.id, messageScenes: MESSAGE_SCENES }
  const newestFirst = { page, size: PAGE_SIZE, query, sort: { createTime: 'DESC' } } as const
  const { list = [], next_page } = await ask('/im-message/list', newestFirst)
  if (list.some((message) => isSame(message, unsent))) return true
  const reachesBack = (list.at(-1)?.createTimestamps ?? 0) <= (unsent.after ?? 0)
  return !reachesBack && next_page ? hasArrived(unsent, page + 1) : false
}

/** Resolves, once the server has it, with what the server made of it; a quote comes by the socket. */
export async function post({ outgoing, room }: Unsent): Promise<ImMessage[]> {
  if (!outgoing.replyId) {
    const { id: chatroomId, teamId, patientId } = room
    return (await ask('/im-message/send', { ...outgoing, chatroomId, teamId, patientId })).data ?? []
  }
  const { replyId: messageId, content, msgType, receiveUserId, msgExtData } = outgoing
  const body = { messageId, content, msgType, receiveUserId, msgExtData: { ...msgExtData, text: '' } }
  await ask('/im-message/reference/', body)
  return []
}
