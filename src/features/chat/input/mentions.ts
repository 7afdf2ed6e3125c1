import type { ImMessage } from '../api'
import { isMe, isSentByPerson } from '../messages/context'
import { AT, departedMentions, mentionWords, textMessage, type Member } from './compose'

export interface Draft {
  text: string
  /** The colleagues whom the doctor has picked to mention in the text. */
  picked: Member[]
  /** The mentions that the doctor has deleted from the text. */
  removed?: string
  /** The message that the text answers. */
  quoted?: ImMessage
  /** The time of the newest message that the chat showed when the doctor began the text. */
  begunAt?: number
  /** The inquiry during which the text was typed. */
  inquiryId?: string
}

/**
 * The part of a text that an edit has replaced: from `start` to `end` in the text `before`. `cursor` is where the edit
 * ended.
 */
export function replacedPart(before: string, after: string, cursor: number) {
  const end = Math.max(0, before.length - (after.length - cursor))
  let start = 0
  while (start < Math.min(end, cursor) && before[start] === after[start]) start++
  return { start, end }
}

/**
 * Deletes a picked name as a whole if an edit has reached into it: half a name would mention nobody, and the note would
 * go to the patient. Gives the remaining text, or undefined if all names are whole. `cursor` is where the edit ended.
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
 * The reason why a text may not reach the colleagues for whom it was meant, such as that one has left the team;
 * undefined if there is no doubt. Until the colleagues have loaded, an "@" counts as a mention.
 */
export function mentionDoubt({ text, picked, removed }: Draft, colleagues?: readonly Member[]) {
  if (AT.test(text)) {
    if (!colleagues) return undefined
    const gone = departedMentions(picked, text, colleagues)
    if (gone.length) return `${gone.map(({ name }) => name).join('、')}不在团队`
    return textMessage(text, colleagues, picked).receiveUserId ? undefined : '“@”后面不是团队成员'
  }
  return removed && `“${removed}”已删除`
}

/** Whether a message is a note, which goes to colleagues and which no patient can read. */
export const isNote = (message?: ImMessage) => message?.msgType === 'Transfer'

/**
 * Whether a person has written the message in the chat. Cards, accepted suggestions and messages to many patients don't
 * count.
 */
const isSaid = (message: ImMessage) =>
  isSentByPerson(message) && ['Text', 'Voice', 'Picture', 'Remind'].includes(message.msgType ?? '')

/**
 * The notes since this doctor last wrote to the patient, newest first. The doctor's next text may be an answer to them,
 * even if it mentions nobody.
 */
export function notesAbove(messages: readonly ImMessage[], ownId?: string) {
  const said = messages
    .filter((message) => isNote(message) || (message.senderUserId === ownId && isSaid(message)))
    .sort((a, b) => (a.createTimestamps ?? 0) - (b.createTimestamps ?? 0))
  return said.slice(said.findLastIndex((message) => !isNote(message)) + 1).reverse()
}

/** Identifies a member: the user id, or the name if there is no id. */
export const memberKey = ({ value, name }: Member) => value || name

/**
 * The colleagues whom an answer to a note can reach: its writer and its receivers, except those who have left the team.
 * If the note has only a name that two colleagues share, there is a group for each of the two.
 */
export function partnersOf(note: ImMessage, colleagues?: readonly Member[]): Member[][] {
  const { senderUserId: userId, senderName: name, receiveUserList = [] } = note
  let groups: Member[][] = [[]]
  for (const person of [{ userId, name }, ...receiveUserList]) {
    const { userId: value = '', name = '' } = person
    const known = colleagues ?? (isMe(person) ? [] : [{ value, name }])
    const isThisPerson = (member: Member) => (value ? member.value === value : member.name === name)
    const members = known.filter((member) => member.name && isThisPerson(member))
    if (!members.length) continue
    groups = groups.flatMap((group) =>
      members.map((member) => [...group.filter((other) => memberKey(other) !== memberKey(member)), member]),
    )
  }
  return groups
}
