import { randomBytes } from 'node:crypto'
import type { WebSocket } from 'ws'
import type { MeetingNotice } from '@/common/server/webSocket'
import type { FromServer, MediaState, ToServer } from '@/platform/meeting/signalling'
import { parseJson } from '../engine/json'
import { isNotOver } from '../meetings/meetings'
import type { StoredMeeting } from '../seed/meetings'
import { usersIn } from '../seed/users'
import { push } from '../socket'
import { removeRows, table, type World } from '../world'

/** The user and the meeting that a token for the audio and video channel was issued for. */
interface Pass {
  meeting: StoredMeeting
  userId: string
}

/** One device, or one shared screen, in a meeting's audio and video channel. */
interface Seat extends Pass, MediaState {
  uid: number
  platform: string
  socket: WebSocket
}

/** The uid of a shared screen is its member's uid times this. */
export const SHARE_FACTOR = 1000

const PLATFORM_CODES: Record<string, number> = { android: 1, ios: 2, windows: 5, linux: 6, web: 7, macos: 8 }

const passesIn = table(() => new Map<string, Pass>())
export const devicesIn = table((): Seat[] => [])

/** The number by which a meeting's audio and video channel knows the user. */
export const uidOf = (world: World, userId: string) =>
  100_001 + usersIn(world).findIndex(({ id }) => id === userId)

export const seatsOf = (world: World, meeting: StoredMeeting) =>
  devicesIn(world).filter((seat) => seat.meeting === meeting)

export const seatAt = (world: World, meeting: StoredMeeting, uid: number) =>
  seatsOf(world, meeting).find((seat) => seat.uid === uid)

export const platformCode = (name = '') => PLATFORM_CODES[name.toLowerCase()] ?? 0

export function issueChannelToken(world: World, pass: Pass) {
  const token = randomBytes(16).toString('hex')
  passesIn(world).set(token, pass)
  return token
}

/** Sends a meeting's command to every device of `userIds`, who are all the members unless named. */
export function notify(world: World, meeting: StoredMeeting, notice: MeetingNotice) {
  const userIds = notice.userIds ?? meeting.members.map(({ userId }) => userId)
  push(world, userIds, 'DiscussMeetingNotice', { ...notice, channelName: meeting.meetingCode, userIds })
}

const send = (socket: WebSocket | undefined, message: FromServer) => socket?.send(JSON.stringify(message))

function tellOthers(world: World, seat: Seat, message: FromServer) {
  for (const other of seatsOf(world, seat.meeting)) if (other !== seat) send(other.socket, message)
}

function vacate(world: World, seat: Seat) {
  if (!removeRows(devicesIn(world), (other) => other === seat).length) return
  tellOthers(world, seat, { type: 'offline', uid: seat.uid })
  notify(world, seat.meeting, {
    meetingCommand: 'MemberLeave',
    senderUid: seat.uid,
    clientPlatform: platformCode(seat.platform),
    userIds: [seat.userId],
  })
}

function expel(socket: WebSocket, reason: 'refused' | 'replaced') {
  send(socket, { type: 'expelled', reason })
  socket.close()
}

function admit(
  world: World,
  socket: WebSocket,
  { token, channel, uid, platform }: ToServer & { type: 'join' },
) {
  const pass = passesIn(world).get(token)
  const own = pass && uidOf(world, pass.userId)
  const isOwn = own && (uid === own || uid === own * SHARE_FACTOR)
  if (!isOwn || pass.meeting.meetingCode !== channel || !isNotOver(pass.meeting))
    return expel(socket, 'refused')

  const former = seatAt(world, pass.meeting, uid)
  if (former) {
    expel(former.socket, 'replaced')
    vacate(world, former)
  }
  const members = seatsOf(world, pass.meeting).map(({ uid, audio, video }) => ({ uid, audio, video }))
  const seat = { ...pass, uid, platform: String(platform), socket, audio: false, video: false }
  devicesIn(world).push(seat)
  pass.meeting.meetingState = 'InProgress'
  send(socket, { type: 'present', members })
  tellOthers(world, seat, { type: 'joined', uid })
  socket.on('close', () => vacate(world, seat))
}

/** The signalling socket. Sound and video never pass here: they go from member to member. */
export function acceptMember(socket: WebSocket, _query: URLSearchParams, world: World) {
  socket.on('message', (text) => {
    const message = parseJson<ToServer>(String(text))
    const seat = devicesIn(world).find((taken) => taken.socket === socket)
    if (!seat) return message?.type === 'join' && admit(world, socket, message)

    const to = (uid: number) => seatAt(world, seat.meeting, uid)?.socket
    switch (message?.type) {
      case 'signal':
        return send(to(message.to), { type: 'signal', from: seat.uid, data: message.data })
      case 'quality':
        return send(to(message.to), { type: 'quality', from: seat.uid, level: message.level })
      case 'state': {
        const state = { audio: !!message.audio, video: !!message.video }
        return tellOthers(world, Object.assign(seat, state), { type: 'state', from: seat.uid, ...state })
      }
      case 'leave':
        return vacate(world, seat)
    }
  })
}
