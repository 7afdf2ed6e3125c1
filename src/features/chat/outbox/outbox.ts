import { createEventHook, until } from '@vueuse/core'
import { shallowReactive, shallowRef } from 'vue'
import { bus } from '@/common/events'
import { getGuid } from '@/common/guid'
import { saveUnsentFile } from '@/common/pictures/unsentFiles'
import { NetworkError } from '@/common/server/httpClient'
import { getUserId, isLogin } from '@/common/server/session'
import { storage } from '@/common/storage'
import { logger } from '@/platform/logger'
import { networkInfo } from '@/platform/system'
import { msg } from '@/runtime/toast'
import type { ImMessage, OutgoingMessage } from '../api'
import type { Unsent } from './api'
import {
  awaitedFileKind,
  CannotSendError,
  isForColleagues,
  isSameMessage,
  messagesSince,
  post,
  prepareToSend,
} from './delivery'
import { dropMessageFile, uploadMessageFile } from './uploads'

// The outbox: messages that the doctor has sent and the server does not have yet. Each chat sends its messages in order,
// also after its page has closed.
// - A message goes out by itself for a minute after the doctor's tap. Then it may no longer fit, so it waits for a tap.
//   Pictures go on as long as the network carries something.
// - A message that can't go out as it is waits for a tap, too.
// - If a message waits, so do those behind it in the queue. They may build on it.
// A message goes out only if it is still in the storage, which a sign-out clears. If only the session ends, the messages
// stay there until their doctor signs in again, whoever uses the phone meanwhile.

const A_MINUTE = 60_000
const RETRY_MS = 10_000
const A_DAY_MS = 86_400_000

const codeOf = ({ outgoing }: Unsent) => outgoing.messageCode
const isOfUser = ({ userId }: Unsent) => userId === getUserId()
const readAll = () => storage.get('outbox') ?? []
const read = () => readAll().filter(isOfUser)
const find = (messageCode: string) => read().find((unsent) => codeOf(unsent) === messageCode)
const isQueued = ({ state }: Unsent) => state !== 'waits'
/** The messages that a chat still sends by itself, in order. */
const queueIn = (roomId: string) => read().filter((unsent) => unsent.room.id === roomId && isQueued(unsent))

const listed = shallowRef(read())
/** The furthest that the upload of each file has got, in percent, by message code. */
const uploaded = shallowReactive(new Map<string, number>())
/**
 * The code of the message that is being sent, by room and doctor. After a change of doctor, the request of the previous
 * one doesn't block the next.
 */
const busy = shallowReactive(new Map<string, string>())
/** The codes of messages that the doctor is about to delete or edit. They are not sent meanwhile. */
const stopped = new Set<string>()
/** The codes of the messages that have arrived. */
const arrived = new Set<string>()
const stored = createEventHook<ImMessage>()
/** When a message, or a part of a file, last reached the server. */
let movedAt = 0

const turnOf = ({ room, userId }: Unsent) => `${room.id} ${userId}`
const isOnWay = (unsent: Unsent) => isQueued(unsent) && busy.has(turnOf(unsent))

function write(entries: Unsent[]) {
  const all = [...readAll().filter((unsent) => !isOfUser(unsent)), ...entries]
  storage.set('outbox', all.length ? all : undefined)
  listed.value = entries
}

function change(messageCode: string, changes: Partial<Unsent>) {
  write(read().map((unsent) => (codeOf(unsent) === messageCode ? { ...unsent, ...changes } : unsent)))
}

function remove(messageCode: string) {
  write(read().filter((unsent) => codeOf(unsent) !== messageCode))
  uploaded.delete(messageCode)
  dropMessageFile(messageCode)
}

/** The text about a message that failed: "未送达" only if the message has certainly not arrived. */
export const deliveryText = ({ tried }: Unsent) => (tried ? '可能已送达' : '未送达')

function nameOf(unsent: Unsent) {
  const { roomName } = unsent
  if (isForColleagues(unsent)) return `给同事的消息${roomName && `（${roomName}）`}`
  return `${roomName && `给${roomName}的`}消息`
}

const tell = (unsent: Unsent, reason = '') =>
  msg(`${nameOf(unsent)}${deliveryText(unsent)}\n${reason}`.trim())

/** Lets a message wait for a tap, with those behind it in the queue. */
function hold(unsent: Unsent, reason?: string) {
  const queue = queueIn(unsent.room.id)
  const place = queue.findIndex((each) => codeOf(each) === codeOf(unsent))
  const held = place < 0 ? [] : queue.slice(place)
  for (const [index, each] of held.entries())
    change(codeOf(each), { state: 'waits', reason: index ? '前一条未发出，请确认后重发' : reason })
}

function refuse(unsent: Unsent, reason?: string) {
  hold(unsent, reason)
  tell(unsent, reason)
}

/**
 * Whether a message has waited for too long to go out by itself. The times may lie in the future, if the clock was set
 * back. A message that may have arrived is looked for first.
 */
function isOld({ sentAt, tried, outgoing }: Unsent) {
  const times = outgoing.msgType === 'Picture' ? [sentAt, movedAt] : [sentAt]
  return !tried && times.every((at) => Math.abs(Date.now() - at) >= A_MINUTE)
}

function holdOld() {
  const old = read().find((unsent) => isQueued(unsent) && isOld(unsent))
  if (!old) return
  refuse(old, '请确认后重发')
  holdOld()
}

/** Notes that something has reached the server. What had grown old before that stays so. */
function noteMovement() {
  holdOld()
  movedAt = Date.now()
}

/** Records how far an upload has got. One that starts over counts only once it gets further than before. */
const noteProgress = (unsent: Unsent) => (percent: number) => {
  if (!find(codeOf(unsent)) || percent <= (uploaded.get(codeOf(unsent)) ?? 0)) return
  uploaded.set(codeOf(unsent), percent)
  noteMovement()
}

/** Removes a message that the server has from the outbox. */
function accept(unsent: Unsent) {
  arrived.add(codeOf(unsent))
  remove(codeOf(unsent))
  noteMovement()
}

/** Looks for a message that may have arrived. If the server has it, it leaves the outbox. */
async function hasArrived(unsent: Unsent) {
  const message = (await messagesSince(unsent)).find((each) => isSameMessage(each, unsent))
  if (message) {
    void stored.trigger(message)
    accept(unsent)
  } else change(codeOf(unsent), { tried: false })
  return !!message
}

const neverArrived = (error: unknown) =>
  error instanceof CannotSendError || (error instanceof NetworkError && error.neverSent)

/**
 * The message, if this chat is still to send it. Undefined once it has arrived, is held back, deleted or moved to
 * another chat, or once its doctor has signed out.
 */
const findQueued = (messageCode: string, roomId: string) =>
  queueIn(roomId).find((unsent) => codeOf(unsent) === messageCode)

/** Sends one message, unless the doctor is about to delete or edit it. */
async function deliver(messageCode: string, roomId: string) {
  const unsent = findQueued(messageCode, roomId)
  if (!unsent || !isLogin()) throw new NetworkError()
  if (unsent.tried && (await hasArrived(unsent))) return
  const outgoing = await prepareToSend(unsent, noteProgress(unsent))
  // The phone may have slept since.
  holdOld()
  if (stopped.has(messageCode) || !findQueued(messageCode, roomId)) return
  change(messageCode, { outgoing, needsColleagues: false, tried: true })
  try {
    for (const message of await post({ ...unsent, outgoing })) void stored.trigger(message)
  } catch (error) {
    if (neverArrived(error)) change(messageCode, { tried: false })
    throw error
  }
  accept(unsent)
}

/** Marks all messages in the chat's queue as `lost` until the next retry. One toast tells the doctor. */
function markQueueLost({ room }: Unsent) {
  const queue = queueIn(room.id)
  const untold = queue.find(({ state }) => !state)
  const reasonFor = ({ tried }: Unsent) => (tried ? '恢复网络后自动核实' : '1分钟内恢复网络会自动发送')
  for (const unsent of queue) change(codeOf(unsent), { state: 'lost', reason: reasonFor(unsent) })
  if (untold) tell(untold, reasonFor(untold))
}

/** Tries to send one message. Gives whether the next one of the chat may follow. */
async function attempt(messageCode: string, roomId: string, again = true): Promise<boolean> {
  try {
    await deliver(messageCode, roomId)
    return true
  } catch (error) {
    const left = findQueued(messageCode, roomId)
    if (!left || !isLogin()) return !left
    if (!(error instanceof NetworkError)) {
      const isRefused = error instanceof CannotSendError
      if (!isRefused) logger.errLogger(error)
      refuse(left, isRefused ? error.message : undefined)
      return true
    }
    // The network may be back already, so the first failure is retried at once.
    if (again) return attempt(messageCode, roomId, false)
    markQueueLost(left)
    return false
  }
}

/** Sends a chat's messages in order, until one gets no reply. */
async function run(roomId: string) {
  const doctor = getUserId()
  const queue = () => (getUserId() === doctor ? queueIn(roomId) : [])
  for (const unsent of queue()) {
    const kind = awaitedFileKind(unsent)
    // Several pictures are uploaded side by side, and then sent in order.
    if (kind) void uploadMessageFile(codeOf(unsent), kind, noteProgress(unsent))
  }
  const turn = `${roomId} ${doctor}`
  if (busy.has(turn)) return
  try {
    for (let [next] = queue(); next && !stopped.has(codeOf(next)); [next] = queue()) {
      busy.set(turn, codeOf(next))
      if (!(await attempt(codeOf(next), roomId))) break
    }
  } finally {
    busy.delete(turn)
  }
  if (queue().length) planRetry()
}

let retry: ReturnType<typeof setTimeout> | undefined
function planRetry() {
  clearTimeout(retry)
  retry = setTimeout(resume, RETRY_MS)
}

/** Sends the messages of all chats that don't wait for a tap. */
export function resume() {
  listed.value = read()
  if (!isLogin()) return
  holdOld()
  const rooms = new Set(listed.value.filter(isQueued).map(({ room }) => room.id))
  if (networkInfo().networkType !== 'none') for (const roomId of rooms) void run(roomId)
  else if (rooms.size) planRetry()
}

/** Puts a message at the end of its chat's queue. Messages that have grown old must not hold it back. */
function enqueue(unsent: Unsent) {
  holdOld()
  write([...read().filter((each) => codeOf(each) !== codeOf(unsent)), unsent])
  return run(unsent.room.id)
}

export interface MessageToSend extends Pick<
  Unsent,
  'room' | 'roomName' | 'after' | 'quoted' | 'typed' | 'needsColleagues' | 'reason'
> {
  outgoing: OutgoingMessage
  messageCode?: string
  /** The file of a picture or recording. Once the file is uploaded, its address becomes the `content`. */
  file?: Blob
  /** Whether the message is only put into the chat for now. The doctor can send it with a tap. */
  waits?: boolean
}

/**
 * Puts a message into the outbox, which sends it. Resolves true once the server has the message, and false after a
 * failure, which has shown its toast.
 */
export async function send({ outgoing, messageCode = getGuid(), file, waits, ...more }: MessageToSend) {
  if (file) saveUnsentFile(messageCode, file)
  void enqueue({
    ...more,
    // If the list had not loaded, a message that may have arrived is looked for among those of the last day.
    after: more.after ?? Date.now() - A_DAY_MS,
    outgoing: { ...outgoing, messageCode },
    userId: getUserId(),
    sentAt: Date.now(),
    state: waits ? 'waits' : undefined,
  })
  const isUnderWay = () =>
    [...busy.values()].includes(messageCode) ||
    listed.value.some((each) => codeOf(each) === messageCode && isOnWay(each))
  await until(isUnderWay).toBe(false)
  return arrived.has(messageCode)
}

/**
 * Sends a message again on the doctor's tap. It keeps its code, so that it can't arrive twice. If it has waited, it goes
 * to the end of the queue, behind what was sent in the meantime, such as the new version of a message that was edited.
 */
export function resend(unsent: Unsent, changes: Partial<Unsent> = {}) {
  const again = { ...changes, state: undefined, reason: undefined, sentAt: Date.now() }
  const left = find(codeOf(unsent))
  if (left && !isQueued(left)) return enqueue({ ...left, ...again })
  change(codeOf(unsent), again)
  return run(unsent.room.id)
}

/**
 * Called with each message that the phone receives or lists. If the message is in the outbox, it has arrived and leaves
 * it.
 */
export function confirmArrival(message: ImMessage) {
  const unsent = read().find((each) => isSameMessage(message, each))
  if (unsent) accept(unsent)
}

/**
 * Removes an unsent message, if the doctor confirms that in `isMeant`. Until then neither this message nor those behind
 * it are sent. With `isForChange` it is removed to be edited, and those behind it wait for a tap. False if the doctor
 * decides otherwise, or with a toast if the message has arrived or may have.
 */
export async function discard(unsent: Unsent, isMeant = async () => true, isForChange = false) {
  const messageCode = codeOf(unsent)
  stopped.add(messageCode)
  try {
    if (!(await isMeant())) return false
    const left = find(messageCode)
    const hasLeft = !left || (left.tried && (isOnWay(left) || (await hasArrived(left))))
    if (hasLeft) msg('这条消息已经发出')
    else {
      if (isForChange) hold(left)
      remove(messageCode)
    }
    return !hasLeft
  } catch (error) {
    if (!(error instanceof NetworkError)) throw error
    // The doctor wanted to edit or delete the message, so it no longer goes out by itself.
    hold(unsent)
    msg('还不知道这条消息是否已送达，请稍后再试')
    return false
  } finally {
    stopped.delete(messageCode)
    void run(unsent.room.id)
  }
}

/**
 * Moves unsent messages to the patient's chat with another team, where they wait for a tap. Notes, answers with a
 * quote, and messages that may have arrived stay here.
 */
export function moveUnsent(from: string, room: Unsent['room']) {
  for (const unsent of read())
    if (unsent.room.id === from && !unsent.tried && !unsent.outgoing.replyId && !isForColleagues(unsent))
      change(codeOf(unsent), { room, state: 'waits', reason: '患者已转到本团队，请确认后重发' })
}

export const unsentIn = (roomId?: string) =>
  listed.value.filter((unsent) => unsent.room.id === roomId && isOfUser(unsent))
/**
 * The messages of all chats that failed to go out. One without a `state` has failed, too, if it is not being sent: the
 * app ended during the first attempt.
 */
export const failedMessages = () =>
  listed.value.filter((unsent) => (unsent.state || !isOnWay(unsent)) && isOfUser(unsent))
/** What the list of chats says about the failed messages of a chat; undefined if there are none. */
export function deliveryTextIn(roomId: string) {
  const failed = failedMessages().filter(({ room }) => room.id === roomId)
  const worst = failed.find(({ tried }) => !tried) ?? failed[0]
  return worst && deliveryText(worst)
}
/** How much of the message's file is uploaded, in percent; 0 for a text. Undefined if the message is not being sent. */
export const progressOf = (unsent: Unsent) =>
  isOnWay(unsent) ? (uploaded.get(codeOf(unsent)) ?? 0) : undefined
/**
 * Registers a callback for the messages of the outbox that have arrived. It gets each message as the server has stored
 * it.
 */
export const onStored = stored.on

bus('MESSAGE_RECEIVED').on(confirmArrival)
bus('SOCKET_OPENED').on(resume)
resume()
