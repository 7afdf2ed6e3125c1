import { teamPatientOf } from '../seed/patients'
import { roomId, roomsIn, type Room } from '../seed/rooms'
import { membersOf } from '../seed/teams'
import { messagesOf } from '../seed/messages'
import { isWatching, push } from '../socket'
import { newId, type World } from '../world'
import { compose, type Draft, type StoredMessage } from './compose'

/** The room of a team with a patient, or of its doctors. It is opened when first needed. */
export function roomOf(world: World, teamId: string, patientId?: string): Room {
  const known = roomsIn(world).find((room) => room.teamId === teamId && room.patientId === patientId)
  if (known) return known
  const room = { id: roomId(teamId, patientId), teamId, patientId, unread: {} }
  roomsIn(world).push(room)
  return room
}

/** Each sees a new message before it is stored, and may add to it or refuse it. Modules push their own. */
export const beforeMessage: ((message: StoredMessage, world: World) => void)[] = []

/** Each hears of a message once it has gone out, and may answer it. */
export const afterMessage: ((message: StoredMessage, world: World) => void)[] = []

const memberIds = (world: World, room: Room) =>
  membersOf(world, room.teamId).flatMap(({ userId }) => userId ?? [])

/** Tells these users that the room's row in their message list is out of date. */
export function announceChange(world: World, userIds: string | string[], room: Room) {
  push(world, userIds, 'CONVERSATION_LIST_UPDATED', {
    msgExtData: { chatroomList: [{ imChatRoomId: room.id }] },
  })
}

function countUnread(world: World, room: Room, { senderUserId, senderRole }: StoredMessage) {
  for (const userId of memberIds(world, room)) {
    if (userId === senderUserId || isWatching(world, userId, room.id)) continue
    const unread = (room.unread[userId] ??= { count: 0, fromPatient: 0 })
    unread.count += 1
    if (senderRole === 'User') unread.fromPatient += 1
  }
}

/**
 * Puts a message into a room: stores it, counts it as unread and pushes it to the team. One with the scene
 * "Signal" is only pushed.
 *
 *     postMessage(world, { teamId, patientId }, { from: 'patient', msgType: 'Text', content: '医生您好' })
 */
export function postMessage(world: World, to: { teamId: string; patientId?: string }, draft: Draft) {
  const room = roomOf(world, to.teamId, to.patientId || undefined)
  const messages = messagesOf(world, room.id)
  // No two messages of a room share a moment, so that time alone orders them.
  const at = Math.max(Date.now(), (messages.at(-1)?.createTimestamps ?? 0) + 1)
  const message = compose(world, room, draft, newId(world, 'message'), at)
  for (const listener of beforeMessage) listener(message, world)

  const members = memberIds(world, room)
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
