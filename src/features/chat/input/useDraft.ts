import { computed, reactive, ref } from 'vue'
import { getUserId } from '@/common/signIn'
import { storage } from '@/common/storage'
import { onPageReturn } from '@/runtime/page'
import type { OutgoingMessage } from '../api'
import { useChat } from '../room/useChat'
import { mentionWords, quoting, textMessage, type Member } from './compose'

export type Draft = ReturnType<typeof useDraft>

/** The text in the box. It is stored with every change, and stays until the server has it. */
export function useDraft() {
  const chat = useChat()
  const { room } = chat
  const key = `im-${room.patientId ?? ''}-${room.teamId}` as const
  const text = ref(storage.get(key) ?? '')
  const colleagues = computed(() => room.teamUsers.filter(({ value }) => value !== getUserId()))
  let picked: Member[] = []

  function write(next: string) {
    text.value = next
    picked = picked.filter((member) => next.includes(mentionWords([member])))
    storage.set(key, next || undefined)
  }

  /** Puts the members in place of the "@" before `cursor`, and gives the position after them. */
  function mention(members: Member[], cursor: number) {
    const before = text.value.slice(0, cursor - 1) + mentionWords(members)
    picked.push(...members)
    write(before + text.value.slice(cursor))
    return before.length
  }

  const typedAs = new WeakMap<OutgoingMessage, string>()
  const underWay = reactive(new Set<string>())

  /** It asks the storage, because the same chat may have been opened again and written in meanwhile. */
  function clearIfSent(outgoing: OutgoingMessage) {
    const sent = typedAs.get(outgoing)
    if (typedAs.delete(outgoing) && sent === (storage.get(key) ?? text.value)) write('')
  }

  async function send() {
    const typed = text.value
    if (!typed.trim()) return write('')
    if (underWay.has(typed)) return
    const outgoing = { ...textMessage(typed, colleagues.value, picked), ...quoting(chat.quoted) }
    typedAs.set(outgoing, typed)
    underWay.add(typed)
    // The reply may come when the page has closed and hears nothing more.
    if (await chat.send(outgoing).finally(() => underWay.delete(typed))) clearIfSent(outgoing)
  }

  chat.onAccepted(clearIfSent)
  onPageReturn(() => (text.value = storage.get(key) ?? ''))

  return reactive({
    text,
    colleagues,
    sending: computed(() => underWay.has(text.value)),
    write,
    mention,
    send,
  })
}
