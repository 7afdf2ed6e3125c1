import { computed, reactive, ref, watch } from 'vue'
import { storage } from '@/common/storage'
import { onPageReturn } from '@/runtime/page'
import type { OutgoingMessage } from '../api'
import { useChat } from '../room/useChat'
import { mentionWords, quoting, textMessage, type Member } from './compose'

export type Draft = ReturnType<typeof useDraft>

/**
 * By chat, for its page can close and open anew before the reply: the texts that were sent and that the server is
 * not known to have, oldest first. The box begins with them.
 */
const unanswered = reactive(new Map<string, string[]>())
const underWay = reactive(new Set<string>())

/** The text in the box. It is stored with every change, and each part stays until the server has it. */
export function useDraft() {
  const chat = useChat()
  const { room } = chat
  const key = `im-${room.patientId ?? ''}-${room.teamId}` as const
  const stored = () => storage.get(key) ?? ''
  const text = ref(stored())
  let picked: Member[] = []

  /** What was changed since counts as a new text. */
  function sent() {
    const texts = unanswered.get(key) ?? []
    const box = stored()
    return texts.filter((_, index) => box.startsWith(texts.slice(0, index + 1).join('')))
  }

  /**
   * Has arrived, but stays in the field as long as a word is being composed behind it, which the change would
   * break off.
   */
  let lingering = ''
  const isComposing = ref(false)

  function readBox() {
    const left = stored()
    lingering =
      isComposing.value && left && text.value.endsWith(left) ? text.value.slice(0, -left.length) : ''
    text.value = lingering + left
  }

  function write(next: string) {
    text.value = next
    if (!next.startsWith(lingering)) lingering = ''
    picked = picked.filter((member) => next.includes(mentionWords([member])))
    storage.set(key, next.slice(lingering.length) || undefined)
    if (unanswered.get(key)?.length) unanswered.set(key, sent())
  }

  /** Puts the members in place of the "@" before `cursor`, and gives the position after them. */
  function mention(members: Member[], cursor: number) {
    const before = text.value.slice(0, cursor - 1) + mentionWords(members)
    picked.push(...members)
    write(before + text.value.slice(cursor))
    return before.length
  }

  const typedAs = new WeakMap<OutgoingMessage, string>()

  /** The server has it. What was typed behind it stays. */
  function takeOut(outgoing: OutgoingMessage) {
    const typed = typedAs.get(outgoing)
    const [first, ...later] = sent()
    if (!typedAs.delete(outgoing) || !first || typed !== first) return
    const rest = stored().slice(first.length)
    storage.set(key, rest.trim() ? rest : undefined)
    unanswered.set(key, later)
  }

  /** One after the other, so that they arrive in order. The reply may come when the page has closed. */
  async function deliver(): Promise<void> {
    const [typed] = sent()
    if (!typed || underWay.has(key)) return
    const outgoing = {
      ...textMessage(typed, room.colleagues.data || picked, picked),
      ...quoting(chat.quoted),
    }
    typedAs.set(outgoing, typed)
    underWay.add(key)
    if (!(await chat.send(outgoing).finally(() => underWay.delete(key)))) return
    takeOut(outgoing)
    return deliver()
  }

  /** A text that failed may have arrived: it goes again as it was, and what was typed behind it goes after it. */
  function send() {
    const texts = sent()
    const fresh = stored().slice(texts.join('').length)
    if (fresh.trim()) unanswered.set(key, [...texts, fresh])
    else if (!texts.length) write('')
    return deliver()
  }

  chat.onAccepted(takeOut)
  onPageReturn(readBox)
  watch([() => unanswered.get(key), isComposing], readBox, { flush: 'sync' })

  return reactive({
    text,
    noteComposing: (on: boolean) => void (isComposing.value = on),
    sending: computed(() => underWay.has(key) && text.value === unanswered.get(key)?.join('')),
    write,
    mention,
    send,
  })
}
