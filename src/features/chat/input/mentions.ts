import type { ImMessage } from '../api'
import { isMe } from '../messages/context'
import { isSentByPerson } from '../outbox/waiting'
import { AT, goneAmong, mentionWords, textMessage, type Member } from './compose'

export interface Draft {
  text: string
  /** The colleagues chosen for its mentions. */
  picked: Member[]
  /** The mentions that were taken out of it again. */
  removed?: string
  /** What it answers. */
  quoted?: ImMessage
  /** In which inquiry it was typed. */
  inquiryId?: string
}

/** What an edit that ended at `cursor` has replaced: the text before it, from `start` to `end`. */
export function replacedPart(before: string, after: string, cursor: number) {
  const end = Math.max(0, before.length - (after.length - cursor))
  let start = 0
  while (start < Math.min(end, cursor) && before[start] === after[start]) start++
  return { start, end }
}

/**
 * A chosen name goes or stays as a whole: half of one would address nobody, and the note would go to the patient.
 * Gives what is left after an edit that reached into names, or undefined if they are all whole. `cursor` is where
 * the edit ended.
 */
export function withoutBrokenNames(before: string, after: string, cursor: number, picked: readonly Member[]) {
  const { start, end } = replacedPart(before, after, cursor)
  let [from, to] = [start, end]
  for (const word of picked.map((member) => mentionWords([member])))
    for (let at = before.indexOf(word); at >= 0; at = before.indexOf(word, at + 1))
      if (start < at + word.length && end > at) {
        from = Math.min(from, at)
        to = Math.max(to, at + word.length)
      }
  if (from === start && to === end) return undefined
  const left = before.slice(0, from) + after.slice(start, cursor)
  return { text: left + before.slice(to), cursor: left.length }
}

/**
 * What makes it doubtful whether a text reaches only those for whom it was meant. Before the colleagues are known, an "@"
 * may still name one.
 */
export function doubtAbout({ text, picked, removed }: Draft, colleagues?: readonly Member[]) {
  if (AT.test(text)) {
    if (!colleagues) return undefined
    const gone = goneAmong(picked, text, colleagues)
    if (gone.length) return `${gone.map(({ name }) => name).join('、')}不在团队`
    return textMessage(text, colleagues, picked).receiveUserId ? undefined : '“@”后面不是团队成员'
  }
  return removed && `“${removed}”已删除`
}

/** A message to colleagues, which no patient can read. */
export const isNote = (message?: ImMessage) => message?.msgType === 'Transfer'

/** Nobody asks for whom a card is, an accepted suggestion or what goes to many patients. */
const isSaid = (message: ImMessage) =>
  isSentByPerson(message) && ['Text', 'Voice', 'Picture', 'Remind'].includes(message.msgType ?? '')

/**
 * What colleagues, a doctor among them or not, have written to each other since he last wrote to the patient, newest first.
 * His next words may go on with that, though they name nobody.
 */
export function notesAbove(messages: readonly ImMessage[], ownId?: string) {
  const said = messages
    .filter((message) => isNote(message) || (message.senderUserId === ownId && isSaid(message)))
    .sort((a, b) => (a.createTimestamps ?? 0) - (b.createTimestamps ?? 0))
  return said.slice(said.findLastIndex((message) => !isNote(message)) + 1).reverse()
}

/** By what two members are told apart, even where only their names are known. */
export const memberKey = ({ value, name }: Member) => value || name

/**
 * Whom an answer to a note can reach: who wrote it and who got it. Whoever has left the team is none of them. Of two
 * colleagues whose name stands there alone, either may be meant, which gives two groups.
 */
export function partnersOf(note: ImMessage, colleagues?: readonly Member[]): Member[][] {
  const { senderUserId: userId, senderName: name, receiveUserList = [] } = note
  let groups: Member[][] = [[]]
  for (const person of [{ userId, name }, ...receiveUserList]) {
    const { userId: value = '', name = '' } = person
    const known = colleagues ?? (isMe(person) ? [] : [{ value, name }])
    const isMeant = (member: Member) => (value ? member.value === value : member.name === name)
    const meant = known.filter((member) => member.name && isMeant(member))
    if (!meant.length) continue
    groups = groups.flatMap((group) =>
      meant.map((member) => [...group.filter((other) => memberKey(other) !== memberKey(member)), member]),
    )
  }
  return groups
}
