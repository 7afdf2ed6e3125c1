import type { DataOf } from '@/common/endpoints'
import { request, type RequestOptions } from '@/common/httpClient'

type Order = NonNullable<DataOf<'/trade/get'>>

async function roomOf({ teamId = '', patientId }: Order, options: RequestOptions) {
  const reply = await request('/im/chat-room/get-by-team', { teamId, patientId }, options)
  return reply.success ? reply.data : undefined
}

/** Newest first. Unlike a chat that opens, this leaves unread what is unread. */
async function newestIn(imChatRoomId: string, options: RequestOptions) {
  const query = { imChatRoomId, messageScenes: ['SendMessage', 'Reply', 'SystemMessage'] as const }
  const newestFirst = { page: 1, size: 50, query, sort: { createTime: 'DESC' } } as const
  const reply = await request('/im-message/list', newestFirst, options)
  return reply.success ? (reply.list ?? []) : undefined
}

/** What was said in an order's chat since then. Undefined if that can't be read. */
export async function talkSince(moment: number, order: Order) {
  const options = { showError: false }
  const room = await roomOf(order, options)
  const messages = room && (await newestIn(room.id, options))
  return messages?.filter(({ createTimestamps = 0 }) => createTimestamps > moment)
}

/** What the patient has written in an order's chat and the doctor has not seen, newest first. */
export async function unreadOf(order: Order) {
  const options = { showLoading: true, showError: 'network' } as const
  const room = await roomOf(order, options)
  if (!room?.unreadMsgId) return []
  const messages = (await newestIn(room.id, options)) ?? []
  const first = messages.findIndex(({ id }) => id === room.unreadMsgId)
  return messages.filter(({ senderRole }, at) => senderRole === 'User' && (first < 0 || at <= first))
}
