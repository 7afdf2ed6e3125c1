import { createEventHook } from '@vueuse/core'
import { getGuid } from '@/common/guid'
import { ignoreNetworkError, request } from '@/common/httpClient'
import type { ImChatRoom, ImMessage, OutgoingMessage } from '../api'
import { isOwn } from '../messages/context'

interface Listing {
  /** Gets the messages of each reply. */
  onStored(message: ImMessage): void
  /** Fetches what the socket may have missed, and has `confirm` hear of it. */
  catchUp(): Promise<void>
}

const quotedId = ({ reply, replyId }: OutgoingMessage) => (reply && replyId) || undefined

/** A quote carries no code, so its echo is known by what it says. */
export const echoesQuote = (message: ImMessage, outgoing: OutgoingMessage) =>
  !!message.referenceMessageId &&
  message.referenceMessageId === quotedId(outgoing) &&
  message.content === outgoing.content &&
  isOwn(message)

export function useSending(room: () => ImChatRoom | undefined, { onStored, catchUp }: Listing) {
  /** By message code: the sends of which the server has not said that it has them. */
  const unconfirmed = new Map<string, OutgoingMessage>()
  const accepted = createEventHook<OutgoingMessage>()

  function accept(messageCode: string) {
    const outgoing = unconfirmed.get(messageCode)
    if (outgoing && unconfirmed.delete(messageCode)) void accepted.trigger(outgoing)
  }

  /** The server has this message. An echo may say so before, or instead of, the reply to its send. */
  function confirm(message: ImMessage) {
    for (const [code, outgoing] of unconfirmed) {
      if (code === message.messageCode || echoesQuote(message, outgoing)) return accept(code)
    }
  }

  /**
   * A failed send may have arrived all the same, and a slow one looks like none. So until the server is known to
   * have it, the same content goes out again under the same code.
   */
  function earlierCodeOf(outgoing: OutgoingMessage) {
    const same = JSON.stringify(outgoing)
    return [...unconfirmed].find(([, earlier]) => JSON.stringify(earlier) === same)?.[0]
  }

  async function post(to: ImChatRoom, outgoing: OutgoingMessage, messageCode: string) {
    const messageId = quotedId(outgoing)
    if (!messageId) {
      const { id: chatroomId, teamId, patientId } = to
      return request('/im-message/send', { ...outgoing, messageCode, chatroomId, teamId, patientId })
    }
    const { content, msgType, receiveUserId, msgExtData } = outgoing
    const body = { messageId, content, msgType, receiveUserId, msgExtData: { ...msgExtData, text: '' } }
    const { success } = await request('/im-message/reference/', body, { showLoading: true })
    // A quote is listed only when the socket brings it.
    return { success, data: [] }
  }

  async function send(outgoing: OutgoingMessage): Promise<boolean> {
    const to = room()
    if (!to) return false
    const messageCode = outgoing.messageCode ?? earlierCodeOf(outgoing) ?? getGuid()
    const isRepeat = unconfirmed.has(messageCode)
    unconfirmed.set(messageCode, outgoing)

    // The server cannot tell a repeated quote from a new one, so look first whether it has arrived.
    if (isRepeat && quotedId(outgoing)) await catchUp()
    if (!unconfirmed.has(messageCode)) return true

    const reply = await post(to, outgoing, messageCode).catch(ignoreNetworkError)
    if (reply?.success) {
      accept(messageCode)
      reply.data?.forEach((message) => onStored(message))
    }
    return !unconfirmed.has(messageCode)
  }

  return { send, confirm, onAccepted: accepted.on }
}
