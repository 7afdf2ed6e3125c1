import type { RowOf } from '@/common/server/endpoints'
import { ignoreNetworkError, request, type RequestOptions } from '@/common/server/httpClient'

type Message = RowOf<'/im-message/list'>

const PAGE_SIZE = 50
/** An open chat asks for what is new every ten seconds. */
const NEWS_SIZE = 10

/**
 * The messages of a chat, newest first, at least back to one that `isLast`. Unlike a chat that opens, this leaves unread
 * what is unread. Undefined if they can't be read.
 */
export async function newestMessages(
  imChatRoomId: string,
  isLast: (message: Message) => boolean,
  options: RequestOptions = { showError: false },
  size = PAGE_SIZE,
) {
  const query = { imChatRoomId, messageScenes: ['SendMessage', 'Reply', 'SystemMessage'] as const }
  const sort = { createTime: 'DESC' } as const
  const messages: Message[] = []
  for (let page = 1; ; page++) {
    const reply = await request('/im-message/list', { page, size, query, sort }, options)
    if (!reply.success) return undefined
    // Messages that come meanwhile move the others on to the next page.
    messages.push(...(reply.list ?? []).filter((row) => !messages.some((known) => known.id === row.id)))
    if (messages.some(isLast) || page >= (reply.total?.total_page ?? 0)) return messages
  }
}

/** The messages that have come after this moment, oldest first. Undefined if they can't be read. */
export async function messagesAfter(at: number, imChatRoomId: string) {
  const isKnown = ({ createTimestamps = 0 }: Message) => createTimestamps <= at
  const asked = newestMessages(imChatRoomId, isKnown, { showError: false }, NEWS_SIZE)
  const messages = await asked.catch(ignoreNetworkError)
  return messages?.filter((message) => !isKnown(message)).reverse()
}

/** The messages back to one of them. If it has gone or was withdrawn, the newest page stands in. */
export async function messagesBackTo(id: string, imChatRoomId: string, options?: RequestOptions) {
  const isThere = (message: Message) => [message.id, message.withdrawMessageId].includes(id)
  const messages = await newestMessages(imChatRoomId, isThere, options)
  return messages?.slice(0, messages.findIndex((message) => message.id === id) + 1 || PAGE_SIZE)
}
