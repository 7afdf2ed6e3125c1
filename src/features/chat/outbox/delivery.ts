import { readUnsentFile } from '@/common/pictures/unsentFiles'
import type { BodyOf, ReplyOf, WritingPath } from '@/common/server/endpoints'
import { ignoreNetworkError, NetworkError } from '@/common/server/httpClient'
import { isLogin } from '@/common/server/session'
import { write } from '@/common/server/write'
import { newestMessages } from '@/store/newestMessages'
import type { ImMessage, OutgoingMessage } from '../api'
import { textMessage } from '../input/compose'
import { mentionDoubt } from '../input/mentions'
import { isOwn } from '../messages/context'
import { loadColleagues } from '../room/colleagues'
import type { Unsent } from './api'
import { uploadMessageFile } from './uploads'

/** The message can't go out as it is, and a retry would not help. The error's text tells the doctor why. */
export class CannotSendError extends Error {}

async function put<P extends WritingPath>(path: P, body: BodyOf<P>) {
  const reply = await write(path, body, { showError: false })
  // After the session has ended, a refusal says nothing about the message. It stays in the queue until this doctor
  // signs in again.
  if (!reply.success) throw isLogin() ? new CannotSendError(reply.message) : new NetworkError()
  return reply as Extract<ReplyOf<P>, { success: true }>
}

interface Addressed extends Pick<Unsent, 'needsColleagues'> {
  outgoing: OutgoingMessage
}

/** Whether the message is for colleagues. If they had not loaded at the tap, any "@" counts. */
export const isForColleagues = ({ outgoing, needsColleagues }: Addressed) =>
  !!(needsColleagues || outgoing.receiveUserId?.length)

/** The kind of file that must be uploaded before the message can go out, if there is one. */
export const awaitedFileKind = ({ outgoing: { msgType, content } }: Unsent) =>
  !content && (msgType === 'Voice' || msgType === 'Picture') && msgType

/**
 * The message ready to be sent: with the receivers that its text mentions, or with the address of its uploaded file.
 */
export async function prepareToSend(unsent: Unsent, onProgress: (percent: number) => void) {
  const { outgoing, typed, needsColleagues, room } = unsent
  if (needsColleagues && typed) {
    const colleagues = await loadColleagues(room.teamId)
    if (!colleagues) throw new NetworkError()
    // If an "@" names no colleague, the text may still be meant for one. Only the doctor can confirm that it is for the
    // patient.
    const doubt = room.patientId && mentionDoubt(typed, colleagues)
    if (doubt) throw new CannotSendError(`${doubt}，请确认后重发`)
    return { ...outgoing, ...textMessage(typed.text, colleagues, typed.picked) }
  }
  const kind = awaitedFileKind(unsent)
  if (!kind) return outgoing
  if (!(await readUnsentFile(outgoing.messageCode))) throw new CannotSendError('文件已不在手机上')
  const ticket = await uploadMessageFile(outgoing.messageCode, kind, onProgress)
  if (!ticket) throw new NetworkError()
  return { ...outgoing, content: ticket.url }
}

/** What identifies a message of this phone among those of the server. */
export type SentMessage = Pick<Unsent, 'outgoing' | 'after' | 'tried'>

/**
 * Whether a message from the server is this one of the phone. The two are compared by code. A quote has no code on the
 * server, so it is recognized by the quoted message and its text.
 */
export const isSameMessage = (message: ImMessage, { outgoing, after = 0, tried }: SentMessage) =>
  message.messageCode === outgoing.messageCode ||
  (!!tried &&
    !!message.referenceMessageId &&
    message.referenceMessageId === outgoing.replyId &&
    message.content === outgoing.content &&
    (message.createTimestamps ?? Infinity) > after &&
    isOwn(message))

/** The chat's messages, newest first, back to this message or to those that the doctor saw when sending it. */
export async function messagesSince(unsent: Unsent) {
  const messages = await newestMessages(
    unsent.room.id,
    (message) => (message.createTimestamps ?? 0) <= (unsent.after ?? 0) || isSameMessage(message, unsent),
  )
  if (!messages) throw new NetworkError()
  return messages
}

/**
 * Sends the message. Resolves with the messages that the server has stored for it; a quote comes over the socket
 * instead.
 */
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
      throw new CannotSendError('引用的消息已经被撤回')
    throw error
  }
  return []
}
