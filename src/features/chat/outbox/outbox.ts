import { createEventHook, until } from '@vueuse/core'
import { shallowReactive, shallowRef } from 'vue'
import { eventBus } from '@/common/events'
import { getGuid } from '@/common/guid'
import { NetworkError } from '@/common/httpClient'
import { getUserId, isLogin } from '@/common/signIn'
import { storage } from '@/common/storage'
import { logger } from '@/platform/logger'
import { networkInfo } from '@/platform/system'
import { msg } from '@/runtime/toast'
import type { ImMessage, OutgoingMessage } from '../api'
import type { Unsent } from './api'
import {
  awaitsFile,
  completed,
  isFresh,
  isOfOthers,
  isSame,
  lookUp,
  post,
  refuseOutdated,
  Refusal,
} from './delivery'
import { dropFile, holdFile, uploadHeld } from './files'

// What the doctor has sent and the server does not have yet. Each chat sends one message after the other, also when
// its page has closed. The storage holds the truth: what a sign-out takes from there goes out no more. Those of a
// doctor whose sign-in has ended wait there for him, whoever signs in meanwhile.

const RETRY_MS = 10_000
const A_DAY_MS = 86_400_000

const codeOf = ({ outgoing }: Unsent) => outgoing.messageCode
const isOfUser = ({ userId }: Unsent) => userId === getUserId()
const readAll = () => storage.get('outbox') ?? []
const read = () => readAll().filter(isOfUser)
const find = (messageCode: string) => read().find((unsent) => codeOf(unsent) === messageCode)

const listed = shallowRef(read())
/** Those whose turn will come, by message code, with the part of their file that is uploaded, in percent. */
const due = shallowReactive(new Map<string, number>())
/** Rooms with the doctor for whom they are busy: the next to sign in does not wait for the last one's call. */
const busy = new Set<string>()
/** When others last wrote, by room. */
const heard = new Map<string, number>()
const stored = createEventHook<ImMessage>()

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
  dropFile(messageCode)
}

/** The server has it. What failed before it must not follow by itself: that would turn the order round. */
function accept({ room, outgoing: { messageCode } }: Unsent) {
  const entries = read()
  const place = entries.findIndex((unsent) => codeOf(unsent) === messageCode)
  const isOvertaken = (unsent: Unsent, index: number) =>
    index < place && unsent.room.id === room.id && !due.has(codeOf(unsent))
  write(entries.map((unsent, index) => (isOvertaken(unsent, index) ? { ...unsent, state: 'waits' } : unsent)))
  remove(messageCode)
}

const noteProgress = (unsent: Unsent) => (percent: number) =>
  void (due.has(codeOf(unsent)) && due.set(codeOf(unsent), percent))

/** Asks the server what has become of it, and gives what else has happened in the chat. */
async function settle(unsent: Unsent) {
  const { arrived, hasMovedOn } = await lookUp(unsent)
  if (!arrived) change(codeOf(unsent), { tried: false })
  else {
    void stored.trigger(arrived)
    accept(unsent)
  }
  return { hasArrived: !!arrived, hasMovedOn }
}

/** False if the server has it already. */
async function mayGoOut(unsent: Unsent) {
  const { room, sentAt } = unsent
  if (isFresh(unsent) && sentAt > (heard.get(room.id) ?? 0)) return true
  const { hasArrived, hasMovedOn } = await settle(unsent)
  if (!hasArrived) await refuseOutdated(unsent, hasMovedOn)
  return !hasArrived
}

const neverArrived = (error: unknown) =>
  error instanceof Refusal || (error instanceof NetworkError && error.neverSent)

async function deliver(unsent: Unsent) {
  const messageCode = codeOf(unsent)
  if (!isLogin()) throw new NetworkError()
  if (!(await mayGoOut(unsent))) return
  const outgoing = await completed(unsent, noteProgress(unsent))
  if (outgoing !== unsent.outgoing && !(await mayGoOut(unsent))) return
  // Meanwhile it may have been taken back, or its doctor has signed out.
  if (!change(messageCode, { outgoing, needsColleagues: false, tried: true })) return
  try {
    for (const message of await post({ ...unsent, outgoing })) void stored.trigger(message)
  } catch (error) {
    if (neverArrived(error)) change(messageCode, { tried: false })
    throw error
  }
  accept(unsent)
}

/** "未送达" only if that is certain. */
export const fateOf = ({ tried }: Unsent) => (tried ? '可能已送达' : '未送达')

function nameOf({ roomName, outgoing, needsColleagues }: Unsent) {
  const isNote = needsColleagues || outgoing.receiveUserId?.length
  if (isNote) return `给同事的消息${roomName && `（${roomName}）`}`
  return `${roomName && `给${roomName}的`}消息`
}

async function attempt(unsent: Unsent, again = true): Promise<void> {
  try {
    await deliver(unsent)
  } catch (error) {
    const isLost = error instanceof NetworkError
    const reason = error instanceof Refusal ? error.message : undefined
    if (!isLost && !reason) logger.errLogger(error)
    const left = find(codeOf(unsent))
    if (!left || !isLogin()) return
    // A dead spot may be over by now, and the next message would overtake this one.
    if (isLost && again) return attempt(left, false)
    change(codeOf(unsent), { state: isLost ? 'lost' : 'waits', reason })
    // Of what goes out again by itself, the doctor is told once.
    if (!isLost || !unsent.state)
      msg(`${nameOf(left)}${fateOf(left)}\n${isLost ? '网络不稳定' : (reason ?? '')}`.trim())
  }
}

/** Gives each message of a room its try, however the one before it ends. */
async function run(roomId: string) {
  const doctor = getUserId()
  const ofRoom = () => read().filter(({ room, userId }) => room.id === roomId && userId === doctor)
  for (const unsent of ofRoom()) {
    if (unsent.state === 'waits' || due.has(codeOf(unsent))) continue
    due.set(codeOf(unsent), 0)
    // Several pictures are uploaded side by side, and then sent in order.
    if (awaitsFile(unsent)) void uploadHeld(unsent.outgoing, noteProgress(unsent))
  }
  const turn = `${roomId} ${doctor}`
  if (busy.has(turn)) return
  busy.add(turn)
  const next = () => ofRoom().find((unsent) => due.has(codeOf(unsent)))
  try {
    for (let unsent = next(); unsent; unsent = next()) {
      const messageCode = codeOf(unsent)
      await attempt(unsent).finally(() => due.delete(messageCode))
    }
  } finally {
    busy.delete(turn)
    for (const messageCode of due.keys()) if (!find(messageCode)) due.delete(messageCode)
  }
  if (ofRoom().some(({ state }) => state === 'lost')) planRetry()
}

let retry: ReturnType<typeof setTimeout> | undefined
function planRetry() {
  clearTimeout(retry)
  retry = setTimeout(resume, RETRY_MS)
}

/** Tries again what is young enough. */
export function resume() {
  listed.value = read()
  if (!isLogin() || networkInfo().networkType === 'none') return
  for (const roomId of new Set(listed.value.map(({ room }) => room.id))) void run(roomId)
}

async function outcomeOf(messageCode: string) {
  await until(() => due.has(messageCode)).toBe(false)
  return !find(messageCode)
}

export interface Sending extends Pick<
  Unsent,
  'room' | 'roomName' | 'after' | 'tradeId' | 'quoted' | 'typed' | 'needsColleagues'
> {
  outgoing: OutgoingMessage
  /** The picture or the recording, from which `content` comes. */
  file?: Blob
  /** It is only offered to the doctor. */
  waits?: boolean
}

/** Resolves true once the server has the message, and false after a failure, which has shown its toast. */
export function send({ outgoing, file, waits, ...more }: Sending) {
  const messageCode = getGuid()
  if (file) holdFile(messageCode, file)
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
  return outcomeOf(messageCode)
}

/** On the doctor's tap: under the same code, so that it cannot arrive twice. */
export function resend(unsent: Unsent, changes?: Partial<Unsent>) {
  const now = Date.now()
  const afresh = { state: undefined, reason: undefined, tradeId: undefined, sentAt: now, seen: now }
  change(codeOf(unsent), { ...afresh, ...changes })
  return run(unsent.room.id)
}

/** Hears of each message in the chats: one of ours is then known to have arrived. */
export function confirm(message: ImMessage) {
  const unsent = read().find((each) => isSame(message, each))
  if (unsent) accept(unsent)
  if (message.imChatRoomId && isOfOthers(message)) heard.set(message.imChatRoomId, Date.now())
}

/** Takes it back. False, and the doctor is told why, if it is on its way again, has arrived, or may have. */
export async function discard(unsent: Unsent) {
  const messageCode = codeOf(unsent)
  const isLeft = () => !!find(messageCode) && !due.has(messageCode)
  // Whatever comes of it, it no longer goes out by itself.
  const held = isLeft() ? change(messageCode, { state: 'waits' }) : undefined
  try {
    if (held?.tried) await settle(held)
  } catch (error) {
    if (!(error instanceof NetworkError || error instanceof Refusal)) throw error
    msg('还不知道这条消息是否已送达，请稍后再试')
    return false
  }
  const mayGo = isLeft()
  if (mayGo) remove(messageCode)
  else msg('这条消息已经发出')
  return mayGo
}

export const unsentIn = (roomId?: string) =>
  listed.value.filter((unsent) => unsent.room.id === roomId && isOfUser(unsent))
/** What did not go out with the tap for it, of all chats; the app may have ended before it could fail. */
export const failedOnes = () =>
  listed.value.filter((unsent) => (unsent.state || !due.has(codeOf(unsent))) && isOfUser(unsent))
/** What to say of a chat in which some did not. */
export function fateIn(roomId: string) {
  const failed = failedOnes().filter(({ room }) => room.id === roomId)
  const worst = failed.find(({ tried }) => !tried) ?? failed[0]
  return worst && fateOf(worst)
}
/** The uploaded percents of a message that is on its way; undefined when it is not. */
export const progressOf = (unsent: Unsent) => due.get(codeOf(unsent))
/** Hears of what a reply to a send holds. */
export const onStored = stored.on

/* eslint-disable no-restricted-syntax -- messages go out whatever page is open */
eventBus.on('MESSAGE_RECEIVED', confirm)
eventBus.on('SOCKET_OPENED', resume)
/* eslint-enable no-restricted-syntax */
resume()
