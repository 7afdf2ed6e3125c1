import type { RowOf } from '@/common/server/endpoints'
import { ignoreNetworkError, request, type RequestOptions } from '@/common/server/httpClient'

type Message = RowOf<'/im-message/list'>

const PAGE_SIZE = 50
/** How many messages the first call for new ones reads: an open chat asks every ten seconds, so there are few. */
const NEWS_SIZE = 10

/**
 * Reads a chat's messages, newest first, at least back to one that `isLast`. Unlike opening the chat, this doesn't mark
 * them as read. Undefined if they can't be read.
 */
export async function newestMessages(
  imChatRoomId: string,
  isLast: (message: Message) => boolean,
  options: RequestOptions = { showError: false },
  size = PAGE_SIZE,
) {
  const query = { imChatRoomId, messageScenes: ['SendMessage', 'Reply', 'SystemMessage'] as const }
  const sort = { createTime: 'DESC' } as const
  let messages: Message[] = []
  for (let page = 1; ; page++) {
    const reply = await request('/im-message/list', { page, size, query, sort }, options)
    if (!reply.success) return undefined
    // New messages that arrive meanwhile move older ones to the next page, so some rows come twice.
    messages.push(...(reply.list ?? []).filter((row) => !messages.some((known) => known.id === row.id)))
    if (messages.some(isLast) || page >= (reply.total?.total_page ?? 0)) return messages
    // There are many, as after the phone has slept. Begins again with larger pages.
    if (size < PAGE_SIZE) [messages, page, size] = [[], 0, PAGE_SIZE]
  }
}

/** A chat's messages that have come after the moment `at`, oldest first. Undefined if they can't be read. */
export async function messagesAfter(at: number, imChatRoomId: string) {
  const isKnown = ({ createTimestamps = 0 }: Message) => createTimestamps <= at
  const asked = newestMessages(imChatRoomId, isKnown, { showError: false }, NEWS_SIZE)
  const messages = await asked.catch(ignoreNetworkError)
  return messages?.filter((message) => !isKnown(message)).reverse()
}

/** A chat's newest messages, back to the one with this id. If that one was deleted or withdrawn, the newest page. */
export async function messagesBackTo(id: string, imChatRoomId: string, options?: RequestOptions) {
  const isThere = (message: Message) => [message.id, message.withdrawMessageId].includes(id)
  const messages = await newestMessages(imChatRoomId, isThere, options)
  return messages?.slice(0, messages.findIndex((message) => message.id === id) + 1 || PAGE_SIZE)
}
