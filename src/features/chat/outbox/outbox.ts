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
import { awaitsFile, completed, hasArrived, isSame, post, refuseOutdated, Refusal } from './delivery'
import { dropFile, holdFile, uploadHeld } from './files'

// What the doctor has sent and the server does not have yet. Each chat sends one message after the other, also when
// its page has closed. The storage holds the truth: what a sign-out takes from there goes out no more. Those of a
// doctor whose sign-in has ended wait there for him, whoever signs in meanwhile.

const RETRY_MS = 10_000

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

async function deliver(unsent: Unsent) {
  const messageCode = codeOf(unsent)
  if (!isLogin()) throw new NetworkError()
  await refuseOutdated(unsent)
  const outgoing = await completed(unsent, noteProgress(unsent))
  if (outgoing !== unsent.outgoing) await refuseOutdated(unsent)
  if (await hasArrived(unsent)) return accept(unsent)
  // Meanwhile it may have been taken back, or its doctor has signed out.
  if (!change(messageCode, { outgoing, needsColleagues: false, tried: true })) return
  for (const message of await post({ ...unsent, outgoing })) void stored.trigger(message)
  accept(unsent)
}

async function attempt(unsent: Unsent, again = true): Promise<void> {
  try {
    await deliver(unsent)
  } catch (error) {
    const isLost = error instanceof NetworkError
    const reason = isLost ? '网络不稳定' : error instanceof Refusal ? error.message : ''
    if (!reason) logger.errLogger(error)
    const left = find(codeOf(unsent))
    if (!left || !isLogin()) return
    // A dead spot may be over by now, and the next message would overtake this one.
    if (isLost && again) return attempt(left, false)
    change(codeOf(unsent), { state: isLost ? 'lost' : 'waits' })
    // Of what goes out again by itself, the doctor is told once.
    if (!isLost || !unsent.state)
      msg(`${unsent.roomName && `给${unsent.roomName}的`}消息未送达\n${reason}`.trim())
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
  change(codeOf(unsent), { state: undefined, sentAt: Date.now(), tradeId: undefined, ...changes })
  return run(unsent.room.id)
}

/** Hears of each message in the chats: one of ours is then known to have arrived. */
export function confirm(message: ImMessage) {
  const unsent = read().find((each) => isSame(message, each))
  if (unsent) accept(unsent)
}

/** False, with nothing done, once it is on its way again or has arrived. */
export function discard(unsent: Unsent) {
  const messageCode = codeOf(unsent)
  const isLeft = !!find(messageCode) && !due.has(messageCode)
  if (isLeft) remove(messageCode)
  return isLeft
}

export const unsentIn = (roomId?: string) =>
  listed.value.filter((unsent) => unsent.room.id === roomId && isOfUser(unsent))
/** The uploaded percents of a message that is on its way; undefined when it is not. */
export const progressOf = (unsent: Unsent) => due.get(codeOf(unsent))
/** Hears of what a reply to a send holds. */
export const onStored = stored.on

eventBus.on('MESSAGE_RECEIVED', confirm)
eventBus.on('SOCKET_OPENED', resume)
resume()
