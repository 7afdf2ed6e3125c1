import type { ImMessage } from '../api'
import { MESSAGE_SCENES } from '../kinds'

const TIME_LINE_GAP_MS = 600_000

/** Whether a live message belongs in the list, or is only a signal. */
export const isShown = ({ msgType, messageScene }: ImMessage) =>
  msgType !== 'CommentInvite' && MESSAGE_SCENES.some((scene) => scene === messageScene)

/** The rows with those messages that they lack, each in its place in time. */
export function merged(rows: ImMessage[], messages: readonly ImMessage[]): ImMessage[] {
  const all = [...rows]
  for (const message of messages) {
    if (all.some(({ id }) => id === message.id)) continue
    const sentAt = message.createTimestamps ?? Infinity
    const after = all.findLastIndex(({ createTimestamps = 0 }) => createTimestamps <= sentAt)
    all.splice(after + 1, 0, message)
  }
  return all.length === rows.length ? rows : all
}

/** The rows without a withdrawn message, and with the quotes of it marked. */
export const withdrawn = (rows: readonly ImMessage[], id: string) =>
  rows
    .filter((row) => row.id !== id)
    .map((row) => (row.referenceMessageId === id ? { ...row, referenceMessageDeleted: true } : row))

/** Whether so much time lies between two neighbours that the later one shows its time. */
export const isAfterGap = ({ createTimestamps = NaN }: ImMessage, previous: ImMessage) =>
  createTimestamps - (previous.createTimestamps ?? NaN) >= TIME_LINE_GAP_MS
