import { computed, reactive, ref, watch } from 'vue'
import { getGuid } from '@/common/guid'
import { storage } from '@/common/storage'
import { onPageReturn } from '@/runtime/page'
import type { ImMessage, OutgoingMessage } from '../api'
import { useChat } from '../room/useChat'
import { echoesQuote } from '../room/useSending'
import type { SentText } from './api'
import { mentionWords, quoting, textMessage, type Member } from './compose'

export type Draft = ReturnType<typeof useDraft>

/**
 * By chat, for its page can close and open anew before the reply: the texts that were sent and that the server is
 * not known to have, oldest first. The box begins with them.
 */
const unanswered = reactive(new Map<string, SentText[]>())
const underWay = reactive(new Set<string>())

const joined = (texts: readonly SentText[]) => texts.map(({ text }) => text).join('')

/** The text in the box. It is stored with every change, and each part stays until the server has it. */
export function useDraft() {
  const chat = useChat()
  const { room } = chat
  const key = `im-${room.patientId ?? ''}-${room.teamId}` as const
  const sentKey = `sent-${key}` as const
  unanswered.set(key, storage.get(sentKey) ?? [])
  const stored = () => storage.get(key) ?? ''
  const text = ref(stored())
  let picked: Member[] = []

  function keepSent(texts: SentText[]) {
    unanswered.set(key, texts)
    storage.set(sentKey, texts.length ? texts : undefined)
  }

  /** What was changed since counts as a new text. */
  function sent() {
    const texts = unanswered.get(key) ?? []
    const box = stored()
    return texts.filter((_, index) => box.startsWith(joined(texts.slice(0, index + 1))))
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
    if (unanswered.get(key)?.length) keepSent(sent())
  }

  /** Puts the members in place of the "@" before `cursor`, and gives the position after them. */
  function mention(members: Member[], cursor: number) {
    const before = text.value.slice(0, cursor - 1) + mentionWords(members)
    picked.push(...members)
    write(before + text.value.slice(cursor))
    return before.length
  }

  const outgoingOf = ({ text, messageCode, replyId }: SentText) => ({
    ...textMessage(text, room.colleagues.data || picked, picked),
    ...quoting(replyId),
    messageCode,
  })

  /** The server has it. What was typed behind it stays. */
  function takeOut(message: ImMessage | OutgoingMessage) {
    const [first, ...later] = sent()
    if (!first) return
    const isEcho = 'id' in message && echoesQuote(message, outgoingOf(first))
    if (first.messageCode !== message.messageCode && !isEcho) return
    const rest = stored().slice(first.text.length)
    storage.set(key, rest.trim() ? rest : undefined)
    keepSent(later)
  }

  /** One after the other, so that they arrive in order. The reply may come when the page has closed. */
  async function deliver(): Promise<void> {
    const [next, ...later] = sent()
    if (!next || underWay.has(key)) return
    // Again as it was, also when the chat was closed meanwhile and knows of no quote.
    const quote = { replyId: chat.quoted?.id, ...next }
    keepSent([quote, ...later])
    const outgoing = outgoingOf(quote)
    underWay.add(key)
    if (!(await chat.send(outgoing).finally(() => underWay.delete(key)))) return
    takeOut(outgoing)
    return deliver()
  }

  /** A text that failed may have arrived: it goes again as it was, and what was typed behind it goes after it. */
  function send() {
    const texts = sent()
    const fresh = stored().slice(joined(texts).length)
    if (fresh.trim()) keepSent([...texts, { text: fresh, messageCode: getGuid() }])
    else if (!texts.length) write('')
    return deliver()
  }

  chat.onArrived(takeOut)
  onPageReturn(readBox)
  watch([() => unanswered.get(key), isComposing], readBox, { flush: 'sync' })

  return reactive({
    text,
    noteComposing: (on: boolean) => void (isComposing.value = on),
    sending: computed(() => underWay.has(key) && text.value === joined(unanswered.get(key) ?? [])),
    write,
    mention,
    send,
  })
}
