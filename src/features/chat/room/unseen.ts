import { shallowRef } from 'vue'
import { bus } from '@/common/events'
import { ignoreNetworkError, NetworkError, request, write } from '@/common/server/httpClient'
import { getUserId, isLogin } from '@/common/server/session'
import { storage } from '@/common/storage'
import { messagesAfter, messagesBackTo } from '@/store/newestMessages'
import type { ImMessage } from '../api'
import { isMe, isOwn } from '../messages/context'
import { isShown } from './listing'

// What a doctor has not seen of a chat, together for all its open pages, and what the server is told of it. The server may
// take a room as read with each fetch, or only when it is told. It finds its first unread message by counting back from the
// newest.

const QUIET = { showError: false }
/** So late the server may hear that a chat has closed, if the line is weak. Until then it takes what comes for seen. */
const LATE_MS = 60_000

/** What somebody else has written. The notice of a withdrawal is none, and counts nowhere. */
export const isFromOthers = (message: ImMessage) =>
  isShown(message) && !isOwn(message) && !['PatientRead', 'Withdraw'].includes(message.msgType ?? '')

export interface OthersMessage {
  id: string
  at: number
  /** It is unread until it has been on the screen: the patient's words, and a colleague's note to this doctor. */
  isForDoctor: boolean
}

/** From this message on, or after this moment. */
type Start = string | number

/** So much of a room the server may have taken as read, and has not been told better. */
interface Mark {
  userId?: string
  roomId: string
  hasPatient: boolean
  since: Start
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** What the app's next run tells the server, should this one end too early. */
    unseen: Mark[]
  }
}

const marks = () => storage.get('unseen') ?? []

/** Counts the sockets. The phone has not heard what came between two of them. */
let sockets = 0

export type Unseen = ReturnType<typeof createUnseen>

function createUnseen(roomId: string, hasPatient: boolean) {
  const userId = getUserId()
  const isOwnMark = (mark: Mark) => mark.roomId === roomId && mark.userId === userId
  /** What others have written from the first unread message on, oldest first. */
  let news: OthersMessage[] = []
  /** The rows that have been on the screen. */
  const seen = new Set<string>()
  const first = shallowRef<OthersMessage>()
  /** From here on there may be more than `news` holds. */
  let since = marks().find(isOwnMark)?.since
  /** What the server counts as unread, as far as that is known. Up to a moment of leaving, it has been told. */
  let counted = typeof since === 'number' ? 0 : NaN
  let calls: Promise<unknown> = Promise.resolve()
  let underWay = 0
  let fetching = 0
  /** The server has not heard all. Otherwise `retry` leaves it alone: it may know better, from the doctor's other phone. */
  let isLost = since !== undefined
  /** Set when the doctor leaves without a socket: with the next one, all from here on is looked through once more. */
  let unheard: Start | undefined
  /** With this socket, nothing was missing up to this moment. */
  let complete: { at?: number; socket: number } | undefined
  let pages = 0

  const isUnseen = ({ id, isForDoctor }: OthersMessage) => isForDoctor && !seen.has(id)

  function change(next: OthersMessage[]) {
    news = next
    first.value = news.find(isUnseen)
  }

  const drop = (ids: readonly (string | undefined)[]) => change(news.filter(({ id }) => !ids.includes(id)))

  /** Gives whether any was not known yet. */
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

  /** It has just come. The server may count it, also if it is no news. */
  function hear(message: ImMessage) {
    counted = NaN
    if (!add([message])) return false
    if (complete && complete.socket !== sockets) since ??= complete.at
    complete = { at: message.createTimestamps, socket: sockets }
    return true
  }

  /** All from the first unseen message on, colleagues' too. Among doctors, whoever has seen one has read those above it. */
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

  /** One after the other, since the last counts. */
  async function call(send: () => Promise<unknown>) {
    underWay++
    calls = calls.then(() => (isSignedIn() ? send() : undefined))
    calls = calls.catch((error: unknown) => {
      ignoreNetworkError(error)
      // Nobody knows what has come by the time of the next try.
      since ??= news[0]?.id
      counted = NaN
      isLost = true
      // A line that has carried nothing for a while may go on with the same socket.
      setTimeout(() => unseen.retry(), LATE_MS)
    })
    await calls
    underWay--
  }

  async function catchUp(from: Start) {
    const messages =
      typeof from === 'number' ? await messagesAfter(from, roomId) : await messagesBackTo(from, roomId)
    // A refused question says nothing, and is asked again.
    if (!messages) throw new NetworkError()
    add(messages)
    if (since === from) since = undefined
  }

  const markRead = () => request('/im-message/mark-read', { imChatRoomId: roomId }, QUIET)
  const sendCount = (unreadMsgCount: number) =>
    write('/im/chat-room/updateUnread', { model: { id: roomId, unreadMsgCount } }, QUIET)

  /**
   * Gives back what the server has taken as read. It hears that nothing is left only if the doctor `isReading` by then: an
   * earlier call may have held this one up until the phone was in the pocket.
   */
  const tell = (isReading = () => false) =>
    call(async () => {
      for (;;) {
        while (since !== undefined) await catchUp(since)
        const unreadMsgCount = count()
        if (unreadMsgCount === counted || !(unreadMsgCount || isReading())) break
        // Noted at once, since a fetch may come in between.
        counted = unreadMsgCount
        const reply = await (unreadMsgCount ? sendCount(unreadMsgCount) : markRead())
        if (!reply.success) throw new NetworkError()
        // What came just before the server heard this is not in it. An open chat finds that by itself.
        if (!pages) since ??= news.at(-1)?.at
      }
      if (!fetching) mark(unheard)
    })

  function hearLate() {
    const end = bus('MESSAGE_RECEIVED').on((message) => {
      // What is known has been told, and may have been read on another phone since.
      if (message.imChatRoomId === roomId && !pages && hear(message)) void tell()
    })
    setTimeout(end, LATE_MS)
  }

  const unseen = {
    /** The first message that is still to be seen. */
    first,
    count,
    /** For each page of the chat. Gives the function that leaves it. */
    enter() {
      // By now another phone may have read what this one left unseen.
      if (!pages++ && !underWay && since === undefined) change([])
      return () => {
        if (!--pages) hearLate()
      }
    },
    /** The server names its first unread message. The page that `hearsAll` knows already what came after a known one. */
    begin(id: string | undefined, hearsAll: boolean) {
      if (id && !(hearsAll && news.some((known) => known.id === id))) since = id
    },
    /** Spares a question, if the first unread message is among these, which reach the newest. */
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
    /** They were on the screen, but for too short a time. */
    forget(ids: readonly string[]) {
      for (const id of ids) seen.delete(id)
      if (ids.length) change(news)
    },
    /** Before each fetch, with which the server may take all as read. */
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
     * The chat showed all up to this moment. The server takes all that comes for seen until it hears that the doctor has left:
     * what has come by its next answer is looked through at once, and without a socket again with the next one.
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
    /** Whoever neither looks at what has come since nor `isReading` can't say that nothing is left. */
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
