import { NetworkError, request } from '@/common/httpClient'
import type { ImMessage } from '../api'
import { MESSAGE_SCENES } from '../kinds'

const PAGE_SIZE = 50

/** A room's messages, newest first, at least back to one that `isLast`. Unlike a chat that opens, this reads none. */
export async function newestFirst(imChatRoomId: string, isLast: (message: ImMessage) => boolean) {
  const query = { imChatRoomId, messageScenes: MESSAGE_SCENES }
  const messages: ImMessage[] = []
  for (let page = 1; ; page++) {
    const body = { page, size: PAGE_SIZE, query, sort: { createTime: 'DESC' } } as const
    const reply = await request('/im-message/list', body, { showError: false })
    // A refused question says nothing, and is asked again.
    if (!reply.success) throw new NetworkError()
    messages.push(...(reply.list ?? []))
    if (!reply.next_page || reply.list.some(isLast)) return messages
  }
}
