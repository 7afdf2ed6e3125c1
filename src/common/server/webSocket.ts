import { logger } from '@/platform/logger'
import { serverTime } from '../dates'
import { bus } from '../events'
import { parseServerJson } from '../json'
import { storage } from '../storage'
import type { Call } from './endpoints'
import { abortRequest, ignoreNetworkError, request } from './httpClient'
import { abortOnSignOut } from './session'

/** A chat message that has just arrived. The chat adds its fields with `declare module '@/common/server/webSocket'`. */
export interface ReceivedMessage {
  id: string
  imChatRoomId?: string
  /** When the message was written, or if the server does not say so, when it came. */
  createTimestamps?: number
}

/** Says which chats have changed in the list of chats. */
export interface ConversationListUpdate {
  msgExtData?: { chatroomList?: { imChatRoomId: string }[] }
}

/** Says that somebody has changed the report of an MDT consultation. */
export interface DiagnosisReportChange {
  tradeId?: string
  fromPlatform?: string
  diagnosisReportCommandContentModel?: { sendUserId?: string; showContent?: string }
}

/** A command to the participants of a video meeting. */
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
  /** These two messages carry their `data` as JSON text. */
  | { type: 'DiagnosisReport' | 'DiscussMeetingNotice'; data: string }
  | { type: 'Quit' }

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/im/message/getWebSocketUrl': Call<object, { data?: { websocketUrl?: string } }>
  }
}

declare module '@/common/events' {
  interface Events {
    /** Sent when the socket has opened. Messages that were pushed before this may have been missed. */
    SOCKET_OPENED: undefined
    MESSAGE_RECEIVED: ReceivedMessage
    CONVERSATION_LIST_UPDATED: ConversationListUpdate
    DiagnosisReport: DiagnosisReportChange
    /** Sent when the phone is online again, or somebody has signed in: what failed to load is tried again. */
    'line-back': undefined
    DiscussMeetingNotice: MeetingNotice
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The id of the chat on the screen; empty if there is none. */
    imChatRoomId: string
  }
}

const ADDRESS = '/im/message/getWebSocketUrl'
const CONNECT_TIMEOUT_MS = 5000
const KEEP_ALIVE_MS = 2000
const RECONNECT_MS = 2000

let held: WebSocket | undefined
/** The socket's address, with the placeholder "{token}" still in it. Kept in memory only. */
let websocketUrl = ''
let fetching: Promise<void> | undefined

/** Replaces the socket. The old one may have broken off unnoticed while the phone slept or changed its network. */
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
    // The failure's own text is not logged: it would quote the address with the token.
    logger.track('onError', { type: 'error', reason: 'unusable address' })
    websocketUrl = ''
  }
}

/** Tells the server at once which chat is on the screen, if any: only messages in other chats count as unread. */
export function reportVisibleChat(id: string) {
  storage.set('imChatRoomId', id)
  if (held) ping(held)
}

function ping(socket: WebSocket) {
  if (socket.readyState !== WebSocket.OPEN) return
  const chatRoomId = storage.get('imChatRoomId') ?? ''
  socket.send(JSON.stringify({ chatRoomId, content: 'ping', receiveUserId: '' }))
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

  /** Forgets this socket. False if that was done before: late events of an old socket must not touch the new one. */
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
    // The first ping goes out at once. Until then, messages in the chat on the screen count as unread.
    keepOpen()
    bus('SOCKET_OPENED').emit()
  }
  socket.onerror = (event) => reconnect('onError', event)
  socket.onclose = (event) => reconnect('onClose', event)
  socket.onmessage = ({ data }) => {
    const message = parseServerJson<SocketMessage>(String(data))
    if (message?.type === 'Quit') letGo()
    else if (message && isSameUser()) handOn(message)
  }
  return socket
}

function handOn(message: SocketMessage) {
  switch (message.type) {
    case 'MESSAGE_RECEIVED':
      // The chat looks for missed messages from the time of the last one on. Without that, all old ones would count as
      // new.
      return bus('MESSAGE_RECEIVED').emit({ createTimestamps: serverTime(), ...message.data })
    case 'CONVERSATION_LIST_UPDATED':
      return bus('CONVERSATION_LIST_UPDATED').emit(message.data)
    case 'DiagnosisReport': {
      const change = parseServerJson<DiagnosisReportChange>(message.data)
      return change && bus('DiagnosisReport').emit(change)
    }
    case 'DiscussMeetingNotice': {
      const notice = parseServerJson<MeetingNotice>(message.data)
      if (!notice) return logger.track('develop_discuss_meeting_notice_error', { message: 'not JSON' })
      bus('DiscussMeetingNotice').emit(notice)
      return logger.track('develop_discuss_meeting_notice_success', notice)
    }
  }
}
