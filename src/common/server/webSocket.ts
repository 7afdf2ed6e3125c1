import { logger } from '@/platform/logger'
import type { Call } from './endpoints'
import { bus } from '../events'
import { abortRequest, ignoreNetworkError, request } from './httpClient'
import { parseJson } from '../json'
import { abortOnSignOut } from './session'
import { storage } from '../storage'

/** A message that arrived in a room. The chat adds its fields with `declare module '@/common/server/webSocket'`. */
export interface ReceivedMessage {
  id: string
  imChatRoomId?: string
}

export interface ConversationListUpdate {
  msgExtData?: { chatroomList?: { imChatRoomId: string }[] }
}

export interface DiagnosisReportChange {
  tradeId?: string
  fromPlatform?: string
  diagnosisReportCommandContentModel?: { sendUserId?: string; showContent?: string }
}

export interface MeetingNotice {
  channelName?: string
  meetingCommand?: string
  senderUid?: string | number
  userIds?: string[]
  clientPlatform?: string | number
  commandId?: string | number
}

export type SocketMessage =
  | { type: 'MESSAGE_RECEIVED'; data: ReceivedMessage }
  | { type: 'CONVERSATION_LIST_UPDATED'; data: ConversationListUpdate }
  /** These two carry JSON text. */
  | { type: 'DiagnosisReport' | 'DiscussMeetingNotice'; data: string }
  | { type: 'Quit' }

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/im/message/getWebSocketUrl': Call<object, { data?: { websocketUrl?: string } }>
  }
}

declare module '@/common/events' {
  interface Events {
    /** Messages pushed before this moment may have been missed. */
    SOCKET_OPENED: undefined
    MESSAGE_RECEIVED: ReceivedMessage
    CONVERSATION_LIST_UPDATED: ConversationListUpdate
    DiagnosisReport: DiagnosisReportChange
    /** The phone has a line again, or a sign-in: what could not load may come now. */
    'line-back': undefined
    DiscussMeetingNotice: MeetingNotice
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The room on screen; empty when there is none. */
    imChatRoomId: string
  }
}

const ADDRESS = '/im/message/getWebSocketUrl'
const CONNECT_TIMEOUT_MS = 5000
const KEEP_ALIVE_MS = 2000
const RECONNECT_MS = 2000

let held: WebSocket | undefined
/** In memory only, and with "{token}" unfilled. */
let websocketUrl = ''
let fetching: Promise<void> | undefined

/**
 * Puts a new socket in the place of the held one, which may have died without a word while the phone
 * slept or changed its network.
 */
export async function renewSocket() {
  const old = held
  held = undefined
  websocketUrl = ''
  old?.close()
  abortRequest({ url: ADDRESS })
  await fetching
  await ensureSocket()
}

/** Opens the socket if somebody is signed in and none is held. Safe to call at any time; never rejects. */
export async function ensureSocket() {
  if (!storage.get('token') || fetching) return
  if (!websocketUrl) await (fetching = fetchAddress())
  const token = storage.get('token')
  if (!websocketUrl || !token || held) return
  try {
    held = open(
      websocketUrl.replace('{platform}', 'APP').replace('{token}', () => token),
      token,
    )
  } catch {
    // The failure's text would quote the address, token and all.
    logger.track('onError', { type: 'error', reason: 'unusable address' })
    websocketUrl = ''
  }
}

/**
 * Says which chat room is on screen, if any. The server hears it at once, since it counts as unread only what arrives in
 * the others. False if it can't.
 */
export function reportVisibleChat(id: string) {
  storage.set('imChatRoomId', id)
  return !!held && ping(held)
}

function ping(socket: WebSocket) {
  if (socket.readyState !== WebSocket.OPEN) return false
  const chatRoomId = storage.get('imChatRoomId') ?? ''
  socket.send(JSON.stringify({ chatRoomId, content: 'ping', receiveUserId: '' }))
  return navigator.onLine
}

async function fetchAddress() {
  const reply = await request(ADDRESS, {}, { showError: false }).catch(ignoreNetworkError)
  fetching = undefined
  if (reply?.success) websocketUrl = reply.data?.websocketUrl ?? ''
}

function open(address: string, token: string) {
  const socket = new WebSocket(address)
  const isSameUser = () => storage.get('token') === token
  const connectTimeout = setTimeout(() => socket.close(), CONNECT_TIMEOUT_MS)
  let keepAlive: ReturnType<typeof setInterval> | undefined

  /** False for a socket that was let go before: its late events must not touch a newer one. */
  function letGo() {
    clearInterval(keepAlive)
    if (held !== socket) return false
    held = undefined
    websocketUrl = ''
    return true
  }

  function keepOpen() {
    if (isSameUser()) return ping(socket)
    clearInterval(keepAlive)
    socket.close()
  }

  function reconnect(name: string, { type, code, reason }: Partial<CloseEvent>) {
    logger.track(name, { type, code, reason })
    hasEnded()
    clearTimeout(connectTimeout)
    clearInterval(keepAlive)
    setTimeout(() => letGo() && ensureSocket(), RECONNECT_MS)
  }

  const hasEnded = abortOnSignOut({
    abort() {
      letGo()
      socket.close()
    },
  })

  socket.onopen = ({ type }) => {
    logger.track('onOpen', { type })
    clearTimeout(connectTimeout)
    keepAlive = setInterval(keepOpen, KEEP_ALIVE_MS)
    // Messages that come into the room on screen before this would stay unread.
    keepOpen()
    bus('SOCKET_OPENED').emit()
  }
  socket.onerror = (event) => reconnect('onError', event)
  socket.onclose = (event) => reconnect('onClose', event)
  socket.onmessage = ({ data }) => {
    const message = parseJson<SocketMessage>(String(data))
    if (message?.type === 'Quit') letGo()
    else if (message && isSameUser()) handOn(message)
  }
  return socket
}

function handOn(message: SocketMessage) {
  switch (message.type) {
    case 'MESSAGE_RECEIVED':
      return bus('MESSAGE_RECEIVED').emit(message.data)
    case 'CONVERSATION_LIST_UPDATED':
      return bus('CONVERSATION_LIST_UPDATED').emit(message.data)
    case 'DiagnosisReport': {
      const change = parseJson<DiagnosisReportChange>(message.data)
      return change && bus('DiagnosisReport').emit(change)
    }
    case 'DiscussMeetingNotice': {
      const notice = parseJson<MeetingNotice>(message.data)
      if (!notice) return logger.track('develop_discuss_meeting_notice_error', { message: 'not JSON' })
      bus('DiscussMeetingNotice').emit(notice)
      return logger.track('develop_discuss_meeting_notice_success', notice)
    }
  }
}
