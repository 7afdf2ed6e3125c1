import { messagesOf } from '../seed/messages'
import { teamPatientOf } from '../seed/patients'
import { roomOf, type Room } from '../seed/rooms'
import { memberIdsOf } from '../seed/teams'
import { isWatching, push } from '../socket'
import { newId, type World } from '../world'
import { compose, type NewMessage, type StoredMessage } from './compose'

/** Callbacks that get each new message before it is stored, and may change or refuse it. Modules push their own. */
export const beforeMessage: ((message: StoredMessage, world: World) => void)[] = []

/** Callbacks that get each message once it has been sent, and may post an answer. Modules push their own. */
export const afterMessage: ((message: StoredMessage, world: World) => void)[] = []

/** Tells these users that the room's row in their message list is out of date. */
export function announceChange(world: World, userIds: string | string[], room: Room) {
  push(world, userIds, 'CONVERSATION_LIST_UPDATED', {
    msgExtData: { chatroomList: [{ imChatRoomId: room.id }] },
  })
}

function countUnread(world: World, room: Room, { senderUserId, msgType }: StoredMessage) {
  if (msgType === 'Withdraw') return
  for (const userId of memberIdsOf(world, room.teamId)) {
    if (userId === senderUserId || isWatching(world, userId, room.id)) continue
    room.unread[userId] = (room.unread[userId] ?? 0) + 1
  }
}

/**
 * Puts a message into a room: stores it, counts it as unread and pushes it to the team. A message with the
 * scene "Signal" is only pushed.
 *
 *     postMessage(world, { teamId, patientId }, { from: 'patient', msgType: 'Text', content: '医生您好' })
 */
export function postMessage(world: World, to: { teamId: string; patientId?: string }, draft: NewMessage) {
  const room = roomOf(world, to.teamId, to.patientId || undefined)
  const messages = messagesOf(world, room.id)
  // No two messages of a room share a moment, so that time alone orders them.
  const at = Math.max(Date.now(), (messages.at(-1)?.createTimestamps ?? 0) + 1)
  const message = compose(world, room, draft, newId(world, 'message'), at)
  for (const listener of beforeMessage) listener(message, world)

  const members = memberIdsOf(world, room.teamId)
  push(world, members, 'MESSAGE_RECEIVED', message)
  if (message.messageScene !== 'Signal') {
    messages.push(message)
    countUnread(world, room, message)
    const teamPatient = teamPatientOf(world, room.teamId, room.patientId)
    if (teamPatient) teamPatient.lastMessageAt = at
    announceChange(world, members, room)
  }
  for (const listener of afterMessage) listener(message, world)
  return message
}
