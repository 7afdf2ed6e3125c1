import type { ImMessage, OutgoingMessage, RoomReply } from '../api'
import { isOwn } from '../messages/context'
import { isShown } from '../room/listing'
import { barrierIn } from '../room/reach'
import type { Unsent } from './api'

// When an unsent message goes out by itself, and when it needs a tap.
// - A chat makes progress when a message is sent or an upload advances. Meanwhile its messages go out in order,
//   whatever others write.
// - A message "has waited" once there was no progress for a minute: the phone was offline or asleep, or the app had
//   ended. Then the chat is checked before the message goes out by itself (`objectionTo`). Uploads and pictures count
//   as progress for pictures only, since a text behind them may no longer fit.
// - A message is "held" if that check or the server refuses it. It then goes out only by a tap, and so do those behind
//   it. If a message is taken out to be edited, those behind it are held, too, so that they don't arrive before it.

const A_MINUTE = 60_000
const OUTDATED_MS = 5 * A_MINUTE

export const codeOf = ({ outgoing }: Unsent) => outgoing.messageCode

interface Addressed extends Pick<Unsent, 'needsColleagues'> {
  outgoing: OutgoingMessage
}

/** Whether the message is for colleagues. If they had not loaded at the tap, any "@" counts. */
export const isForColleagues = ({ outgoing, needsColleagues }: Addressed) =>
  !!(needsColleagues || outgoing.receiveUserId?.length)

/** How long ago the latest of these moments was. Infinity if it is in the future, since the clock was set back. */
function timeSince(...moments: number[]) {
  const time = Date.now() - Math.max(...moments)
  return time < -A_MINUTE ? Infinity : time
}

const idleTime = ({ sentAt, movedAt = 0, uploadedAt = 0 }: Unsent) => timeSince(sentAt, movedAt, uploadedAt)

/** Whether the message has waited for too long to go out without a tap, even if it is not held yet. */
const isOutdated = (unsent: Unsent) => idleTime(unsent) > OUTDATED_MS

const isStale = ({ sentAt, movedAt = 0, lookedAt = 0 }: Unsent) =>
  timeSince(sentAt, movedAt, lookedAt) >= A_MINUTE

/**
 * Whether the chat must be checked before the message goes out. That includes a message that was just picked, since its
 * list or the album may have been open for long.
 */
export const needsChatCheck = (unsent: Unsent) =>
  isStale(unsent) || isOutdated(unsent) || (!!unsent.fromPicker && !unsent.lookedAt)

/** The messages that a chat still sends by itself, in order. */
export const queueIn = (entries: readonly Unsent[], roomId: string) =>
  entries.filter(({ room, state }) => room.id === roomId && state !== 'waits')

/**
 * Whether the message can go out without a tap once the phone is online. It can't if an outdated message is before it
 * in the queue, since both will be held. An outdated message that may have arrived already doesn't count.
 */
export function goesByItself(entries: readonly Unsent[], unsent: Unsent) {
  const queue = queueIn(entries, unsent.room.id)
  const place = queue.findIndex((each) => codeOf(each) === codeOf(unsent))
  if (place < 0 || isOutdated(unsent)) return false
  return !queue.slice(0, place).some((each) => isOutdated(each) && !each.tried)
}

/**
 * Marks in the unsent messages that their chat has made progress, if `isMoving` is true for the chat. `pictures` means
 * that a picture or an upload made the progress, which counts less for other messages. A message that has waited stays
 * so.
 */
export const withProgress = (
  entries: readonly Unsent[],
  isMoving: (roomId: string) => boolean,
  pictures: boolean,
): Unsent[] =>
  entries.map((unsent) => {
    const isWords = pictures && unsent.outgoing.msgType !== 'Picture'
    const isLate = isStale(unsent) && (!isWords || idleTime(unsent) >= A_MINUTE)
    if (!isMoving(unsent.room.id) || isLate) return unsent
    return { ...unsent, [isWords ? 'uploadedAt' : 'movedAt']: Date.now() }
  })

/**
 * Holds a message, so that it goes out only by a tap. So do those behind it in the queue, unless it is held `alone`.
 */
export function withHeld(entries: readonly Unsent[], unsent: Unsent, reason?: string, alone = false) {
  const heldBy = codeOf(unsent)
  const queue = queueIn(entries, unsent.room.id)
  const place = queue.findIndex((each) => codeOf(each) === heldBy)
  const group = place < 0 ? [] : queue.slice(place, alone ? place + 1 : undefined)
  return entries.map((each): Unsent =>
    group.includes(each) ? { ...each, state: 'waits', heldBy, reason } : each,
  )
}

/** The messages that one tap sends again: those that were held together, or all that the chat sends by itself. */
export function sentTogether(entries: readonly Unsent[], unsent: Unsent) {
  const groupOf = (each: Unsent) => each.state === 'waits' && (each.heldBy ?? codeOf(each))
  return entries.filter((each) => each.room.id === unsent.room.id && groupOf(each) === groupOf(unsent))
}

/** The state of a chat, which is checked before messages that have waited go out. */
export interface ChatState {
  /** At least the messages that have come since the unsent one was written. */
  messages: readonly ImMessage[]
  /** Whether this phone has sent a message. */
  isFromHere: (message: ImMessage) => boolean
  inquiryId?: string
  isDead?: boolean
  room?: RoomReply
}

/** Whether a message is from the patient or a colleague, in whatever form. */
const isOfOthers = (message: ImMessage) => !!message.senderRole && !isOwn(message)

/**
 * Whether a person has sent the message. Messages that the server writes in the doctor's name have no code and no
 * quote.
 */
export const isSentByPerson = ({ messageCode, referenceMessageId }: ImMessage) =>
  !!(messageCode || referenceMessageId)

/**
 * Why the message must not go out by itself, as the doctor reads it; undefined if it may. Its text may no longer fit
 * after new messages, in another inquiry or after a long wait.
 */
export function objectionTo(unsent: Unsent, { messages, isFromHere, inquiryId, isDead, room }: ChatState) {
  const { after = 0, seen = after, tradeId } = unsent
  if (isDead) return '患者已去世'
  const barrier = room && barrierIn(room)
  if (barrier) return barrier === 'moved' ? `患者已转到${room.bindTeamName ?? '其他'}团队` : '患者已离开团队'
  // New messages count only if this one has waited. A message that was just picked goes out all the same, as a typed
  // one does.
  const news = isStale(unsent) ? messages : []
  const unseen = news.filter((message) => isShown(message) && (message.createTimestamps ?? 0) > seen)
  if (unseen.some(isOfOthers)) return '聊天里有了新消息，请确认后重发'
  if (unseen.some((message) => isOwn(message) && isSentByPerson(message) && !isFromHere(message)))
    return '您在别处又发了消息，请确认后重发'
  const mayHaveChanged = isOutdated(unsent) || (tradeId && tradeId !== inquiryId)
  return mayHaveChanged ? '情况可能有变，请确认后重发' : undefined
}
