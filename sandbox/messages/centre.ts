import type { MessageGroup, MessageListItem, RoomSummary } from '@/features/messages/api'
import { announceChange } from '../chat/post'
import { ownRoom } from '../chat/rooms'
import { pick, sorted } from '../rows'
import { messagesOf } from '../seed/messages'
import { patientOf, teamPatientOf } from '../seed/patients'
import type { Room } from '../seed/rooms'
import { leadOf, teamsIn } from '../seed/teams'
import { physicianOf } from '../seed/users'
import { requireRow, paged, serve, type Context } from '../serve'
import { isFromPatient, roomsOf, unreadIn } from '../unread'
import { table, type World } from '../world'
import { inboxOf, messageGroups, setRead } from './inbox'

interface RowSettings {
  pinnedAt?: number
  /** The time of the last message when the user hid this row. The row stays hidden until a newer one arrives. */
  hiddenAt?: number
}

const settingsIn = table((): Record<string, RowSettings> => ({}))

/** The user's settings for a row of the message tab. `row` is a room's id or a kind of system message. */
const settingsOf = ({ world, user }: Context, row: string) => (settingsIn(world)[`${user.id} ${row}`] ??= {})

/** What a row of the message tab shows of a room: its team and its patient. */
export function roomSummary(world: World, room: Room): RoomSummary {
  const { id, teamId, patientId } = room
  const { teamType, teamName } = requireRow(teamsIn(world), teamId)
  const patient = patientOf(world, room.patientId)
  const teamPatient = teamPatientOf(world, teamId, patientId)
  return {
    id,
    teamId,
    patientId,
    patientName: patient?.name,
    patientHeadPic: patient?.headPic,
    patient: patient && pick(patient, 'sex', 'age'),
    team: { teamType, teamName, adminUserName: physicianOf(world, leadOf(world, teamId)?.userId)?.name },
    teamPatient: teamPatient && {
      status: teamPatient.status,
      remark: teamPatient.remark,
      patient: patient && pick(patient, 'isDeath'),
    },
  }
}

function listed(context: Context, key: string, lastAt: number, row: MessageListItem) {
  const { pinnedAt, hiddenAt = 0 } = settingsOf(context, key)
  const item = { isFollowupVip: false, ...row, topConifg: !!pinnedAt || undefined, configTopDate: pinnedAt }
  return lastAt > hiddenAt ? [{ item, lastAt }] : []
}

function roomRow(context: Context, room: Room) {
  const { world, user } = context
  const messages = messagesOf(world, room.id)
  const last = messages.at(-1)
  if (!last) return []
  const unreadMsgCount = room.unread[user.id] ?? 0
  const unread = unreadIn(context, room)
  const isMentioned = unread.some(({ receiveUserList }) =>
    receiveUserList?.some(({ userId }) => userId === user.id),
  )
  const patient = patientOf(world, room.patientId)
  return listed(context, room.id, last.createTimestamps, {
    itemType: 'Im',
    unRead: unreadMsgCount > 0,
    isFollowupVip: !!patient?.isFollowupVip,
    expirationDesc: patient?.expirationDesc,
    imChatroomModel: {
      ...roomSummary(world, room),
      unreadMsgCount,
      msgType: last.msgType,
      trade: last.trade,
      physicLastSenderName: last.senderName,
      physicLastMsgContent: last.msgDesc,
      physicLastMsgSenderDateTimestamp: last.createTimestamps,
      hasAtMsg: isMentioned ? '[有人@我]' : undefined,
      hasUnreadMedicalRecord: unread.some(({ msgType }) => msgType === 'MedicalRecord'),
    },
  })
}

const groupRow = (context: Context, group: MessageGroup) =>
  listed(context, group.messageType, group.createTimestamp ?? 0, {
    itemType: 'Group',
    unRead: !!group.unreadCount,
    messageGroupModel: group,
  })

export const messageCentre = serve({
  '/im/chat-room/listWithMessage': (body, context) => {
    const { allTeam = false, unRead, patientMsgUnRead, chatroomIds } = body.query ?? {}
    const rooms = roomsOf(context, allTeam)
      .filter((room) => !chatroomIds || chatroomIds.includes(room.id))
      .filter((room) => !patientMsgUnRead || unreadIn(context, room).some(isFromPatient))
    const groups = patientMsgUnRead ? [] : messageGroups(context)
    const rows = [
      ...rooms.flatMap((room) => roomRow(context, room)),
      ...groups.flatMap((group) => groupRow(context, group)),
    ].filter(({ item }) => unRead === undefined || item.unRead === unRead)
    const ranked = sorted(
      rows,
      { pinned: 'DESC', vip: 'DESC', time: 'DESC' },
      {
        pinned: ({ item }) => item.configTopDate,
        vip: ({ item }) => item.isFollowupVip,
        time: ({ lastAt }) => lastAt,
      },
    )
    return paged(
      body,
      ranked.map(({ item }) => item),
      { most: 20 },
    )
  },

  '/im/chat-room/updateUnread': (body, context) => {
    if ('model' in body) {
      const room = ownRoom(context, body.model.id)
      room.unread[context.user.id] = body.model.unreadMsgCount
      announceChange(context.world, context.user.id, room)
    } else {
      const messages = inboxOf(context, body.messageType)
      if (body.msgStatusEnum === 'Read') setRead(context, messages)
      else setRead(context, messages.slice(0, 1), false)
    }
    return {}
  },

  '/im/chat-room/updateConfigTop': ({ model }, context) => {
    const room = ownRoom(context, model.id)
    settingsOf(context, room.id).pinnedAt = model.configTop ? Date.now() : undefined
    announceChange(context.world, context.user.id, room)
    return {}
  },

  '/im/chat-room/updateConfigHide': ({ model }, context) => {
    const room = ownRoom(context, model.id)
    settingsOf(context, room.id).hiddenAt = messagesOf(context.world, room.id).at(-1)?.createTimestamps
    room.unread[context.user.id] = undefined
    return {}
  },

  '/messageUserConfig/update': ({ model: { messageType, configTop, configHide } }, context) => {
    const settings = settingsOf(context, messageType)
    if (configTop !== undefined) settings.pinnedAt = configTop ? Date.now() : undefined
    if (configHide) {
      const messages = inboxOf(context, messageType)
      settings.hiddenAt = messages[0]?.createTimestamps
      setRead(context, messages)
    }
    return {}
  },
})
