import { computed, shallowRef } from 'vue'
import { useScreen } from '@/composables/useScreen'
import { usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import type { ImMessage, OutgoingMessage } from '../api'
import { mayMentionMore, quoting, textMessage } from '../input/compose'
import { doubtAbout, type Draft } from '../input/mentions'
import { useDraft } from '../input/useDraft'
import type { Unsent } from '../outbox/api'
import { send as putOut, resend, unsentIn, type Sending } from '../outbox/outbox'
import { goingWith } from '../outbox/waiting'
import type { MessageWindow } from './useMessageWindow'
import type { Order } from './useOrder'
import type { Room } from './useRoom'

/** All that the doctor sends into the room. It is complete at the tap; the outbox does the rest. */
export function useSending(room: Room, order: Order, messages: MessageWindow, onSend: () => unknown) {
  const screen = useScreen()
  const draft = useDraft(room)
  const page = usePage()
  const quoted = shallowRef<ImMessage>()

  async function send(outgoing: OutgoingMessage, more: Partial<Sending> = {}) {
    const { record } = room
    if (!record) return false
    void onSend()
    const { id, teamId, patientId, patientName, teamName = '' } = record
    return putOut({
      room: { id, teamId, patientId },
      roomName: patientName || teamName,
      after: messages.rows.at(-1)?.createTimestamps,
      tradeId: order.trade?.id,
      outgoing,
      ...more,
    })
  }

  function reply(outgoing: OutgoingMessage, more?: Partial<Sending>) {
    const question = quoted.value
    quoted.value = undefined
    return send({ ...outgoing, ...quoting(question?.id) }, { ...more, quoted: question })
  }

  /** To be asked before the patient reads what may have been meant for a colleague. */
  function questionAbout(typed: Draft) {
    const doubt = room.patientChat && doubtAbout(typed, room.colleagues.data || undefined)
    if (!doubt) return undefined
    const content = `${doubt}，这条消息会发给患者${room.record?.patientName ?? ''}`
    return { content, confirmText: '发给患者', cancelText: '返回修改' }
  }

  async function sendText() {
    if (!pageTextsFit(page)) return
    const question = questionAbout(draft.read())
    if (question && !(await screen.ask(question))) return
    const typed = draft.take()
    const { text, picked } = typed
    if (!text.trim()) return
    const { data: colleagues } = room.colleagues
    const needsColleagues = !colleagues && mayMentionMore(text, picked)
    void reply(textMessage(text, colleagues || [], picked), { typed, needsColleagues })
  }

  const unsent = computed(() => (room.record ? unsentIn(room.record.id) : []))

  /** What goes out again with a tap at one of them. An answer to a withdrawn question goes only without the quote. */
  const sentWith = (one: Unsent) =>
    goingWith(unsent.value, one).filter(({ outgoing }) => !messages.isWithdrawn(outgoing.replyId))

  /** Whom the text mentions may be known by now. Undefined if the doctor wants to change it. */
  async function addressed({ typed, needsColleagues, outgoing }: Unsent) {
    const { data: colleagues } = room.colleagues
    if (!typed || !needsColleagues || !colleagues) return {}
    const question = questionAbout(typed)
    if (question && !(await screen.ask(question))) return undefined
    const message = textMessage(typed.text, colleagues, typed.picked)
    return { outgoing: { ...outgoing, ...message }, needsColleagues: false }
  }

  /** On a tap, which counts for what is on screen. */
  async function sendAgain(one: Unsent) {
    if (messages.hasNewer) return onSend()
    const now = { tradeId: order.trade?.id, seen: messages.rows.at(-1)?.createTimestamps ?? 0 }
    const again = new Map<Unsent, Partial<Unsent>>()
    for (const each of sentWith(one)) {
      const changes = await addressed(each)
      if (!changes) return
      again.set(each, { ...now, ...changes })
    }
    return resend(again)
  }

  return {
    draft,
    /** The message that the next text is to quote. It is dropped once that is sent, or it is withdrawn. */
    quoted,
    /** What the doctor has sent and the server does not have yet. */
    unsent,
    sentWith,
    /** Resolves true once the server has the message, and false after a failure, which has shown its toast. */
    send,
    /** The same, as an answer to the quoted message if there is one. */
    reply,
    /** Sends what stands in the box. */
    sendText,
    sendAgain,
  }
}
