import { getUserId } from '@/common/server/session'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import type { Screen } from '@/composables/useScreen'
import { isClosed } from '@/features/orders/stage'
import { logger } from '@/platform/logger'
import { useStore } from '@/store/central'
import { linkTo } from '@/urls/links'
import type { MessageListItem } from '../api'
import { isKnownKind, trackListOpening } from '../kinds'
import { unreadIn } from './rows'
import type { MessageList } from './useMessageList'

/**
 * The kinds of system message that are marked as read when the doctor opens their list. For the other kinds the server
 * does that, or each message is marked by itself.
 */
const READ_ON_OPENING = ['PatientBind', 'TeamPatientTransfer', 'ProjectAudit']

const kindOf = (row: MessageListItem) => row.messageGroupModel?.messageType ?? ''

function groupAddress(messageType: string) {
  if (!isKnownKind(messageType)) return undefined
  if (READ_ON_OPENING.includes(messageType)) void write('/message/read', { messageType })
  if (messageType === 'ProjectAudit') logger.track('doc_messages_tab_projectAudit')
  trackListOpening(messageType)
  return messageType === 'PatientBind'
    ? linkTo('pages/patient/request-list')
    : linkTo('pages/message/sys', { messageType })
}

/** The address of the chat or the list that a tap on a row opens. */
export function rowAddress(row: MessageListItem) {
  const room = row.imChatroomModel
  if (!room) return groupAddress(kindOf(row))
  storage.set('message-list-query', { unRead: !!row.unRead, allTeam: useStore().allTeam })
  const hideFooter = isClosed(room.trade)
  return linkTo('pages/inquiry/index', { team_id: room.teamId, patient_id: room.patientId, hideFooter })
}

export type RowAction = (row: MessageListItem, list: MessageList, screen: Screen) => Promise<void>

/** Marks a row as read, or a read one as unread. */
export const handleRead: RowAction = async (row, list) => {
  const { imChatroomModel: room, unRead } = row
  logger.track(unRead ? 'doctor_mark_read' : 'doctor_mark_unread', {
    messageType: room ? 'Im' : kindOf(row),
    patientId: room?.patientId,
    user_id: getUserId(),
    teamId: useStore().teamId ?? '',
  })
  if (unRead && !(await list.hasNoNews(row))) return
  const reply = await write(
    '/im/chat-room/updateUnread',
    room
      ? { model: { id: room.id, unreadMsgCount: unRead ? 0 : 1 } }
      : { messageType: kindOf(row), msgStatusEnum: unRead ? 'Read' : 'Unread' },
  )
  if (reply.success) list.remove(row)
}

/** Pins or unpins a row. A group of system messages moves at once, a chat room when the server reports the change. */
export const handleTop: RowAction = async (row, list) => {
  logger.track('doctor_message_top')
  const configTop = !row.topConifg
  if (row.imChatroomModel) {
    // eslint-disable-next-line no-restricted-syntax -- the room moves only once the server reports it
    await write('/im/chat-room/updateConfigTop', { model: { configTop, id: row.imChatroomModel.id } })
    return
  }
  const reply = await write('/messageUserConfig/update', { model: { configTop, messageType: kindOf(row) } })
  // Without `configTopDate`, a row that was just pinned comes first among the pinned rows. An unpinned row is sorted by
  // time, since the other unpinned rows have none either.
  if (reply.success) list.put({ ...row, topConifg: configTop, configTopDate: undefined })
}

export const handleDelete: RowAction = async (row, list, screen) => {
  logger.track('doctor_message_delete')
  const { imChatroomModel: room, messageGroupModel: group } = row
  const unread = unreadIn(row)
  if (unread) {
    const name = room ? room.patientName || room.team?.teamName : group?.messageTypeDesc
    const content = `${name ?? ''}有${unread}条未读消息，确定删除这${room ? '个会话' : '组消息'}吗？`
    if (!(await screen.ask({ content, confirmText: '删除' }))) return
  }
  if (!(await list.hasNoNews(row))) return
  const reply = room
    ? await write('/im/chat-room/updateConfigHide', { model: { configHide: true, id: room.id } })
    : await write('/messageUserConfig/update', { model: { configHide: true, messageType: kindOf(row) } })
  if (reply.success) list.remove(row)
}
