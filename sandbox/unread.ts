import type { ImMessage } from '@/features/chat/api'
import { messagesOf } from './seed/messages'
import { isSupervisedBy, PATIENT, teamPatientOf } from './seed/patients'
import { roomId, roomsIn, type Room } from './seed/rooms'
import { TEAM, teamsOf } from './seed/teams'
import { userOf } from './seed/users'
import { control, requireRow, serve, type Context } from './serve'

/** The user's rooms: all of their teams', or only those of the patients they supervise. */
export function roomsOf({ world, user }: Pick<Context, 'world' | 'user'>, allTeam: boolean): Room[] {
  const teamIds = teamsOf(world, user.id).map((team) => team.id)
  const supervises = ({ teamId, patientId }: Room) => {
    const row = teamPatientOf(world, teamId, patientId)
    return !row || isSupervisedBy(row, user.id)
  }
  return roomsIn(world).filter((room) => teamIds.includes(room.teamId) && (allTeam || supervises(room)))
}

/** A room's messages from others that the user has not read, oldest first. Notices of a withdrawal don't count. */
export function unreadIn({ world, user }: Pick<Context, 'world' | 'user'>, { id, unread }: Room) {
  const count = unread[user.id]
  const isNews = ({ senderUserId, msgType }: ImMessage) => senderUserId !== user.id && msgType !== 'Withdraw'
  return count ? messagesOf(world, id).filter(isNews).slice(-count) : []
}

export const isFromPatient = ({ senderRole }: ImMessage) => senderRole === 'User'

/** Counts of unread system messages. The module that keeps such messages pushes its own. */
export const unreadMessageCounters: ((context: Context) => number)[] = []

const sum = (counts: number[]) => counts.reduce((total, count) => total + count, 0)

export const unread = serve(
  {
    '/im/get-unread': ({ allTeam, patientMsgUnRead }, context) => ({
      unReadTotal: sum(
        roomsOf(context, allTeam).map((room) =>
          patientMsgUnRead
            ? unreadIn(context, room).filter(isFromPatient).length
            : (room.unread[context.user.id] ?? 0),
        ),
      ),
      unReadMessageTotal: sum(unreadMessageCounters.map((count) => count(context))),
    }),
  },
  {
    title: '未读消息',
    controls: {
      setUnread: control(
        '设置会话的未读数',
        { user: 'doctor', room: roomId(TEAM.main, PATIENT.lung), count: 0 },
        ({ user, room, count }, world) => {
          requireRow(roomsIn(world), room).unread[userOf(world, user).id] = count
        },
      ),
    },
  },
)
