import { computed, shallowRef } from 'vue'
import { getUserId } from '@/common/signIn'
import { useScreen } from '@/composables/useScreen'
import { usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import type { ImMessage, OutgoingMessage } from '../api'
import { AT, mentionWords, quoting, textMessage, type Member } from '../input/compose'
import { doubtAbout, isNote, partnersOf, type Draft } from '../input/mentions'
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

  /** An answer to a note: the patient must not read the question, and maybe not the answer. */
  async function chooseReaders(typed: Draft, note: ImMessage, colleagues?: Member[]) {
    const partners = partnersOf(note, getUserId(), colleagues)
    const toPartners = `发给${partners.map(({ name }) => name).join('、')}`
    const labels = [...(partners.length ? [toPartners] : []), '发给患者']
    const title = '引用的是给同事的消息，患者看不到。这条发给谁？'
    const choice = await screen.choose({ title, labels })
    if (choice === undefined) return undefined
    if (labels[choice] !== toPartners) return { typed }
    return { typed: { text: `${mentionWords(partners)} ${typed.text}`, picked: partners }, quoted: note }
  }

  /** Whom a text is for, asked where only its doctor knows. Undefined if he goes back to it. */
  async function chosenReaders(typed: Draft, question?: ImMessage, colleagues?: Member[]) {
    const isMeant = { typed, quoted: question }
    if (!room.patientChat) return isMeant
    const mayReachColleagues = colleagues
      ? textMessage(typed.text, colleagues, typed.picked).receiveUserId
      : AT.test(typed.text)
    if (question && isNote(question) && !mayReachColleagues) return chooseReaders(typed, question, colleagues)
    const doubt = doubtAbout(typed, colleagues)
    if (!doubt) return isMeant
    const modal = mayReachColleagues
      ? { content: `${doubt}，不会收到这条消息`, confirmText: '仍然发送' }
      : { content: `${doubt}，这条消息会发给患者${room.record?.patientName ?? ''}`, confirmText: '发给患者' }
    return (await screen.ask({ ...modal, cancelText: '返回修改' })) ? isMeant : undefined
  }

  /** A typed text as it is to go out. What names colleagues waits in the outbox until they are known. */
  async function addressed(draft: Draft, question?: ImMessage) {
    const colleagues = room.colleagues.data || undefined
    const readers = await chosenReaders(draft, question, colleagues)
    if (!readers) return undefined
    const { text, picked } = readers.typed
    return {
      outgoing: textMessage(text, colleagues ?? [], picked),
      typed: { text, picked },
      quoted: readers.quoted,
      needsColleagues: !colleagues && AT.test(text),
    }
  }

  async function sendText() {
    if (!pageTextsFit(page)) return
    if (!draft.text.trim()) return draft.write('')
    const message = await addressed(draft.read(), quoted.value)
    if (!message) return
    draft.write('')
    if (!message.quoted) quoted.value = undefined
    const { outgoing, typed, needsColleagues } = message
    void reply(outgoing, { typed, needsColleagues })
  }

  /** Whether what can't be addressed to colleagues may go out, though a note to them is quoted. */
  async function mayGoToPatient() {
    if (!room.patientChat || !isNote(quoted.value)) return true
    const title = '引用的是给同事的消息，患者看不到。这条会不带引用发出'
    const isMeant = (await screen.choose({ title, labels: ['发给患者'] })) === 0
    if (isMeant) quoted.value = undefined
    return isMeant
  }

  const unsent = computed(() => (room.record ? unsentIn(room.record.id) : []))

  /** What goes out again with a tap at one of them. An answer to a withdrawn question goes only without the quote. */
  const sentWith = (one: Unsent) =>
    goingWith(unsent.value, one).filter(({ outgoing }) => !messages.isWithdrawn(outgoing.replyId))

  /** Whom the text mentions may be known by now. Undefined if the doctor wants to change it. */
  async function readdressed({ typed, needsColleagues, outgoing, quoted: question }: Unsent) {
    if (!typed || !needsColleagues || !room.colleagues.data) return {}
    const message = await addressed(typed, question)
    return (
      message && {
        ...message,
        outgoing: { ...outgoing, ...message.outgoing, ...quoting(message.quoted?.id) },
      }
    )
  }

  /** On a tap, which counts for what is on screen. */
  async function sendAgain(one: Unsent) {
    if (messages.hasNewer) return onSend()
    const now = { tradeId: order.trade?.id, seen: messages.rows.at(-1)?.createTimestamps ?? 0 }
    const again = new Map<Unsent, Partial<Unsent>>()
    for (const each of sentWith(one)) {
      const changes = await readdressed(each)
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
    mayGoToPatient,
    /** Sends what stands in the box. */
    sendText,
    sendAgain,
  }
}
