import { shallowRef } from 'vue'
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
// the server gets. The server may mark a room as read with each fetch of messages, or only when it is told to. It finds
// the first unread message by counting back from the newest.

const QUIET = { showError: false }
/**
 * How long it may take on a slow network until the server learns that a chat has closed. Until then it counts new
 * messages as read.
 */
const LATE_MS = 60_000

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

/** How many sockets have opened. Messages that came between two sockets did not reach the phone. */
let sockets = 0

export type Unseen = ReturnType<typeof createUnseen>

function createUnseen(roomId: string, hasPatient: boolean) {
  const userId = getUserId()
  const isOwnMark = (mark: Mark) => mark.roomId === roomId && mark.userId === userId
  /** Others' messages from the first unread one on, oldest first. */
  let news: OthersMessage[] = []
  /** The ids of the messages that have been on the screen. */
  const seen = new Set<string>()
  const first = shallowRef<OthersMessage>()
  /** The first message, or the time, from which `news` may be incomplete; undefined if `news` is complete. */
  let since = marks().find(isOwnMark)?.since
  /**
   * The unread count that the server has, or NaN if that is unknown. A `since` that is a time means that all was read
   * up to then, so the count is 0.
   */
  let counted = typeof since === 'number' ? 0 : NaN
  let calls: Promise<unknown> = Promise.resolve()
  let underWay = 0
  let fetching = 0
  /**
   * Whether a request with the unread count has failed or could not be sent. Only then does `retry` send the count
   * again, since the server may know better from the doctor's other phone.
   */
  let isLost = since !== undefined
  /**
   * Where the doctor left the chat while there was no socket. Once a socket has opened, the messages from here on are
   * fetched again.
   */
  let unheard: Start | undefined
  /** The time up to which no message is missing here, and the socket that was open then. */
  let complete: { at?: number; socket: number } | undefined
  let pages = 0

  const isUnseen = ({ id, isForDoctor }: OthersMessage) => isForDoctor && !seen.has(id)

  function change(next: OthersMessage[]) {
    news = next
    first.value = news.find(isUnseen)
  }

  const drop = (ids: readonly (string | undefined)[]) => change(news.filter(({ id }) => !ids.includes(id)))

  /** Adds others' messages, and removes withdrawn ones. True if any message is new. */
  function add(messages: readonly ImMessage[]) {
    drop(messages.map(({ withdrawMessageId }) => withdrawMessageId))
    const more = messages
      .filter((message) => isFromOthers(message) && !news.some(({ id }) => id === message.id))
      .map(({ id, createTimestamps: at = Infinity, senderRole, receiveUserList = [] }): OthersMessage => {
        return { id, at, isForDoctor: !hasPatient || senderRole === 'User' || receiveUserList.some(isMe) }
      })
    if (!more.length) return false
    counted = NaN
    change([...news, ...more].sort((a, b) => a.at - b.at))
    return true
  }

  /**
   * Takes a live message. Whatever its kind, the server may have counted it, so the server's count is unknown
   * afterwards. True if the message is from others and new.
   */
  function hear(message: ImMessage) {
    counted = NaN
    if (!add([message])) return false
    if (complete && complete.socket !== sockets) since ??= complete.at
    complete = { at: message.createTimestamps, socket: sockets }
    return true
  }

  /**
   * The unread count for the server: all messages from the first unseen one on, including colleagues'. In a room of
   * doctors, all messages after the last one that was on the screen.
   */
  function count() {
    const start = hasPatient ? news.findIndex(isUnseen) : news.findLastIndex(({ id }) => seen.has(id)) + 1
    return start < 0 ? 0 : news.length - start
  }

  function mark(from?: Start) {
    const others = marks().filter((each) => !isOwnMark(each))
    const all = from === undefined ? others : [...others, { userId, roomId, hasPatient, since: from }]
    storage.set('unseen', all.length ? all : undefined)
  }

  const isSignedIn = () => isLogin() && getUserId() === userId

  /** Sends requests to the server one after the other, since the last one decides what it stores. */
  async function call(send: () => Promise<unknown>) {
    underWay++
    calls = calls.then(() => (isSignedIn() ? send() : undefined))
    calls = calls.catch((error: unknown) => {
      ignoreNetworkError(error)
      // More messages may come before the next attempt, so they are fetched again then.
      since ??= news[0]?.id
      counted = NaN
      isLost = true
      // The network may recover without a new socket, so a timer retries, too.
      setTimeout(() => unseen.retry(), LATE_MS)
    })
    await calls
    underWay--
  }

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

  /**
   * Corrects the unread count that the server has. A count of 0 is sent only if the doctor still `isReading` by then:
   * earlier requests may have delayed this one until the phone was put away.
   */
  const tell = (isReading = () => false) =>
    call(async () => {
      for (;;) {
        while (since !== undefined) await catchUp(since)
        const unreadMsgCount = count()
        if (unreadMsgCount === counted || !(unreadMsgCount || isReading())) break
        // `counted` is set before the request. A fetch of messages may set it to NaN meanwhile, which must stay.
        counted = unreadMsgCount
        const reply = await (unreadMsgCount ? sendCount(unreadMsgCount) : markRead())
        if (!reply.success) throw new NetworkError()
        // Messages that came just before the server got this count are not in it, so they are fetched next. An open
        // chat notices them by itself.
        if (!pages) since ??= news.at(-1)?.at
      }
      if (!fetching) mark(unheard)
    })

  function hearLate() {
    const end = bus('MESSAGE_RECEIVED').on((message) => {
      // Only a new message changes the count. A message that is known already is in the count that was sent, and may
      // have been read on another phone since.
      if (message.imChatRoomId === roomId && !pages && hear(message)) void tell()
    })
    setTimeout(end, LATE_MS)
  }

  const unseen = {
    /** The first unseen message. */
    first,
    count,
    /** Registers a page that shows the chat. Returns the function to call when that page closes. */
    enter() {
      // Unseen messages from the last visit are dropped, since the doctor may have read them on another phone.
      if (!pages++ && !underWay && since === undefined) change([])
      return () => {
        if (!--pages) hearLate()
      }
    },
    /**
     * Takes the id of the first unread message, as the server names it. The messages from there on have to be fetched,
     * unless the page `hearsAll` new messages and this one is known.
     */
    begin(id: string | undefined, hearsAll: boolean) {
      if (id && !(hearsAll && news.some((known) => known.id === id))) since = id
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
    hear,
    drop,
    see(ids: readonly string[]) {
      for (const id of ids) seen.add(id)
      if (first.value && seen.has(first.value.id)) change(news)
    },
    /** Marks messages as unseen again that were on the screen for too short a time. */
    forget(ids: readonly string[]) {
      for (const id of ids) seen.delete(id)
      if (ids.length) change(news)
    },
    /**
     * Marks before each fetch of messages which ones are unread, since the server may mark all as read with the fetch.
     */
    beginFetch() {
      fetching++
      const from = since ?? first.value?.id
      if (from !== undefined) mark(from)
    },
    endFetch() {
      fetching--
      counted = NaN
    },
    tell,
    markRead() {
      counted = 0
      return call(markRead)
    },
    /**
     * Corrects the server's unread count after the doctor has left a chat that showed all messages up to the time `at`.
     * The server counts new messages as read until it learns that the chat was left. So the messages since then are
     * fetched, and the count is corrected: at once, or if there is no socket, when the next one opens.
     */
    leave(at: number, hasSocket: boolean) {
      if (!isSignedIn()) return
      complete = { at, socket: sockets }
      since ??= first.value?.id ?? at
      mark(since)
      if (hasSocket) return void tell()
      isLost = true
      unheard = since
    },
    /**
     * Sends the count again after a failure. If there are no messages to fetch, it does so only while the doctor
     * `isReading`, since a count of 0 could be wrong otherwise.
     */
    retry(isReading = () => false) {
      since ??= unheard
      const looks = since !== undefined
      if (!isLost || !isSignedIn() || !(looks || isReading())) return
      isLost = false
      unheard = undefined
      void tell(looks ? () => true : isReading)
    },
  }
  return unseen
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
    if (userId === getUserId()) unseenIn(roomId, hasPatient)
  rooms.forEach((unseen) => unseen.retry())
}

bus('SOCKET_OPENED').on(() => {
  sockets++
  retryAll()
})
retryAll()
