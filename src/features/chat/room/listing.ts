import type { ImMessage } from '../api'
import { LISTED_SCENES } from '../kinds'

const TIME_LINE_GAP_MS = 600_000

/** Whether a live message belongs in the list, or is only a signal. */
export const isShown = ({ msgType, messageScene }: ImMessage) =>
  msgType !== 'CommentInvite' && LISTED_SCENES.some((scene) => scene === messageScene)

/** Adds messages to the rows of a list, each in its place in time. */
export function merged(rows: ImMessage[], messages: readonly ImMessage[]): ImMessage[] {
  if (!messages.length) return rows
  // The new messages are appended first. In the usual case, a single newest message, no row has to be moved after that.
  const all = rows.concat(messages)
  for (const [count, message] of messages.entries()) {
    const sentAt = message.createTimestamps ?? Infinity
    let place = rows.length + count
    while (place > 0 && (all[place - 1]?.createTimestamps ?? 0) > sentAt) place--
    all.copyWithin(place + 1, place, rows.length + count)[place] = message
  }
  return all
}

/** Whether the time between two neighbouring messages is long enough for the later one to show its time. */
export const isAfterGap = ({ createTimestamps = NaN }: ImMessage, previous: ImMessage) =>
  createTimestamps - (previous.createTimestamps ?? NaN) >= TIME_LINE_GAP_MS
