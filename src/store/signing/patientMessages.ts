import type { DataOf } from '@/common/server/endpoints'
import { request } from '@/common/server/httpClient'
import { getUserId } from '@/common/server/session'
import { storage } from '@/common/storage'
import { withLineBreaks, retainString } from '@/common/text'
import { showActionSheet } from '@/runtime/dialog'
import { openPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { linkTo } from '@/urls/links'
import { messagesBackTo } from '../newestMessages'

type Order = Partial<NonNullable<DataOf<'/trade/get'>>>

/** Messages without words: the one that begins an inquiry, and a withdrawn one. */
const SILENT: (string | undefined)[] = ['Inquiry', 'Withdraw']

/** Messages of the patient in an order's chat that the doctor has not seen, oldest first. */
async function unreadIn({ teamId, patientId }: Order) {
  if (!teamId) return []
  const options = { showLoading: true, showError: 'network' } as const
  const room = await request('/im/chat-room/get-by-team', { teamId, patientId }, options)
  if (!room.success) return undefined
  if (!room.data?.unreadMsgId) return []
  const messages = await messagesBackTo(room.data.unreadMsgId, room.data.id, options)
  return messages
    ?.filter(({ senderRole, msgType }) => senderRole === 'User' && !SILENT.includes(msgType))
    .reverse()
}

/**
 * The ids of the patient's messages that were in the last question to the doctor. Once the document is signed, they are
 * not shown again.
 */
let shown: string[] = []

/**
 * The patient's unread messages, with a link to them, or an empty list. They may name an allergy, or ask what nobody
 * can answer once the inquiry has ended. Undefined if the messages can't be read; then nothing is submitted.
 */
export async function unreadPatientMessages(order: Order, isSigned = false) {
  const unread = await unreadIn(order)
  if (!unread) {
    msg('未能读取患者的新消息，尚未提交，请稍后再试')
    return undefined
  }
  const news = unread.filter(({ id }) => !isSigned || !shown.includes(id))
  shown = unread.map(({ id }) => id)
  const [first] = news
  if (!first) return []
  const words = news.map(({ msgDesc }) => retainString(withLineBreaks(msgDesc), 100))
  const { teamId, patientId } = order
  return [
    {
      text: [`患者的${news.length}条新消息`, ...words].join('\n\n'),
      way: '查看消息',
      to: linkTo('pages/inquiry/index', { team_id: teamId, patient_id: patientId, lastId: first.id }),
    },
  ]
}

/**
 * The doctor's messages in an order's chat that go out only by a tap, with a link to them, or an empty list. Once the
 * inquiry has ended, they can't be sent any more.
 */
export function undeliveredMessages({ teamId, patientId }: Order) {
  const { length } = (storage.get('outbox') ?? []).filter(
    ({ userId, room, state }) =>
      userId === getUserId() && room.teamId === teamId && room.patientId === patientId && state === 'waits',
  )
  const to = linkTo('pages/inquiry/index', { team_id: teamId, patient_id: patientId })
  return length ? [{ text: `${length}条聊天消息还未确认送达`, way: '去重发', to }] : []
}

/**
 * Asks the doctor, before something is signed or submitted, whether the patient's new messages can wait, and those of
 * the doctor that did not go out. False if the doctor opens the chat first or cancels, or if they can't be loaded.
 */
export async function mayLeaveUnread(order: Order, page: Page | undefined, isSigned?: boolean) {
  const talk = await unreadPatientMessages(order, isSigned)
  if (!talk) return false
  const steps = [...(isSigned ? [] : undeliveredMessages(order)), ...talk]
  const last = steps.at(-1)
  if (!last) return true
  // If the doctor has closed the page, it asks nothing.
  if (page?.place === 'gone') return false
  const title = steps.map(({ text }) => text).join('\n')
  const choice = await showActionSheet({ title, labels: [last.way, '继续提交'] }, { page })
  if (choice === 0) openPage(last.to)
  return choice === 1
}
