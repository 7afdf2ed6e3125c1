import { createEventHook } from '@vueuse/core'
import { getGuid } from '@/common/guid'
import { ignoreNetworkError, request } from '@/common/httpClient'
import type { ImChatRoom, ImMessage, OutgoingMessage } from '../api'

/** `onStored` gets the messages of each reply. */
export function useSending(room: () => ImChatRoom | undefined, onStored: (message: ImMessage) => void) {
  /** By message code: the sends of which the server has not said that it has them. */
  const unconfirmed = new Map<string, { outgoing: OutgoingMessage; failed: boolean }>()
  const accepted = createEventHook<OutgoingMessage>()

  /** The server has the message with this code. Its echo may say so before, or instead of, the reply. */
  function confirm(messageCode = '') {
    const outgoing = unconfirmed.get(messageCode)?.outgoing
    if (outgoing && unconfirmed.delete(messageCode)) void accepted.trigger(outgoing)
  }

  /** A failed send may have arrived all the same, so the same content goes out again under the same code. */
  function codeFor(outgoing: OutgoingMessage) {
    const same = JSON.stringify(outgoing)
    const repeated = [...unconfirmed].find(
      ([, send]) => send.failed && JSON.stringify(send.outgoing) === same,
    )
    return repeated?.[0] ?? getGuid()
  }

  async function sendQuoting(messageId: string, outgoing: OutgoingMessage) {
    const { content, msgType, receiveUserId, msgExtData } = outgoing
    const body = { messageId, content, msgType, receiveUserId, msgExtData: { ...msgExtData, text: '' } }
    const reply = await request('/im-message/reference/', body, { showLoading: true }).catch(
      ignoreNetworkError,
    )
    if (reply?.success) void accepted.trigger(outgoing)
    return !!reply?.success
  }

  async function send(outgoing: OutgoingMessage): Promise<boolean> {
    const to = room()
    if (!to) return false
    if (outgoing.reply && outgoing.replyId) return sendQuoting(outgoing.replyId, outgoing)

    const messageCode = codeFor(outgoing)
    const attempt = { outgoing, failed: false }
    unconfirmed.set(messageCode, attempt)
    const body = { ...outgoing, messageCode, chatroomId: to.id, teamId: to.teamId, patientId: to.patientId }
    const reply = await request('/im-message/send', body).catch(ignoreNetworkError)
    if (reply?.success) {
      confirm(messageCode)
      reply.data?.forEach((message) => onStored(message))
    }
    attempt.failed = !reply?.success
    return !unconfirmed.has(messageCode)
  }

  return { send, confirm, onAccepted: accepted.on }
}
