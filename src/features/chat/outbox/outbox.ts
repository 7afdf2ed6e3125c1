import { createEventHook, until } from '@vueuse/core'
import { shallowReactive, shallowRef } from 'vue'
import { bus } from '@/common/events'
import { getGuid } from '@/common/guid'
import { saveUnsentFile } from '@/common/pictures/unsentFiles'
import { NetworkError } from '@/common/server/httpClient'
import { getUserId, isLogin } from '@/common/server/session'
import { redrawEvery } from '@/common/runningTime'
import { storage } from '@/common/storage'
import { logger } from '@/platform/logger'
import { networkInfo } from '@/platform/system'
import { msg } from '@/runtime/toast'
import type { ImMessage, OutgoingMessage } from '../api'
import type { Unsent } from './api'
import {
  awaitedFileKind,
  prepareToSend,
  isSameMessage,
  messagesSince,
  post,
  CannotSendError,
  stateOfChat,
} from './delivery'
import { dropMessageFile, uploadMessageFile } from './uploads'
import {
  codeOf,
  goesByItself,
  needsChatCheck,
  withHeld,
  isForColleagues,
  withProgress,
  objectionTo,
  queueIn,
} from './waiting'

// The outbox: messages that the doctor has sent and the server does not have yet. Each chat sends its messages in
// order, also after its page has closed; `waiting.ts` says when one has to wait. A message goes out only if it is still
// in the storage, which a sign-out clears. If only the session ends, the messages stay there until their doctor signs
// in again, whoever uses the phone meanwhile.

const RETRY_MS = 10_000
const A_DAY_MS = 86_400_000
const REMEMBERED = 100

const isOfUser = ({ userId }: Unsent) => userId === getUserId()
const readAll = () => storage.get('outbox') ?? []
const read = () => readAll().filter(isOfUser)
const find = (messageCode: string) => read().find((unsent) => codeOf(unsent) === messageCode)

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
const stored = createEventHook<ImMessage>()

const turnOf = ({ room, userId }: Unsent) => `${room.id} ${userId}`
const isOnWay = (unsent: Unsent) => unsent.state !== 'waits' && busy.has(turnOf(unsent))

function write(entries: Unsent[]) {
  const all = [...readAll().filter((unsent) => !isOfUser(unsent)), ...entries]
  storage.set('outbox', all.length ? all : undefined)
  listed.value = entries
}

function change(messageCode: string, changes: Partial<Unsent>) {
  write(read().map((unsent) => (codeOf(unsent) === messageCode ? { ...unsent, ...changes } : unsent)))
  return find(messageCode)
}

function remove(messageCode: string) {
  write(read().filter((unsent) => codeOf(unsent) !== messageCode))
  uploaded.delete(messageCode)
  dropMessageFile(messageCode)
}

const quoteMark = (messageId?: string | null, content = '') => messageId && `${messageId} ${content}`

/** Removes a message that the server has from the outbox. That counts as progress for the others of its chat. */
function accept({ room, outgoing }: Unsent) {
  const marks = [outgoing.messageCode, quoteMark(outgoing.replyId, outgoing.content) || []].flat()
  storage.set('sentHere', [...(storage.get('sentHere') ?? []), ...marks].slice(-REMEMBERED))
  write(withProgress(read(), (roomId) => roomId === room.id, outgoing.msgType === 'Picture'))
  remove(outgoing.messageCode)
}

function isFromHere({ messageCode, referenceMessageId, content }: ImMessage) {
  const marks = storage.get('sentHere') ?? []
  return [messageCode, quoteMark(referenceMessageId, content)].some((mark) => !!mark && marks.includes(mark))
}

/**
 * Records how far an upload has got. Few uploads run at a time, so this counts as progress for every chat whose next
 * message needs one. An upload that starts over counts only once it gets further than before.
 */
const noteProgress = (unsent: Unsent) => (percent: number) => {
  if (!find(codeOf(unsent)) || percent <= (uploaded.get(codeOf(unsent)) ?? 0)) return
  uploaded.set(codeOf(unsent), percent)
  write(withProgress(read(), (roomId) => queueIn(read(), roomId).slice(0, 1).some(awaitedFileKind), true))
}

/** The text about a message that failed: "未送达" only if the message has certainly not arrived. */
export const deliveryText = ({ tried }: Unsent) => (tried ? '可能已送达' : '未送达')

/**
 * The text that says what will happen to a failed message once the phone is online again; undefined if the message then
 * waits for a tap.
 */
export function retryText(unsent: Unsent) {
  redrawEvery('minute')
  if (!goesByItself(listed.value, unsent)) return undefined
  return unsent.tried ? '恢复网络后自动核实' : '5分钟内恢复网络会自动发送'
}

function nameOf(unsent: Unsent) {
  const { roomName } = unsent
  if (isForColleagues(unsent)) return `给同事的消息${roomName && `（${roomName}）`}`
  return `${roomName && `给${roomName}的`}消息`
}

const tell = (unsent: Unsent, reason = '') =>
  msg(`${nameOf(unsent)}${deliveryText(unsent)}\n${reason}`.trim())

function hold(unsent: Unsent, reason?: string, alone?: boolean) {
  write(withHeld(read(), unsent, reason, alone))
  tell(unsent, reason)
}

/**
 * Checks whether the server has the message already. If so, it leaves the outbox; if not, this gives the chat's newer
 * messages.
 */
async function unlessArrived(unsent: Unsent) {
  const messages = await messagesSince(unsent)
  const arrived = messages.find((message) => isSameMessage(message, unsent))
  if (!arrived) {
    change(codeOf(unsent), { tried: false })
    return messages
  }
  void stored.trigger(arrived)
  accept(unsent)
  return undefined
}

/**
 * Checks all messages of the chat that have waited. The first that must not go out is held back with those behind it.
 * The others count as checked at `lookedAt`, when the first request was made.
 */
async function recheckChat(unsent: Unsent, messages: ImMessage[], lookedAt: number) {
  const news = { messages, isFromHere, ...(await stateOfChat(unsent)) }
  for (const each of queueIn(read(), unsent.room.id).filter(needsChatCheck)) {
    const objection = objectionTo(each, news)
    if (objection) return hold(each, objection)
    // Colleagues whom the message mentions may have left the team, so its receivers are worked out again.
    change(codeOf(each), { lookedAt, needsColleagues: isForColleagues(each) })
  }
}

const neverArrived = (error: unknown) =>
  error instanceof CannotSendError || (error instanceof NetworkError && error.neverSent)

/**
 * The message, if this chat is still to send it. Undefined once it has arrived, is held back, deleted or moved to
 * another chat, or once its doctor has signed out.
 */
const findQueued = (messageCode: string, roomId: string) =>
  queueIn(read(), roomId).find((unsent) => codeOf(unsent) === messageCode)

/** Sends one message, after the checks that it needs. False if the doctor is about to delete or edit it. */
async function deliver(messageCode: string, roomId: string) {
  const unsent = findQueued(messageCode, roomId)
  if (!unsent || !isLogin()) throw new NetworkError()
  // These checks come before the upload. A file that never gets through would otherwise block the messages behind it
  // for good.
  if (unsent.tried || needsChatCheck(unsent)) {
    const askedAt = Date.now()
    const messages = await unlessArrived(unsent)
    if (messages && needsChatCheck(unsent)) await recheckChat(unsent, messages, askedAt)
  }
  const queued = findQueued(messageCode, roomId)
  if (!queued) return true
  const outgoing = await prepareToSend(queued, noteProgress(queued))
  if (stopped.has(messageCode)) return false
  const ready = findQueued(messageCode, roomId)
  if (!ready) return true
  // The checks are out of date if the phone has slept since. After this error they are made again.
  if (needsChatCheck(ready)) throw new NetworkError()
  change(messageCode, { outgoing, needsColleagues: false, tried: true })
  try {
    for (const message of await post({ ...unsent, outgoing })) void stored.trigger(message)
  } catch (error) {
    if (neverArrived(error)) change(messageCode, { tried: false })
    throw error
  }
  accept({ ...unsent, outgoing })
  return true
}

/** Marks all messages in the chat's queue as `lost` until the next retry. One toast tells the doctor. */
function markQueueLost({ room }: Unsent) {
  const queue = queueIn(read(), room.id)
  const untold = queue.find(({ state }) => !state)
  write(
    read().map((unsent) =>
      unsent.room.id === room.id && !unsent.state ? { ...unsent, state: 'lost' } : unsent,
    ),
  )
  if (untold) tell(untold, retryText(untold))
}

/** Tries to send one message. Gives whether the next one of the chat may follow. */
async function attempt(messageCode: string, roomId: string, again = true): Promise<boolean> {
  try {
    return await deliver(messageCode, roomId)
  } catch (error) {
    const left = findQueued(messageCode, roomId)
    if (!left || !isLogin()) return !left
    if (!(error instanceof NetworkError)) {
      const isRefused = error instanceof CannotSendError
      if (!isRefused) logger.errLogger(error)
      hold(left, isRefused ? error.message : undefined, isRefused && error.isItsOwn)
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
  const queue = () => (getUserId() === doctor ? queueIn(read(), roomId) : [])
  for (const unsent of queue()) {
    const kind = awaitedFileKind(unsent)
    // Several pictures are uploaded side by side, and then sent in order.
    if (kind) void uploadMessageFile(codeOf(unsent), kind, noteProgress(unsent))
  }
  const turn = `${roomId} ${doctor}`
  if (busy.has(turn)) return
  const nextCode = () =>
    queue()
      .map(codeOf)
      .slice(0, 1)
      .find((messageCode) => !stopped.has(messageCode))
  try {
    for (let messageCode = nextCode(); messageCode; messageCode = nextCode()) {
      busy.set(turn, messageCode)
      if (!(await attempt(messageCode, roomId))) break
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
  if (!isLogin() || networkInfo().networkType === 'none') return
  for (const roomId of new Set(listed.value.map(({ room }) => room.id))) void run(roomId)
}

export interface MessageToSend extends Pick<
  Unsent,
  'room' | 'roomName' | 'after' | 'tradeId' | 'quoted' | 'typed' | 'needsColleagues' | 'reason' | 'fromPicker'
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
  const unsent: Unsent = {
    ...more,
    // If the list had not loaded, the doctor has seen no messages. Those of the last day then count as new.
    after: more.after ?? Date.now() - A_DAY_MS,
    outgoing: { ...outgoing, messageCode },
    userId: getUserId(),
    sentAt: Date.now(),
    state: waits ? 'waits' : undefined,
  }
  write([...read(), unsent])
  void run(unsent.room.id)
  const isUnderWay = () =>
    busy.get(turnOf(unsent)) === messageCode ||
    listed.value.some((each) => codeOf(each) === messageCode && isOnWay(each))
  await until(isUnderWay).toBe(false)
  return isFromHere({ id: '', messageCode })
}

/** The fields that are cleared when the doctor sends a message again. */
const AFRESH: Partial<Unsent> = {
  state: undefined,
  reason: undefined,
  heldBy: undefined,
  fromPicker: undefined,
  movedAt: undefined,
  uploadedAt: undefined,
  lookedAt: undefined,
}

/**
 * Sends messages again on the doctor's tap. They keep their codes, so that none can arrive twice. They go to the end of
 * the queue, behind what was sent in the meantime, such as the new version of a message that was edited.
 */
export function resend(again: ReadonlyMap<Unsent, Partial<Unsent>>) {
  for (const [{ outgoing }, changes] of again) {
    const left = find(outgoing.messageCode)
    if (!left) continue
    const others = read().filter((unsent) => codeOf(unsent) !== codeOf(left))
    write([...others, { ...left, ...AFRESH, sentAt: Date.now(), ...changes }])
  }
  return Promise.all([...new Set([...again.keys()].map(({ room }) => room.id))].map(run))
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
  const hasLeft = () => {
    const left = find(messageCode)
    return !left || (left.tried && isOnWay(left))
  }
  stopped.add(messageCode)
  try {
    if (!(await isMeant())) return false
    const left = find(messageCode)
    if (left?.tried && !hasLeft()) await unlessArrived(left)
    const mayGo = !hasLeft()
    if (mayGo && isForChange) write(withHeld(read(), unsent, '前一条已取出修改，请确认后重发'))
    if (mayGo) remove(messageCode)
    else msg('这条消息已经发出')
    return mayGo
  } catch (error) {
    if (!(error instanceof NetworkError)) throw error
    // The doctor wanted to edit or delete the message, so it no longer goes out by itself. Those behind it still may,
    // unless it was to be edited.
    write(withHeld(read(), unsent, isForChange ? '请确认后重发' : undefined, !isForChange))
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
  const leaving = read().filter(
    (unsent) =>
      unsent.room.id === from && !unsent.tried && !unsent.outgoing.replyId && !isForColleagues(unsent),
  )
  const heldBy = leaving[0] && codeOf(leaving[0])
  const reason = '患者已转到本团队，请确认后重发'
  for (const unsent of leaving) change(codeOf(unsent), { room, state: 'waits', heldBy, reason })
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
