import { shallowReactive, shallowRef } from 'vue'
import { bus } from '@/common/events'
import { ignoreNetworkError, NetworkError, request } from '@/common/server/httpClient'
import { getUserId, isLogin } from '@/common/server/session'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import { messagesAfter, messagesBackTo } from '@/store/newestMessages'
import type { ImMessage } from '../api'
import { isMe, isOwn } from '../messages/context'
import { isShown } from './listing'

// The messages of a chat that the doctor has not seen, shared by all open pages of that chat, and the unread count that
// the server gets. The server finds the first unread message by counting back from the newest.
// - While a chat is not on the screen, the server counts new messages by itself.
// - It may take all messages for read with each fetch, and those that come while the chat is on the screen. After that,
//   and once the doctor has seen all, the app tells the count.
// - On a weak line, the phone misses messages, and the server learns late that the doctor has left the chat. So the app
//   then looks for what has come since.

const QUIET = { showError: false }
const RETRY_MS = 60_000

/** Whether somebody else has written the message. The notice that a message was withdrawn doesn't count. */
export const isFromOthers = (message: ImMessage) =>
  isShown(message) && !isOwn(message) && !['PatientRead', 'Withdraw'].includes(message.msgType ?? '')

export interface OthersMessage {
  id: string
  at: number
  /**
   * Whether the message is unread until it has been on the screen, like the patient's messages and colleagues' notes to
   * this doctor.
   */
  isForDoctor: boolean
}

/** The start of a range of messages: the id of the first one, or the time after which they came. */
type Start = string | number

/** A room in which the server may have marked unseen messages as read, and has not been corrected yet. */
interface Mark {
  userId?: string
  roomId: string
  hasPatient: boolean
  since: Start
}

declare module '@/common/storage' {
  interface StorageKeys {
    /**
     * The rooms whose unread count on the server is still to be corrected. If the app ends first, its next start does
     * that.
     */
    unseen: Mark[]
  }
}

const marks = () => storage.get('unseen') ?? []

export type Unseen = ReturnType<typeof createUnseen>

function createUnseen(roomId: string, hasPatient: boolean) {
  const userId = getUserId()
  const isOwnMark = (mark: Mark) => mark.roomId === roomId && mark.userId === userId
  /** Others' messages from the first unread one on, oldest first. */
  const news = shallowRef<readonly OthersMessage[]>([])
  /** The ids of the messages that have been on the screen. */
  const seen = shallowReactive(new Set<string>())
  /** The first message, or the time, from which `news` may be incomplete; undefined if `news` is complete. */
  let since = marks().find(isOwnMark)?.since
  /** The unread count that the server has; undefined if that is unknown. */
  let counted: number | undefined
  /** Whether the last attempt to correct that count has failed, or the app has ended before it. */
  let hasFailed = since !== undefined
  let calls: Promise<unknown> = Promise.resolve()

  const isUnseen = ({ id, isForDoctor }: OthersMessage) => isForDoctor && !seen.has(id)
  const first = () => news.value.find(isUnseen)

  /**
   * The unread count for the server: all messages from the first unseen one on, including colleagues'. In a room of
   * doctors, all messages after the last one that was on the screen.
   */
  function count() {
    const all = news.value
    const start = hasPatient ? all.findIndex(isUnseen) : all.findLastIndex(({ id }) => seen.has(id)) + 1
    return start < 0 ? 0 : all.length - start
  }

  const drop = (ids: readonly (string | undefined)[]) =>
    (news.value = news.value.filter(({ id }) => !ids.includes(id)))

  /** Adds others' messages, and removes withdrawn ones. */
  function add(messages: readonly ImMessage[]) {
    const more = messages.filter(isFromOthers).map((message): OthersMessage => {
      const { id, createTimestamps: at = Infinity, senderRole, receiveUserList = [] } = message
      return { id, at, isForDoctor: !hasPatient || senderRole === 'User' || receiveUserList.some(isMe) }
    })
    drop(more.map(({ id }) => id))
    news.value = [...news.value, ...more].sort((a, b) => a.at - b.at)
    drop(messages.map(({ withdrawMessageId }) => withdrawMessageId))
  }

  function mark(from?: Start) {
    const others = marks().filter((each) => !isOwnMark(each))
    const all = from === undefined ? others : [...others, { userId, roomId, hasPatient, since: from }]
    storage.set('unseen', all.length ? all : undefined)
  }

  const isSignedIn = () => isLogin() && getUserId() === userId

  async function catchUp(from: Start) {
    const messages =
      typeof from === 'number' ? await messagesAfter(from, roomId) : await messagesBackTo(from, roomId)
    // A refusal counts as a network failure, so that the fetch is repeated.
    if (!messages) throw new NetworkError()
    add(messages)
    if (since === from) since = undefined
  }

  const markRead = () => request('/im-message/mark-read', { imChatRoomId: roomId }, QUIET)
  const sendCount = (unreadMsgCount: number) =>
    write('/im/chat-room/updateUnread', { model: { id: roomId, unreadMsgCount } }, QUIET)

  async function correct(isReading: () => boolean) {
    if (!isSignedIn()) return
    hasFailed = false
    try {
      if (since !== undefined) await catchUp(since)
      const unread = count()
      if (unread !== counted && (unread || isReading())) {
        // `counted` is set before the request. A fetch of messages may clear it meanwhile, which must stay.
        counted = unread
        const reply = await (unread ? sendCount(unread) : markRead())
        if (!reply.success) throw new NetworkError()
      }
    } catch (error) {
      ignoreNetworkError(error)
      // More messages may come before the next attempt, so they are fetched again then.
      since ??= news.value[0]?.id
      counted = undefined
      hasFailed = true
      planRetry()
    }
    if (isSignedIn()) mark(since)
  }

  /**
   * Corrects the unread count that the server has. A count of 0 is sent only if the doctor still `isReading` by then:
   * earlier requests may have delayed this one until the phone was put away.
   */
  const tell = (isReading = () => false) => (calls = calls.then(() => correct(isReading)))

  return {
    /** The first unseen message. */
    first,
    /**
     * Takes the id of the first unread message, as the server names it when the chat opens. What was unseen at the last
     * visit may have been read on another phone since.
     */
    enter(unreadMsgId?: string) {
      if (since !== undefined) return
      news.value = []
      since = unreadMsgId || undefined
    },
    /**
     * Takes the unread messages from the rows of the chat, if these include the first unread one, which saves a
     * request. The rows must reach the newest message.
     */
    learn(rows: readonly ImMessage[]) {
      const start = since ? rows.findIndex(({ id }) => id === since) : -1
      if (start < 0) return
      since = undefined
      add(rows.slice(start))
    },
    /** Takes a live message. Whatever its kind, the server may have counted it. */
    hear(message: ImMessage) {
      counted = undefined
      add([message])
    },
    drop,
    /** Marks messages as seen. The server hears of it once all are, or if its count is unknown. */
    see(ids: readonly string[], isReading: () => boolean) {
      for (const id of ids) seen.add(id)
      if (counted === undefined || (counted && !count())) void tell(isReading)
    },
    /** Marks messages as unseen again that were on the screen for too short a time. */
    forget(ids: readonly string[]) {
      for (const id of ids) seen.delete(id)
    },
    /**
     * Marks before each fetch of messages which ones are unread, since the server may mark all as read with the fetch.
     */
    beginFetch() {
      const from = since ?? first()?.id
      if (from !== undefined) mark(from)
    },
    endFetch: () => (counted = undefined),
    markRead() {
      counted = undefined
      calls = calls.then(markRead).catch(ignoreNetworkError)
    },
    /**
     * Tells the count of a chat that is no longer on the screen. `at` is the time up to which it has listed all messages.
     * Later ones are looked for, since the server may have taken them for read.
     */
    leave(at?: number) {
      if (!isSignedIn()) return
      counted = undefined
      since ??= first()?.id ?? at
      mark(since)
      void tell()
    },
    /** Tells the count again after a failure. */
    retry(isReading = () => false) {
      if (hasFailed && (since !== undefined || isReading())) void tell(isReading)
    },
  }
}

const rooms = new Map<string, Unseen>()

export function unseenIn(roomId: string, hasPatient: boolean) {
  const key = `${getUserId()} ${roomId}`
  const unseen = rooms.get(key) ?? createUnseen(roomId, hasPatient)
  rooms.set(key, unseen)
  return unseen
}

function retryAll() {
  for (const { userId, roomId, hasPatient } of marks())
    if (userId === getUserId()) unseenIn(roomId, hasPatient).retry()
}

let retry: ReturnType<typeof setTimeout> | undefined
/** The network may recover without a new socket, so a timer retries, too. */
function planRetry() {
  clearTimeout(retry)
  retry = setTimeout(retryAll, RETRY_MS)
}

bus('SOCKET_OPENED').on(retryAll)
retryAll()
