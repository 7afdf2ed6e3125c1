import type { DataOf } from '@/common/endpoints'
import { request, type RequestOptions } from '@/common/httpClient'
import { plainText, retainString } from '@/common/text'
import { showActionSheet } from '@/runtime/dialog'
import { openPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { linkTo } from '@/urls/links'

type Order = NonNullable<DataOf<'/trade/get'>>

async function roomOf({ teamId = '', patientId }: Order, options: RequestOptions) {
  const reply = await request('/im/chat-room/get-by-team', { teamId, patientId }, options)
  return reply.success ? reply.data : undefined
}

/** Newest first. Unlike a chat that opens, this leaves unread what is unread. */
async function newestIn(imChatRoomId: string, options: RequestOptions) {
  const query = { imChatRoomId, messageScenes: ['SendMessage', 'Reply', 'SystemMessage'] as const }
  const newestFirst = { page: 1, size: 50, query, sort: { createTime: 'DESC' } } as const
  return request('/im-message/list', newestFirst, options)
}

/** What was said in an order's chat since a moment of this phone's clock. Undefined if that can't be read. */
export async function talkSince(moment: number, order: Order) {
  const options = { showError: false }
  const room = await roomOf(order, options)
  const reply = room && (await newestIn(room.id, options))
  if (!reply?.success) return undefined
  const { list = [], timestamp } = reply
  // The server's clock may be ahead or behind.
  const offset = timestamp ? timestamp * 1000 - Date.now() : 0
  return list.filter(({ createTimestamps = 0 }) => createTimestamps > moment + offset)
}

/**
 * What the patient has written in an order's chat and the doctor has not seen, and the way there. It may be an allergy, or a
 * question that nobody can answer after the end.
 */
export async function unreadTalk(order: Order) {
  const options = { showLoading: true, showError: 'network' } as const
  const room = await roomOf(order, options)
  if (!room?.unreadMsgId) return undefined
  const reply = await newestIn(room.id, options)
  const messages = (reply.success && reply.list) || []
  const first = messages.findIndex(({ id }) => id === room.unreadMsgId)
  const unread = messages.filter(({ senderRole }, at) => senderRole === 'User' && (first < 0 || at <= first))
  if (!unread.length) return undefined
  const words = unread.map(({ msgDesc }) => plainText(msgDesc)).reverse()
  const { teamId, patientId } = order
  return {
    text: `患者的新消息：${retainString(words.join('\n'), 100)}`,
    way: '查看消息',
    to: linkTo('pages/inquiry/index', { team_id: teamId, patient_id: patientId }),
  }
}

/** Before a doctor signs, or submits what was signed. False if the doctor wants to read first, or leaves it for now. */
export async function mayGoOn(order: Order, page: Page | undefined) {
  const talk = await unreadTalk(order)
  if (!talk) return true
  const choice = await showActionSheet({ title: talk.text, labels: [talk.way, '继续提交'] }, { page })
  if (choice === 0) openPage(talk.to)
  return choice === 1
}
