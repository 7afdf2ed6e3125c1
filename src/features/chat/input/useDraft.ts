import { computed, reactive, shallowRef, watch } from 'vue'
import { storage } from '@/common/storage'
import { onPageReturn } from '@/runtime/page'
import type { ImMessage } from '../api'
import type { Room } from '../room/useRoom'
import { mentionWords, type Member } from './compose'
import { withoutBrokenNames, type Draft } from './mentions'

const keysOf = (patientId: string, teamId: string) => {
  const key = `im-${patientId}-${teamId}` as const
  return [key, `about-${key}`] as const
}

const EMPTY: Draft = { text: '', picked: [] }

/**
 * The draft of a chat: the text, the colleagues that it mentions and the message that it answers. It is stored with
 * every change, until it is sent or the patient's next inquiry begins.
 */
export function useDraft(
  { patientId = '', teamId }: Room,
  inquiryId: () => string | undefined,
  newestTime: () => number,
) {
  const [key, aboutKey] = keysOf(patientId, teamId)
  const draft = shallowRef(EMPTY)

  function read() {
    const text = storage.get(key) ?? ''
    // A draft that has only a quote is not stored. So if there is no text, the quote on the screen stays.
    if (text || draft.value.text) draft.value = { ...EMPTY, ...storage.get(aboutKey), text }
  }

  function put(next: Draft) {
    draft.value = next
    const { text, ...about } = next
    storage.set(key, text || undefined)
    storage.set(aboutKey, text ? about : undefined)
  }

  /**
   * Changes the text, and remembers the mentions that were deleted from it. An emptied text box forgets them, unless
   * the deleted mention was the whole text: the next text may still be meant for that colleague.
   */
  function setText(text: string, members = draft.value.picked, startsOver = !text.trim()) {
    const { picked, removed } = draft.value
    const isLeft = (member: Member) => text.includes(mentionWords([member]))
    const gone = mentionWords(picked.filter((member) => !isLeft(member)))
    put({
      ...draft.value,
      text,
      picked: members.filter(isLeft),
      removed: startsOver ? undefined : gone || removed,
      begunAt: draft.value.text ? draft.value.begunAt : newestTime(),
      inquiryId: inquiryId(),
    })
  }

  read()
  // The draft is read again when the doctor returns to this page. The same chat may have been open on a page above,
  // which has changed the draft.
  onPageReturn(read)
  watch(inquiryId, (id) => {
    read()
    const { text, inquiryId: earlier = id } = draft.value
    if (id && text) put(earlier === id ? { ...draft.value, inquiryId: id } : EMPTY)
  })

  return reactive({
    text: computed(() => draft.value.text),
    quoted: computed({
      get: () => draft.value.quoted,
      set: (quoted?: ImMessage) => put({ ...draft.value, quoted }),
    }),
    setText,

    /**
     * Takes the text after an edit by the doctor. If the edit has cut into a mention, the whole mention is deleted, and
     * the cursor's new position is returned.
     */
    edit(next: string, cursor: number) {
      const { text, picked } = draft.value
      const kept = withoutBrokenNames(text, next, cursor, picked)
      setText(kept?.text ?? next, picked, !kept && !next.trim())
      return kept?.cursor
    },

    /** Puts the members in place of the "@" before `cursor`, and gives the position after them. */
    mention(members: Member[], cursor: number) {
      const { text, picked } = draft.value
      const before = text.slice(0, cursor - 1) + mentionWords(members)
      setText(before + text.slice(cursor), [...picked, ...members])
      return before.length
    },

    /**
     * Moves the draft to the patient's chat with another team, unless there is one already. A draft with a quote stays
     * here.
     */
    moveTo(otherTeamId: string) {
      const [there, aboutThere] = keysOf(patientId, otherTeamId)
      const { text, picked, removed, begunAt, quoted } = draft.value
      if (!text || quoted || storage.get(there)) return
      storage.set(there, text)
      storage.set(aboutThere, { picked, removed, begunAt })
      put(EMPTY)
    },

    /** The whole draft. */
    read: () => draft.value,
  })
}
