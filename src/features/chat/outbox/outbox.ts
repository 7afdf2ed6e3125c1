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
import { awaitsFile, completed, isSame, messagesSince, post, CannotSendError, stateOfChat } from './delivery'
import { forgetHeld, uploadHeld } from './uploads'
import {
  codeOf,
  goesByItself,
  hasWaited,
  held,
  isForColleagues,
  withActivity,
  objectionTo,
  queueIn,
} from './waiting'

// What the doctor has sent and the server does not have yet. Each chat sends one message after the other, also when
// its page has closed; `waiting.ts` says when one has to wait. The storage holds the truth: what a sign-out takes from
// there goes out no more. Those of a doctor whose sign-in has ended wait there for him, whoever signs in meanwhile.

const RETRY_MS = 10_000
const A_DAY_MS = 86_400_000
const REMEMBERED = 100

const isOfUser = ({ userId }: Unsent) => userId === getUserId()
const readAll = () => storage.get('outbox') ?? []
const read = () => readAll().filter(isOfUser)
const find = (messageCode: string) => read().find((unsent) => codeOf(unsent) === messageCode)

const listed = shallowRef(read())
/** How much of a file was ever uploaded, in percent, by message code. */
const uploaded = shallowReactive(new Map<string, number>())
/** What is being sent, by room and doctor: the next to sign in does not wait for the last one's call. */
const busy = shallowReactive(new Map<string, string>())
/** Those that their doctor may be taking back. */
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
  forgetHeld(messageCode)
}

const quoteMark = (messageId?: string | null, content = '') => messageId && `${messageId} ${content}`

/** The server has it. */
function accept({ room, outgoing }: Unsent) {
  const marks = [outgoing.messageCode, quoteMark(outgoing.replyId, outgoing.content) || []].flat()
  storage.set('sentHere', [...(storage.get('sentHere') ?? []), ...marks].slice(-REMEMBERED))
  write(withActivity(read(), (roomId) => roomId === room.id, outgoing.msgType === 'Picture'))
  remove(outgoing.messageCode)
}

function isFromHere({ messageCode, referenceMessageId, content }: ImMessage) {
  const marks = storage.get('sentHere') ?? []
  return [messageCode, quoteMark(referenceMessageId, content)].some((mark) => !!mark && marks.includes(mark))
}

/** Uploads take turns, so one that advances moves every chat that waits for one. Starting over is no advance. */
const noteProgress = (unsent: Unsent) => (percent: number) => {
  if (!find(codeOf(unsent)) || percent <= (uploaded.get(codeOf(unsent)) ?? 0)) return
  uploaded.set(codeOf(unsent), percent)
  write(withActivity(read(), (roomId) => queueIn(read(), roomId).slice(0, 1).some(awaitsFile), true))
}

/** "未送达" only if that is certain. */
export const deliveryText = ({ tried }: Unsent) => (tried ? '可能已送达' : '未送达')

/** What happens to it without a tap once there is a line. Undefined if nothing does. */
export function outlookOf(unsent: Unsent) {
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
  write(held(read(), unsent, reason, alone))
  tell(unsent, reason)
}

/** Gives what the chat has got since, unless the server has the message already. */
async function unlessArrived(unsent: Unsent) {
  const messages = await messagesSince(unsent)
  const arrived = messages.find((message) => isSame(message, unsent))
  if (!arrived) {
    change(codeOf(unsent), { tried: false })
    return messages
  }
  void stored.trigger(arrived)
  accept(unsent)
  return undefined
}

/** Looks at the chat for all that has waited in it. What may go is on its way again as from the first question. */
async function lookAround(unsent: Unsent, messages: ImMessage[], lookedAt: number) {
  const news = { messages, isFromHere, ...(await stateOfChat(unsent)) }
  for (const each of queueIn(read(), unsent.room.id).filter(hasWaited)) {
    const objection = objectionTo(each, news)
    if (objection) return hold(each, objection)
    // Whom it names may have left the team.
    change(codeOf(each), { lookedAt, needsColleagues: isForColleagues(each) })
  }
}

const neverArrived = (error: unknown) =>
  error instanceof CannotSendError || (error instanceof NetworkError && error.neverSent)

/** Undefined once it has arrived, is held or taken back, has gone to another chat, or its doctor has signed out. */
const findQueued = (messageCode: string, roomId: string) =>
  queueIn(read(), roomId).find((unsent) => codeOf(unsent) === messageCode)

/** False if its doctor has stopped it. */
async function deliver(messageCode: string, roomId: string) {
  const unsent = findQueued(messageCode, roomId)
  if (!unsent || !isLogin()) throw new NetworkError()
  // Before its file, which may never get through.
  if (unsent.tried || hasWaited(unsent)) {
    const askedAt = Date.now()
    const messages = await unlessArrived(unsent)
    if (messages && hasWaited(unsent)) await lookAround(unsent, messages, askedAt)
  }
  const queued = findQueued(messageCode, roomId)
  if (!queued) return true
  const outgoing = await completed(queued, noteProgress(queued))
  if (stopped.has(messageCode)) return false
  const ready = findQueued(messageCode, roomId)
  if (!ready) return true
  // The phone has slept over the answers.
  if (hasWaited(ready)) throw new NetworkError()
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

/** Without an answer all of a chat waits for the next try, and its doctor is told once. */
function rest({ room }: Unsent) {
  const queue = queueIn(read(), room.id)
  const untold = queue.find(({ state }) => !state)
  write(
    read().map((unsent) =>
      unsent.room.id === room.id && !unsent.state ? { ...unsent, state: 'lost' } : unsent,
    ),
  )
  if (untold) tell(untold, outlookOf(untold))
}

/** Whether the next one may follow. */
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
    // A dead spot may be over by now.
    if (again) return attempt(messageCode, roomId, false)
    rest(left)
    return false
  }
}

/** Sends what a chat has, one after the other, until one gets no answer. */
async function run(roomId: string) {
  const doctor = getUserId()
  const queue = () => (getUserId() === doctor ? queueIn(read(), roomId) : [])
  for (const unsent of queue()) {
    const kind = awaitsFile(unsent)
    // Several pictures are uploaded side by side, and then sent in order.
    if (kind) void uploadHeld(codeOf(unsent), kind, noteProgress(unsent))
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

/** Sends what does not wait for a tap. */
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
  /** The picture or the recording, from which `content` comes. */
  file?: Blob
  /** It is only offered to the doctor. */
  waits?: boolean
}

/** Resolves true once the server has the message, and false after a failure, which has shown its toast. */
export async function send({ outgoing, file, waits, ...more }: MessageToSend) {
  const messageCode = getGuid()
  if (file) saveUnsentFile(messageCode, file)
  const unsent: Unsent = {
    ...more,
    // Of a list that did not load, the doctor has seen nothing.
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

/** What a message loses with the next tap for it. */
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
 * On the doctor's tap: under the same codes, so that none can arrive twice, and behind what was tapped before, such as the new
 * version of a message that was changed.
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

/** Hears of each message in the chats: one of ours is then known to have arrived. */
export function confirm(message: ImMessage) {
  const unsent = read().find((each) => isSame(message, each))
  if (unsent) accept(unsent)
}

/**
 * Takes it back, if its doctor still means to once `isMeant` has asked; meanwhile it stays here, and so does what stands
 * behind it. If it is taken out for a change, that is held from then on. False, and the doctor is told why, if it has left
 * or may have.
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
    if (mayGo && isForChange) write(held(read(), unsent, '前一条已取出修改，请确认后重发'))
    if (mayGo) remove(messageCode)
    else msg('这条消息已经发出')
    return mayGo
  } catch (error) {
    if (!(error instanceof NetworkError)) throw error
    // It was to be changed or deleted, so it does not go out by itself. Behind one that was to be deleted, the next may.
    write(held(read(), unsent, isForChange ? '请确认后重发' : undefined, !isForChange))
    msg('还不知道这条消息是否已送达，请稍后再试')
    return false
  } finally {
    stopped.delete(messageCode)
    void run(unsent.room.id)
  }
}

/**
 * What has not left goes along with its patient to the chat of another team, and waits there for a tap. A note stays with its
 * colleagues, and an answer with its question.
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
/** What did not go out with the tap for it, of all chats; the app may have ended before it could fail. */
export const failedOnes = () =>
  listed.value.filter((unsent) => (unsent.state || !isOnWay(unsent)) && isOfUser(unsent))
/** What to say of a chat in which some did not. */
export function fateIn(roomId: string) {
  const failed = failedOnes().filter(({ room }) => room.id === roomId)
  const worst = failed.find(({ tried }) => !tried) ?? failed[0]
  return worst && deliveryText(worst)
}
/** How much of a message that is on its way is uploaded, in percent; undefined when it is not. */
export const progressOf = (unsent: Unsent) =>
  isOnWay(unsent) ? (uploaded.get(codeOf(unsent)) ?? 0) : undefined
/** Hears of what a reply to a send holds. */
export const onStored = stored.on

bus('MESSAGE_RECEIVED').on(confirm)
bus('SOCKET_OPENED').on(resume)
resume()
