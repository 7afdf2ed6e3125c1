import type { WebSocket } from 'ws'
import { parseJson } from './engine/json'
import { userOfToken } from './engine/sessions'
import { userOf } from './seed/users'
import { control, serve } from './serve'
import { removeRows, table, type World } from './world'

interface Connection {
  userId: string
  socket: WebSocket
  /** The id of the chat that the phone shows, as its last keep-alive reported. */
  chatRoomId: string
  keepAlives: number
}

/** The types of messages, each with whether its `data` travels as JSON text inside the message. */
const AS_TEXT = {
  MESSAGE_RECEIVED: false,
  CONVERSATION_LIST_UPDATED: false,
  DiagnosisReport: true,
  DiscussMeetingNotice: true,
  Quit: false,
}

export const connectionsIn = table((): Connection[] => [])

const connectionsOf = (world: World, userIds: string | readonly string[]) =>
  connectionsIn(world).filter(({ userId }) => [userIds].flat().includes(userId))

/** Sends a message to every open socket of those users. Give `data` as a record, whatever the type. */
export function push(
  world: World,
  userIds: string | readonly string[],
  type: keyof typeof AS_TEXT,
  data?: unknown,
) {
  const message = JSON.stringify({ type, data: AS_TEXT[type] ? JSON.stringify(data) : data })
  for (const { socket } of connectionsOf(world, userIds)) socket.send(message)
}

/** Whether the user has that chat room on screen. */
export const isWatching = (world: World, userId: string, chatRoomId: string) =>
  connectionsOf(world, userId).some((connection) => connection.chatRoomId === chatRoomId)

function accept(socket: WebSocket, query: URLSearchParams, world: World) {
  const user = userOfToken(world, query.get('token'))
  if (!user || query.get('platform') !== 'APP') return socket.close(1008, 'not signed in')

  const connection = { userId: user.id, socket, chatRoomId: '', keepAlives: 0 }
  connectionsIn(world).push(connection)
  socket.on('message', (text) => {
    connection.chatRoomId = parseJson<{ chatRoomId?: string }>(String(text))?.chatRoomId ?? ''
    connection.keepAlives += 1
  })
  socket.on('close', () => removeRows(connectionsIn(world), (other) => other === connection))
}

export const socket = serve(
  {
    '/im/message/getWebSocketUrl': (_, { world }) => ({
      data: {
        websocketUrl: `${world.origin.replace('http', 'ws')}/socket?platform={platform}&token={token}`,
      },
    }),
  },
  {
    title: '长连接',
    sockets: { '/socket': accept },
    controls: {
      dropSocket: control('断开长连接', { user: 'doctor' }, ({ user }, world) => {
        for (const { socket } of connectionsOf(world, userOf(world, user).id)) socket.terminate()
      }),
      silenceSocket: control('长连接失灵（不断开，但收不到消息）', { user: 'doctor' }, ({ user }, world) => {
        const { id } = userOf(world, user)
        removeRows(connectionsIn(world), ({ userId }) => userId === id)
      }),
      pushMessage: control(
        '推送一条消息',
        { user: 'doctor', type: 'Quit', json: '' },
        ({ user, type, json }, world) =>
          push(world, userOf(world, user).id, type as keyof typeof AS_TEXT, parseJson(json)),
        { type: Object.keys(AS_TEXT) },
      ),
    },
  },
)
