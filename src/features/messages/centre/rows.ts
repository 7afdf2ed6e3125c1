import type { MessageGroup, MessageListItem, RoomSummary } from '../api'

type Row = MessageListItem

/** The unique key of a row. */
export const listRowKey = (row: Row) =>
  row.imChatroomModel?.id ?? `group:${row.messageGroupModel?.messageType}`

export const unreadIn = ({ imChatroomModel: room, messageGroupModel: group }: Row) =>
  room?.unreadMsgCount ?? group?.unreadCount ?? 0

/**
 * Whether new messages have come since a row was in the state `before`. Messages that were read on another phone don't
 * count.
 */
export const hasNews = (before: Row, now: Row) =>
  unreadIn(now) > unreadIn(before) ||
  now.imChatroomModel?.physicLastMsgSenderDateTimestamp !==
    before.imChatroomModel?.physicLastMsgSenderDateTimestamp

const sortTime = ({ imChatroomModel, messageGroupModel }: Row) =>
  imChatroomModel?.physicLastMsgSenderDateTimestamp ?? messageGroupModel?.createTimestamp ?? 0

/** Compares two sort keys: a missing key comes first, then the greater one. */
function descending<Key>(a: Key | undefined, b: Key | undefined) {
  if (a === b) return 0
  if (a == null || b == null) return a == null ? -1 : 1
  return a > b ? -1 : 1
}

const byRank = (a: Row, b: Row) =>
  // A row that was never pinned may lack the mark. It must not go before the pinned ones.
  descending(!!a.topConifg, !!b.topConifg) ||
  descending(a.isFollowupVip, b.isFollowupVip) ||
  descending(a.configTopDate, b.configTopDate) ||
  descending(sortTime(a), sortTime(b))

/**
 * Puts loaded rows into the list and sorts it. A loaded row replaces its old version or goes to the front; rows of
 * equal rank then keep that order.
 */
export function merged(rows: readonly Row[], arrivals: readonly Row[]): Row[] {
  const next = [...rows]
  for (const arrival of arrivals) {
    const identity = listRowKey(arrival)
    const place = next.findIndex((row) => listRowKey(row) === identity)
    if (place < 0) next.unshift(arrival)
    else next[place] = arrival
  }
  return next.sort(byRank)
}

export const without = (rows: readonly Row[], identities: readonly string[]) =>
  rows.filter((row) => !identities.includes(listRowKey(row)))

/**
 * Updates the rows with the reply to a request for certain rooms. A room that the reply leaves out no longer fits the
 * filters, and is removed.
 */
export function refreshed(rows: readonly Row[], askedIds: readonly string[], reply: readonly Row[]) {
  const rooms = reply.filter((row) => row.imChatroomModel)
  const gone = askedIds.filter((id) => !rooms.some((room) => listRowKey(room) === id))
  return merged(without(rows, gone), rooms)
}

/** The rows with the newest unread counts of the groups of system messages. */
export const withGroupCounts = (rows: readonly Row[], groups: readonly MessageGroup[]) =>
  rows.map((row) => {
    const model = row.messageGroupModel
    const group = model && groups.find(({ messageType }) => messageType === model.messageType)
    return group ? { ...row, messageGroupModel: { ...model, unreadCount: group.unreadCount } } : row
  })

/** The text in the row of a group of system messages. */
export const groupLine = ({ messageType, title, content }: MessageGroup) =>
  messageType === 'TeamPatientTransfer' || messageType === 'Transfer' ? content : title

/** The text of the last message in the row of a chat room. */
export function roomLine(room: RoomSummary) {
  const sender = room.physicLastSenderName ? `${room.physicLastSenderName}：` : ''
  if (room.hasUnreadMedicalRecord && room.msgType === 'MedicalRecord') return sender
  return sender + (room.physicLastMsgContent ?? '').replaceAll('<br/>', ' ')
}
