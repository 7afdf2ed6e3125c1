import { compose, quoting, type StoredMessage } from '../chat/compose'
import { requireRow } from '../serve'
import { table, type World } from '../world'
import { inquiryConversation } from './conversations/inquiry'
import { conversationOf } from './conversations/scripts'
import { DAY, daysAgo, MINUTE } from './dates'
import { teamPatientOf } from './patients'
import { FORMER_ROOM, roomsIn, type Room } from './rooms'

function seedRoom(world: World, room: Room): StoredMessage[] {
  const inquiry = inquiryConversation(world, room)
  const lastMessageAt = room.patientId
    ? teamPatientOf(world, room.teamId, room.patientId)?.lastMessageAt
    : daysAgo(1, '17:40')
  const end = room.id === FORMER_ROOM ? daysAgo(395, '15:10') : (inquiry?.end ?? lastMessageAt)
  if (!end) return []
  const messages: StoredMessage[] = []
  for (const [daysBefore, lines] of inquiry?.scenes ?? conversationOf(world, room)) {
    const sceneEnd = end - daysBefore * DAY - ((daysBefore * 97) % 400) * MINUTE
    lines.forEach(({ quotes, ...line }, index) => {
      const quoted = messages.find(({ id }) => id === quotes)
      const at = sceneEnd - (lines.length - 1 - index) * 2 * MINUTE
      const draft = { ...line, ...(quoted && quoting(quoted)) }
      const message = compose(world, room, draft, `${room.id}-message-${messages.length + 1}`, at)
      messages.push({ ...message, patientReadStatus: message.patientReadStatus && 'Read' })
    })
  }
  return messages
}

const byRoomIn = table((world) => new Map(roomsIn(world).map((room) => [room.id, seedRoom(world, room)])))

/** A room's messages, oldest first. Add to them with `postMessage`. */
export function messagesOf(world: World, roomId: string): StoredMessage[] {
  const messages = byRoomIn(world).get(roomId) ?? []
  byRoomIn(world).set(roomId, messages)
  return messages
}

/** The messages of all rooms. */
export const allMessages = (world: World) => [...byRoomIn(world).values()].flat()

/** The chat message with that id. If there is none, the call fails. */
export const messageOf = (world: World, id: string | undefined) => requireRow(allMessages(world), id)
