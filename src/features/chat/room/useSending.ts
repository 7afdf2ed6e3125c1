import { computed, toRef, watch } from 'vue'
import { getUserId } from '@/common/server/session'
import { storage } from '@/common/storage'
import { useScreen } from '@/composables/useScreen'
import { isClosed } from '@/features/orders/stage'
import { usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import type { ImMessage, OutgoingMessage } from '../api'
import { quoting } from '../input/compose'
import { isNote, notesAbove } from '../input/mentions'
import { useDraft } from '../input/useDraft'
import { useRecipients } from '../input/useRecipients'
import type { Unsent } from '../outbox/api'
import { send as putOut, resend, unsentIn, type MessageToSend } from '../outbox/outbox'
import { sentTogether, isForColleagues } from '../outbox/waiting'
import type { MessageWindow } from './useMessageWindow'
import type { Order } from './useCurrentInquiry'
import type { Room } from './useRoom'

/** What is on its way, as a message of the time for which it was written. */
const asWritten = ({ userId, outgoing, after }: Unsent): ImMessage => ({
  id: outgoing.messageCode,
  messageCode: outgoing.messageCode,
  msgType: outgoing.msgType,
  senderUserId: userId,
  receiveUserList: outgoing.receiveUserId?.map((receiver) => ({ userId: receiver })),
  createTimestamps: after,
})

declare module '@/common/storage' {
  interface StorageKeys {
    /** By chat, what colleagues were writing: its doctor has read it, though newer messages may have taken its place. */
    [notes: `notes-about-${string}`]: ImMessage[]
  }
}

/** All that the doctor sends into the room. It is complete at the tap; the outbox does the rest. */
export function useSending(room: Room, order: Order, messages: MessageWindow, onSend: () => unknown) {
  const screen = useScreen()
  // What is typed after an inquiry belongs to the next one, which may not have loaded yet.
  const draft = useDraft(room, () => (isClosed(order.trade) ? undefined : order.trade?.id))
  const page = usePage()
  const unsent = computed(() => (room.record ? unsentIn(room.record.id) : []))
  const notesKey = `notes-about-${room.patientId}-${room.teamId}` as const
  const notes = computed(() => {
    const known = storage.get(notesKey) ?? []
    // What waits for a tap may never go, such as a recording that was not meant for the patient.
    const onItsWay = unsent.value.filter(({ state }) => state !== 'waits').map(asWritten)
    const all = new Map([...known, ...messages.rows, ...onItsWay].map((message) => [message.id, message]))
    return notesAbove([...all.values()], getUserId())
  })
  watch(notes, (now) => {
    const kept = now.map(({ content: _, msgExtData: __, ...readers }) => readers)
    if (room.patientChat) storage.set(notesKey, kept.length ? kept : undefined)
  })
  /** Undefined if there may be more than what shows yet. */
  const readNotes = () =>
    notes.value.length || (messages.opening && !messages.hasNewer) ? notes.value : undefined
  const { addressed, isForPatient } = useRecipients(room, screen, readNotes, messages.isWithdrawn)
  const quoted = toRef(draft, 'quoted')

  async function send(outgoing: OutgoingMessage, more: Partial<MessageToSend> = {}) {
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

  const answersNote = () => room.patientChat && isNote(quoted.value)

  function reply(outgoing: OutgoingMessage, more?: Partial<MessageToSend>) {
    // No patient gets a note. It stays with the answer that is being typed.
    const staysHere = answersNote() && !isForColleagues({ outgoing, ...more })
    const question = staysHere || messages.isWithdrawn(quoted.value?.id) ? undefined : quoted.value
    if (!staysHere) quoted.value = undefined
    return send({ ...outgoing, ...quoting(question?.id) }, { ...more, quoted: question })
  }

  async function sendText() {
    if (!pageTextsFit(page)) return
    if (!draft.text.trim()) return draft.setText('')
    const message = await addressed(draft.read(), quoted.value)
    if (!message) return
    draft.setText('')
    if (!message.quoted) quoted.value = undefined
    const { outgoing, typed, needsColleagues } = message
    void reply(outgoing, { typed, needsColleagues })
  }

  /**
   * Asks before anything but a text goes out while a note is quoted or typed. The patient gets it without the note's quote,
   * which is over with that unless an answer is being typed.
   */
  async function mayGoToPatient() {
    const isMeant = await isForPatient(draft.read(), quoted.value)
    const isOver = answersNote() || messages.isWithdrawn(quoted.value?.id)
    if (isMeant && isOver && !draft.text.trim()) quoted.value = undefined
    return isMeant
  }

  /** What goes out again with a tap at one of them. An answer to a withdrawn question goes only without the quote. */
  const sentWith = (one: Unsent) =>
    sentTogether(unsent.value, one).filter(({ outgoing }) => !messages.isWithdrawn(outgoing.replyId))

  /** Whom the text mentions may be known by now, or have left the team. Undefined if the doctor wants to change it. */
  async function readdressed(one: Unsent) {
    const { typed, outgoing, quoted: question } = one
    if (!typed || !isForColleagues(one) || !room.colleagues.data) return {}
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
    /** Takes it along to the patient's chat with another team, unless it may go on with notes. */
    moveDraft: (teamId: string) => readNotes()?.length === 0 && draft.moveTo(teamId),
    /**
     * The message that the next text is to quote. A withdrawn one is quoted no more, but stays until the doctor has heard of
     * that, and a note still says whom the answer is for.
     */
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
