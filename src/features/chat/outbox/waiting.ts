import type { ImMessage, OutgoingMessage, RoomReply } from '../api'
import { isOwn } from '../messages/context'
import { isShown } from '../room/listing'
import { barrierIn } from '../room/reach'
import type { Unsent } from './api'

// When a message waits.
// - It is on its way from the tap on, as long as things move in its chat, and goes out in order whatever is written
//   meanwhile.
// - It has waited once nothing has moved for a minute by the clock: no line, the phone asleep, the app ended. Then the
//   chat is looked at before it goes by itself. Uploads and pictures move pictures only: the words behind them may no
//   longer fit.
// - What that look or the server objects to is held: it goes only by a tap, and so does what stood behind it. What stood
//   behind a message that was taken out for a change is held, too, so that it doesn't arrive first.

const A_MINUTE = 60_000
const OUTDATED_MS = 5 * A_MINUTE

export const codeOf = ({ outgoing }: Unsent) => outgoing.messageCode

interface Addressed extends Pick<Unsent, 'needsColleagues'> {
  outgoing: OutgoingMessage
}

/** As far as that was known at the tap. */
export const isForColleagues = ({ outgoing, needsColleagues }: Addressed) =>
  !!(needsColleagues || outgoing.receiveUserId?.length)

/** How long ago the latest of these moments was. If it lies ahead, the clock was set back, and nobody knows. */
function timeSince(...moments: number[]) {
  const time = Date.now() - Math.max(...moments)
  return time < -A_MINUTE ? Infinity : time
}

const idleTime = ({ sentAt, movedAt = 0, uploadedAt = 0 }: Unsent) => timeSince(sentAt, movedAt, uploadedAt)

/** Then it goes only by a tap, also while it has not been held yet. */
const isOutdated = (unsent: Unsent) => idleTime(unsent) > OUTDATED_MS

const isStale = ({ sentAt, movedAt = 0, lookedAt = 0 }: Unsent) =>
  timeSince(sentAt, movedAt, lookedAt) >= A_MINUTE

/** What was picked has waited for as long as its list or the album lay open. */
export const hasWaited = (unsent: Unsent) =>
  isStale(unsent) || isOutdated(unsent) || (!!unsent.fromPicker && !unsent.lookedAt)

/** What a chat still sends by itself, in order. */
export const queueIn = (entries: readonly Unsent[], roomId: string) =>
  entries.filter(({ room, state }) => room.id === roomId && state !== 'waits')

/**
 * Whether it can go out without a tap once there is a line. What is outdated will be held with all that stands behind it,
 * unless it turns out to have arrived.
 */
export function goesByItself(entries: readonly Unsent[], unsent: Unsent) {
  const queue = queueIn(entries, unsent.room.id)
  const place = queue.findIndex((each) => codeOf(each) === codeOf(unsent))
  if (place < 0 || isOutdated(unsent)) return false
  return !queue.slice(0, place).some((each) => isOutdated(each) && !each.tried)
}

/**
 * Something has moved in these chats: `pictures`, or what counts for words too. What had waited before is looked at all the
 * same.
 */
export const withActivity = (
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

/** From now on a message goes only by a tap, and with it what stands behind it, unless it is held `alone`. */
export function held(entries: readonly Unsent[], unsent: Unsent, reason?: string, alone = false) {
  const heldBy = codeOf(unsent)
  const queue = queueIn(entries, unsent.room.id)
  const place = queue.findIndex((each) => codeOf(each) === heldBy)
  const group = place < 0 ? [] : queue.slice(place, alone ? place + 1 : undefined)
  return entries.map((each): Unsent =>
    group.includes(each) ? { ...each, state: 'waits', heldBy, reason } : each,
  )
}

/** Those that go out again with one tap: what was held together, or all that a chat sends by itself. */
export function sentTogether(entries: readonly Unsent[], unsent: Unsent) {
  const groupOf = (each: Unsent) => each.state === 'waits' && (each.heldBy ?? codeOf(each))
  return entries.filter((each) => each.room.id === unsent.room.id && groupOf(each) === groupOf(unsent))
}

/** How a chat stands when what has waited in it is to go out. */
export interface ChatState {
  /** At least what has come since the message was written. */
  messages: readonly ImMessage[]
  /** Whether this phone has sent it. */
  isFromHere: (message: ImMessage) => boolean
  inquiryId?: string
  isDead?: boolean
  room?: RoomReply
}

/** Whether the patient or a colleague has written it, or sent it in some other form. */
const isOfOthers = (message: ImMessage) => !!message.senderRole && !isOwn(message)

/** What the server writes in the doctor's name bears no code and quotes nothing. */
export const isSentByPerson = ({ messageCode, referenceMessageId }: ImMessage) =>
  !!(messageCode || referenceMessageId)

/** Why it must not go out by itself. What was right in the lift may be wrong in the next inquiry or the next morning. */
export function objectionTo(unsent: Unsent, { messages, isFromHere, inquiryId, isDead, room }: ChatState) {
  const { after = 0, seen = after, tradeId } = unsent
  if (isDead) return '患者已去世'
  const barrier = room && barrierIn(room)
  if (barrier) return barrier === 'moved' ? `患者已转到${room.bindTeamName ?? '其他'}团队` : '患者已离开团队'
  // What has just been picked goes out whatever is written meanwhile, as any text does.
  const news = isStale(unsent) ? messages : []
  const unseen = news.filter((message) => isShown(message) && (message.createTimestamps ?? 0) > seen)
  if (unseen.some(isOfOthers)) return '聊天里有了新消息，请确认后重发'
  if (unseen.some((message) => isOwn(message) && isSentByPerson(message) && !isFromHere(message)))
    return '您在别处又发了消息，请确认后重发'
  const mayHaveChanged = isOutdated(unsent) || (tradeId && tradeId !== inquiryId)
  return mayHaveChanged ? '情况可能有变，请确认后重发' : undefined
}
