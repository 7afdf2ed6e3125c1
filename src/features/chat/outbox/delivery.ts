import type { BodyOf, Path, ReplyOf } from '@/common/endpoints'
import { NetworkError, request } from '@/common/httpClient'
import { isLogin } from '@/common/signIn'
import type { ImMessage } from '../api'
import { textMessage } from '../input/compose'
import { MESSAGE_SCENES } from '../kinds'
import { isOwn } from '../messages/context'
import { loadColleagues } from '../room/colleagues'
import { isShown } from '../room/listing'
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

/** Whether this is the message as the server has it. A quote carries no code, so it is known by what it says. */
export const isSame = (message: ImMessage, { outgoing, after = 0, tried }: Unsent) =>
  message.messageCode === outgoing.messageCode ||
  (!!tried &&
    !!message.referenceMessageId &&
    message.referenceMessageId === outgoing.replyId &&
    message.content === outgoing.content &&
    (message.createTimestamps ?? Infinity) > after &&
    isOwn(message))

/** Newest first, back to the message itself or to what the chat showed when it was written. */
async function messagesSince(unsent: Unsent, page = 1): Promise<ImMessage[]> {
  const query = { imChatRoomId: unsent.room.id, messageScenes: MESSAGE_SCENES }
  const newestFirst = { page, size: PAGE_SIZE, query, sort: { createTime: 'DESC' } } as const
  const { list = [], next_page } = await ask('/im-message/list', newestFirst)
  const reachesBack = (list.at(-1)?.createTimestamps ?? 0) <= (unsent.after ?? 0)
  if (reachesBack || !next_page || list.some((message) => isSame(message, unsent))) return list
  return [...list, ...(await messagesSince(unsent, page + 1))]
}

/** Whether the patient or a colleague has written it, or sent it in some other form. */
export const isOfOthers = (message: ImMessage) => !!message.senderRole && !isOwn(message) && isShown(message)

/** Whether the server has the message, and whether others have written what its doctor has not seen. */
export async function lookUp(unsent: Unsent) {
  const { after = 0, seen = after } = unsent
  const messages = await messagesSince(unsent)
  return {
    arrived: messages.find((message) => isSame(message, unsent)),
    hasMovedOn: messages.some((message) => isOfOthers(message) && (message.createTimestamps ?? 0) > seen),
  }
}

/** It goes out with the tap for it, before anything can have changed. */
export const isFresh = ({ sentAt, seen, tried, state }: Unsent) =>
  seen === undefined && !tried && !state && Date.now() - sentAt < IN_PASSING_MS

/** What was right in the lift may be wrong the next morning, in the next inquiry, or under the next question. */
export async function refuseOutdated({ sentAt, tradeId, outgoing, room }: Unsent, hasMovedOn: boolean) {
  const { teamId, patientId } = room
  // A quote names its question.
  if (hasMovedOn && !outgoing.replyId) throw new Refusal('聊天里有了新消息，请确认后重发')
  const age = Date.now() - sentAt
  const isOutdated =
    age > MAX_AGE_MS ||
    (tradeId &&
      age > IN_PASSING_MS &&
      (await ask('/trade/get-by-patient', { teamId, patientId })).data?.id !== tradeId)
  if (isOutdated) throw new Refusal('情况可能有变，请确认后重发')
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
