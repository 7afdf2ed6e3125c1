import { reactive, ref } from 'vue'
import { storage } from '@/common/storage'
import { onPageReturn } from '@/runtime/page'
import type { Room } from '../room/useRoom'
import { mentionWords, type Member } from './compose'

/** What is being typed, with the colleagues that it mentions. It is stored with every change. */
export function useDraft({ patientId = '', teamId }: Room) {
  const key = `im-${patientId}-${teamId}` as const
  const pickedKey = `picked-${key}` as const
  const text = ref('')
  let picked: Member[] = []

  function read() {
    text.value = storage.get(key) ?? ''
    picked = storage.get(pickedKey) ?? []
  }

  function write(next: string, members = picked) {
    text.value = next
    picked = members.filter((member) => next.includes(mentionWords([member])))
    storage.set(key, next || undefined)
    storage.set(pickedKey, picked.length ? picked : undefined)
  }

  read()
  // The same chat may have been open above this one.
  onPageReturn(read)

  return reactive({
    text,
    write,

    /** Puts the members in place of the "@" before `cursor`, and gives the position after them. */
    mention(members: Member[], cursor: number) {
      const before = text.value.slice(0, cursor - 1) + mentionWords(members)
      write(before + text.value.slice(cursor), [...picked, ...members])
      return before.length
    },

    /** Empties the box. */
    take() {
      const typed = { text: text.value, picked }
      write('')
      return typed
    },
  })
}
