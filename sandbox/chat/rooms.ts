import type { RoomReply } from '@/features/chat/api'
import { patientView } from '../patients'
import { requireMember } from '../rights'
import { isSupervisedBy, teamPatientOf, teamPatientsIn } from '../seed/patients'
import { roomOf, roomsIn, type Room } from '../seed/rooms'
import { membersOf, teamsIn } from '../seed/teams'
import { physicianOf } from '../seed/users'
import { requireRow, serve, type Context } from '../serve'
import { teamView } from '../teams/teams'
import { unreadIn } from '../unread'
import type { World } from '../world'
import { postMessage } from './post'

const TEMPORARY_SECONDS = 90 * 60

/** The room, if the caller belongs to its team. */
export function ownRoom(context: Context, id: string | undefined): Room {
  const room = requireRow(roomsIn(context.world), id)
  requireMember(context, room.teamId)
  return room
}

/** The care group that looks after the room's patient now: the room's own team, if it still does. */
function boundTeam(world: World, { teamId, patientId }: Room) {
  const teams = teamPatientsIn(world)
    .filter((row) => row.patientId === patientId && row.status === 'Bind')
    .map((row) => requireRow(teamsIn(world), row.teamId))
  return teams.find(({ id }) => id === teamId) ?? teams.find(({ teamType }) => teamType === 'PatientManager')
}

function roomReply(context: Context, room: Room): RoomReply {
  const { world, user } = context
  const { id, teamId, patientId, teamUserId, temporaryUntil = 0 } = room
  const team = teamView(world, requireRow(teamsIn(world), teamId), user.id)
  const patient = patientId ? patientView(world, patientId) : undefined
  const teamPatient = teamPatientOf(world, teamId, patientId)
  const bound = boundTeam(world, room)
  const bind = bound?.id === teamId
  const secondsLeft = Math.max(0, Math.ceil((temporaryUntil - Date.now()) / 1000))
  const hasMoved = !bind && teamPatient?.status === 'Transfer'
  return {
    data: {
      id,
      teamId,
      patientId,
      teamUserId,
      team,
      patient,
      patientName: patient?.name,
      teamName: team.teamName,
      teamType: team.teamType,
      teamPatient: teamPatient && {
        id: teamPatient.id,
        remark: teamPatient.remark,
        status: teamPatient.status,
      },
      unreadMsgId: unreadIn(context, room)[0]?.id,
      temporaryExpireTime: secondsLeft || undefined,
      physician: { name: team.adminUserName, userId: team.adminUserId },
    },
    bind,
    currentBindTeam: !teamPatient || bind || hasMoved,
    bindTeamId: bound?.id,
    bindTeamName: bound?.teamName,
    offsetTime: TEMPORARY_SECONDS,
  }
}

export const chatRooms = serve({
  '/im/chat-room/get-by-team': ({ teamId, patientId }, context) => {
    requireRow(teamsIn(context.world), teamId)
    if (patientId) patientView(context.world, patientId)
    return roomReply(context, roomOf(context.world, teamId, patientId || undefined))
  },

  '/im/chat-room/update-temporary': ({ id }, context) => {
    ownRoom(context, id).temporaryUntil = Date.now() + TEMPORARY_SECONDS * 1000
    return {}
  },

  '/im/supervisorSetting/get': ({ imChatroomId }, { world }) => {
    const { teamId, patientId } = requireRow(roomsIn(world), imChatroomId)
    const row = teamPatientOf(world, teamId, patientId)
    const { isAllMemberSupervisor = false } = row ?? { isAllMemberSupervisor: null }
    const supervisorUserList = membersOf(world, teamId).flatMap(({ userId }) =>
      userId
        ? {
            userId,
            name: physicianOf(world, userId)?.name,
            isSupervisor: !!row && isSupervisedBy(row, userId),
          }
        : [],
    )
    return { data: { isAllMemberSupervisor: isAllMemberSupervisor ?? undefined, supervisorUserList } }
  },

  '/patientFreeUsage/addedCount': ({ count, teamId, patientId }, context) => {
    const room = ownRoom(context, roomOf(context.world, teamId, patientId).id)
    const content = `${context.user.physician?.name}医生赠予患者${count}条消息`
    postMessage(context.world, room, { from: 'system', msgType: 'AddedChatCount', content })
    return {}
  },
})
