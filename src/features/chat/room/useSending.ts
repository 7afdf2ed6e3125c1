import { computed, toRef, watch } from 'vue'
import { getGuid } from '@/common/guid'
import { getUserId } from '@/common/server/session'
import { storage } from '@/common/storage'
import { useScreen } from '@/composables/useScreen'
import { unlessEnded } from '@/features/orders/stage'
import { usePage } from '@/runtime/page'
import { pageTextsFit } from '@/runtime/textLimits'
import type { ImMessage, OutgoingMessage } from '../api'
import { quoteFields } from '../input/compose'
import { isNote, notesAbove } from '../input/mentions'
import { useDraft } from '../input/useDraft'
import { useRecipients } from '../input/useRecipients'
import { isOwn } from '../messages/context'
import type { Unsent } from '../outbox/api'
import { isForColleagues, isSameMessage, type SentMessage } from '../outbox/delivery'
import { send as putOut, resend, unsentIn, type MessageToSend } from '../outbox/outbox'
import type { CurrentInquiry } from './useCurrentInquiry'
import type { MessageWindow } from './useMessageWindow'
import type { Room } from './useRoom'

/**
 * An unsent message in the form of a listed one. It gets the time of the newest message that the doctor saw when
 * writing it.
 */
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
    /**
     * The latest notes in a chat. The doctor has read them, though newer messages may have pushed them out of the
     * loaded ones.
     */
    [notes: `notes-about-${string}`]: ImMessage[]
    /**
     * The latest messages to patients that the doctor began before a colleague's note came. An answer to the note may
     * still follow such a message, even after a restart of the app, and must not go to the patient without a question.
     */
    begunBeforeNote: SentMessage[]
  }
}

const REMEMBERED = 50
const begunBeforeNote = () => storage.get('begunBeforeNote') ?? []

interface Sending extends Partial<MessageToSend> {
  /** When the doctor began the message, by the server's clock. Left out if one tap has sent it. */
  begunAt?: number
}

/** Everything that the doctor sends into the room. The message is put together at the tap; the outbox delivers it. */
export function useSending(
  room: Room,
  order: CurrentInquiry,
  messages: MessageWindow,
  onSend: () => unknown,
) {
  const screen = useScreen()
  const newestTime = () => messages.rows.at(-1)?.createTimestamps ?? 0
  /** What is written after an inquiry has ended belongs to the next inquiry, which may not have loaded yet. */
  const inquiryId = () => unlessEnded(order.trade)?.id
  const draft = useDraft(room, inquiryId, newestTime)
  const page = usePage()
  const unsent = computed(() => (room.record ? unsentIn(room.record.id) : []))
  const notesKey = `notes-about-${room.patientId}-${room.teamId}` as const
  const notes = computed(() => {
    const known = storage.get(notesKey) ?? []
    // Messages that wait for a tap are left out. They may never go out, such as a recording that was not for the
    // patient.
    const onItsWay = unsent.value.filter(({ state }) => state !== 'waits').map(asWritten)
    const all = new Map([...known, ...messages.rows, ...onItsWay].map((message) => [message.id, message]))
    const begunBefore = begunBeforeNote()
    const counted = [...all.values()].filter(
      (message) => !begunBefore.some((sent) => isSameMessage(message, sent)),
    )
    return notesAbove(counted, getUserId())
  })
  watch(notes, (now) => {
    const kept = now.map(({ content: _, msgExtData: __, ...readers }) => readers)
    if (room.patientChat) storage.set(notesKey, kept.length ? kept : undefined)
  })
  /** The latest notes. Undefined as long as none is known and the newest messages have not loaded. */
  const readNotes = () =>
    notes.value.length || (messages.opening && !messages.hasNewer) ? notes.value : undefined
  const { addressed, isForPatient } = useRecipients(room, screen, readNotes, messages.isWithdrawn)
  const quoted = toRef(draft, 'quoted')

  async function send(outgoing: OutgoingMessage, { begunAt = Infinity, ...more }: Sending = {}) {
    const { record } = room
    if (!record) return false
    const messageCode = getGuid()
    const cameMeanwhile = notes.value.some((note) => !isOwn(note) && (note.createTimestamps ?? 0) > begunAt)
    if (cameMeanwhile && !isForColleagues({ outgoing, ...more })) {
      const sent = { outgoing: { ...outgoing, messageCode }, after: begunAt, tried: true }
      storage.set('begunBeforeNote', [...begunBeforeNote(), sent].slice(-REMEMBERED))
    }
    void onSend()
    const { id, teamId, patientId, patientName, teamName = '' } = record
    return putOut({
      room: { id, teamId, patientId },
      roomName: patientName || teamName,
      after: messages.rows.at(-1)?.createTimestamps,
      outgoing,
      messageCode,
      ...more,
    })
  }

  const answersNote = () => room.patientChat && isNote(quoted.value)

  function reply(outgoing: OutgoingMessage, more?: Sending) {
    // The patient must not get a note, so the message goes out without the quote. The quote stays in the input bar for
    // the answer that the doctor is typing.
    const staysHere = answersNote() && !isForColleagues({ outgoing, ...more })
    const question = staysHere || messages.isWithdrawn(quoted.value?.id) ? undefined : quoted.value
    if (!staysHere) quoted.value = undefined
    return send({ ...outgoing, ...quoteFields(question?.id) }, { ...more, quoted: question })
  }

  async function sendText() {
    if (!pageTextsFit(page)) return
    if (!draft.text.trim()) return draft.setText('')
    const message = await addressed(draft.read(), quoted.value)
    if (!message) return
    const { begunAt } = draft.read()
    draft.setText('')
    if (!message.quoted) quoted.value = undefined
    const { outgoing, typed, needsColleagues } = message
    void reply(outgoing, { typed, needsColleagues, begunAt })
  }

  /**
   * Whether a message other than a typed text may go to the patient. Asks the doctor if a note is quoted or typed. A
   * quoted note, or a withdrawn message, is then no longer quoted, unless the doctor is typing an answer.
   */
  async function mayGoToPatient() {
    const isAgreed = await isForPatient(draft.read(), quoted.value)
    const isOver = answersNote() || messages.isWithdrawn(quoted.value?.id)
    if (isAgreed && isOver && !draft.text.trim()) quoted.value = undefined
    return isAgreed
  }

  /**
   * Works out again whom an unsent text is for: the colleagues may have loaded since, or have left the team. Undefined
   * if the doctor goes back to edit the text.
   */
  async function readdressed(one: Unsent) {
    const { typed, outgoing, quoted: question } = one
    if (!typed || !isForColleagues(one) || !room.colleagues.data) return {}
    const message = await addressed(typed, question)
    return (
      message && {
        ...message,
        outgoing: { ...outgoing, ...message.outgoing, ...quoteFields(message.quoted?.id) },
      }
    )
  }

  /**
   * Sends a message again. The doctor must have seen the newest messages first: if they are not on the screen, this only
   * shows them.
   */
  async function sendAgain(one: Unsent) {
    if (messages.hasNewer) return onSend()
    const changes = await readdressed(one)
    return changes && resend(one, changes)
  }

  return {
    draft,
    /** Moves the draft to the patient's chat with another team, unless it may be an answer to notes. */
    moveDraft: (teamId: string) => readNotes()?.length === 0 && draft.moveTo(teamId),
    /**
     * The message that the next text quotes. If it was withdrawn, it is no longer sent along, but stays here until the
     * doctor has been told. A quoted note also decides whom the answer is for.
     */
    quoted,
    /** What the doctor has sent and the server does not have yet. */
    unsent,
    /** Sends a message. Resolves true once the server has it, and false after a failure, which has shown its toast. */
    send,
    /** The time of the newest message that the chat shows. */
    newestTime,
    /** Like `send`, but as an answer to the quoted message if there is one. */
    reply,
    mayGoToPatient,
    /** Sends the text in the input box. */
    sendText,
    sendAgain,
  }
}
