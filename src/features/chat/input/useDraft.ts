import { reactive, ref } from 'vue'
import { storage } from '@/common/storage'
import { onPageReturn } from '@/runtime/page'
import type { Room } from '../room/useRoom'
import { mentionWords, type Member } from './compose'
import { withoutBrokenNames } from './mentions'

const keysOf = (patientId: string, teamId: string) => {
  const key = `im-${patientId}-${teamId}` as const
  return [key, `picked-${key}`, `removed-${key}`] as const
}

/** What is being typed, with the colleagues that it mentions. It is stored with every change. */
export function useDraft({ patientId = '', teamId }: Room) {
  const [key, pickedKey, removedKey] = keysOf(patientId, teamId)
  const text = ref('')
  let picked: Member[] = []
  let removed: string | undefined

  function read() {
    text.value = storage.get(key) ?? ''
    picked = storage.get(pickedKey) ?? []
    removed = storage.get(removedKey)
  }

  /** Whoever empties the box starts over; but a name that was the whole text may still be meant. */
  function write(next: string, members = picked, startsOver = !next.trim()) {
    const isLeft = (member: Member) => next.includes(mentionWords([member]))
    const gone = mentionWords(picked.filter((member) => !isLeft(member)))
    removed = startsOver ? undefined : gone || removed
    text.value = next
    picked = members.filter(isLeft)
    storage.set(key, next || undefined)
    storage.set(pickedKey, picked.length ? picked : undefined)
    storage.set(removedKey, removed)
  }

  read()
  if (!text.value) write('')
  // The same chat may have been open above this one.
  onPageReturn(read)

  return reactive({
    text,
    write,

    /** Writes what was typed, with each mention whole. Gives the position of the cursor if it has to move. */
    edit(next: string, cursor: number) {
      const kept = withoutBrokenNames(text.value, next, cursor, picked)
      write(kept?.text ?? next, picked, !kept && !next.trim())
      return kept?.cursor
    },

    /** Puts the members in place of the "@" before `cursor`, and gives the position after them. */
    mention(members: Member[], cursor: number) {
      const before = text.value.slice(0, cursor - 1) + mentionWords(members)
      write(before + text.value.slice(cursor), [...picked, ...members])
      return before.length
    },

    /** Takes it along to the patient's chat with another team, unless something is written there. */
    moveTo(otherTeamId: string) {
      const [there, pickedThere, removedThere] = keysOf(patientId, otherTeamId)
      if (!text.value || storage.get(there)) return
      storage.set(there, text.value)
      storage.set(pickedThere, picked)
      storage.set(removedThere, removed)
      write('')
    },

    /** All that stands in the box. */
    read: () => ({ text: text.value, picked, removed }),
  })
}
