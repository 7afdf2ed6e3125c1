import { readUnsentFile } from '@/common/pictures/unsentFiles'
import type { BodyOf, Path, ReplyOf, RequestPath, WritingPath } from '@/common/server/endpoints'
import { ignoreNetworkError, NetworkError, request, write } from '@/common/server/httpClient'
import { isLogin } from '@/common/server/session'
import { newestMessages } from '@/store/newestMessages'
import type { ImMessage } from '../api'
import { textMessage } from '../input/compose'
import { doubtAbout } from '../input/mentions'
import { isOwn } from '../messages/context'
import { loadColleagues } from '../room/colleagues'
import type { Unsent } from './api'
import { uploadHeld } from './uploads'

/** The message does not go out as it is, however often it is tried. The text says why. */
export class CannotSendError extends Error {
  /** Nothing is wrong with what stands behind it. */
  isItsOwn = false
}

const refuseAlone = (reason: string) => Object.assign(new CannotSendError(reason), { isItsOwn: true })

const QUIET = { showError: false }

type Answer<P extends Path> = Extract<ReplyOf<P>, { success: true }>

async function put<P extends WritingPath>(path: P, body: BodyOf<P>) {
  const reply = await write(path, body, QUIET)
  // An ended sign-in is no answer: the same doctor may come back.
  if (!reply.success) throw isLogin() ? new CannotSendError(reply.message) : new NetworkError()
  return reply as Answer<P>
}

/** A refused question says nothing about the message, and is asked again. */
async function ask<P extends RequestPath>(path: P, body: BodyOf<P>) {
  const reply = await request(path, body, QUIET)
  if (!reply.success) throw new NetworkError()
  return reply as Answer<P>
}

/** What a message is still to be made from. */
export const awaitsFile = ({ outgoing: { msgType, content } }: Unsent) =>
  !content && (msgType === 'Voice' || msgType === 'Picture') && msgType

/** The message with the receivers or the file that were not known when it was tapped. */
export async function completed(unsent: Unsent, onProgress: (percent: number) => void) {
  const { outgoing, typed, needsColleagues, room } = unsent
  if (needsColleagues && typed) {
    const colleagues = await loadColleagues(room.teamId)
    if (!colleagues) throw new NetworkError()
    // It may still be a note to one of them, and only the doctor knows.
    const doubt = room.patientId && doubtAbout(typed, colleagues)
    if (doubt) throw refuseAlone(`${doubt}，请确认后重发`)
    return { ...outgoing, ...textMessage(typed.text, colleagues, typed.picked) }
  }
  const kind = awaitsFile(unsent)
  if (!kind) return outgoing
  if (!(await readUnsentFile(outgoing.messageCode))) throw refuseAlone('文件已不在手机上')
  const ticket = await uploadHeld(outgoing.messageCode, kind, onProgress)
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
export async function messagesSince(unsent: Unsent) {
  const messages = await newestMessages(
    unsent.room.id,
    (message) => (message.createTimestamps ?? 0) <= (unsent.after ?? 0) || isSame(message, unsent),
  )
  if (!messages) throw new NetworkError()
  return messages
}

/** What the chat itself asks about its patient when it opens. */
export async function stateOfChat({ room: { teamId, patientId } }: Unsent) {
  if (!patientId) return {}
  const [patient, room, inquiry] = await Promise.all([
    ask('/patient/get', { id: patientId }),
    ask('/im/chat-room/get-by-team', { teamId, patientId }),
    ask('/trade/get-by-patient', { teamId, patientId }),
  ])
  return {
    isDead: !!patient.data?.isDeath,
    room: room.data && { ...room, data: room.data },
    inquiryId: inquiry.data?.id,
  }
}

/** Resolves, once the server has it, with what the server made of it; a quote comes by the socket. */
export async function post(unsent: Unsent): Promise<ImMessage[]> {
  const { outgoing, room } = unsent
  if (!outgoing.replyId) {
    const { id: chatroomId, teamId, patientId } = room
    return (await put('/im-message/send', { ...outgoing, chatroomId, teamId, patientId })).data ?? []
  }
  const { replyId: messageId, content, msgType, receiveUserId, msgExtData } = outgoing
  const body = { messageId, content, msgType, receiveUserId, msgExtData: { ...msgExtData, text: '' } }
  try {
    await put('/im-message/reference/', body)
  } catch (error) {
    const messages =
      error instanceof CannotSendError && (await messagesSince(unsent).catch(ignoreNetworkError))
    if (messages && messages.some(({ withdrawMessageId }) => withdrawMessageId === messageId))
      throw refuseAlone('引用的消息已经被撤回')
    throw error
  }
  return []
}
