import { mentionWords, textMessage, type Member } from './compose'

export interface Draft {
  text: string
  /** The colleagues chosen for its mentions. */
  picked: Member[]
  /** The mentions that were taken out of it again. */
  removed?: string
}

/**
 * A chosen name goes or stays as a whole: half of one would address nobody, and the note would go to the patient.
 * Gives what is left after an edit that reached into names, or undefined if they are all whole. `cursor` is where
 * the edit ended.
 */
export function withoutBrokenNames(before: string, after: string, cursor: number, picked: readonly Member[]) {
  const end = Math.max(0, before.length - (after.length - cursor))
  let start = 0
  while (start < Math.min(end, cursor) && before[start] === after[start]) start++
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
 * Why a text that would go to the patient may have been meant for a colleague. Before the colleagues are known, an
 * "@" may still name one.
 */
export function doubtAbout({ text, picked, removed }: Draft, colleagues?: readonly Member[]) {
  if (textMessage(text, colleagues ?? [], picked).receiveUserId) return undefined
  if (/[@＠]/.test(text)) return colleagues && '“@”后面不是团队成员'
  return removed && `“${removed}”已删除`
}
