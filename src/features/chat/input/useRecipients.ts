import type { Screen } from '@/composables/useScreen'
import type { ImMessage } from '../api'
import type { Room } from '../room/useRoom'
import { AT, mentionWords, textMessage, type Member } from './compose'
import { mentionDoubt, isNote, memberKey, partnersOf, type Draft } from './mentions'

const NOTE = '引用的是给同事的消息，患者看不到'
const NOTE_ABOVE = '上面有给同事的消息，患者看不到'
const UNSEEN = '最新消息还没有显示'
const WITHDRAWN = '引用的消息已经被撤回'

interface Addressed {
  typed: Draft
  quoted?: ImMessage
}

/**
 * Finds out whom a message is for, and asks the doctor where that is unclear. `notesAbove` gives the latest notes;
 * undefined if the newest messages have not loaded.
 */
export function useRecipients(
  room: Room,
  screen: Screen,
  notesAbove: () => readonly ImMessage[] | undefined,
  isWithdrawn: (id?: string) => boolean,
) {
  /**
   * A warning if the quoted message was withdrawn. Without the quote, a short answer would seem to answer an earlier
   * question.
   */
  const lostQuestion = (question?: ImMessage) => isWithdrawn(question?.id) && WITHDRAWN

  /**
   * Asks the doctor whether a text that may answer notes is for colleagues or for the patient. The patient never gets a
   * quoted note.
   */
  async function chooseFor(
    { typed, quoted }: Addressed,
    notes: readonly ImMessage[],
    colleagues?: readonly Member[],
  ) {
    const choices = new Map<string, Addressed & { label: string }>()
    for (const partners of notes.flatMap((note) => partnersOf(note, colleagues))) {
      const readers = partners.map(memberKey).sort()
      if (!partners.length || choices.has(`${readers}`)) continue
      const text = `${mentionWords(partners)} ${typed.text}`
      const label = `发给${partners.map(({ name, label = name }) => label).join('、')}`
      const picked = partners.filter(({ value }) => value)
      choices.set(`${readers}`, { label, typed: { text, picked }, quoted })
    }
    const all = [
      ...choices.values(),
      { label: '发给患者', typed, quoted: isNote(quoted) ? undefined : quoted },
    ]
    const title = `${isNote(quoted) ? NOTE : NOTE_ABOVE}。这条发给谁？`
    const choice = await screen.choose({ title, labels: all.map(({ label }) => label) })
    return choice === undefined ? undefined : all[choice]
  }

  async function find(
    typed: Draft,
    quoted?: ImMessage,
    colleagues?: Member[],
  ): Promise<Addressed | undefined> {
    if (!room.patientChat) return { typed, quoted }
    const mayReachColleagues = colleagues
      ? textMessage(typed.text, colleagues, typed.picked).receiveUserId
      : AT.test(typed.text)
    const notes = quoted && isNote(quoted) ? [quoted] : notesAbove()
    if (notes?.length && !mayReachColleagues) return chooseFor({ typed, quoted }, notes, colleagues)
    const doubt =
      mentionDoubt(typed, colleagues) || (!mayReachColleagues && ((!notes && UNSEEN) || lostQuestion(quoted)))
    if (!doubt) return { typed, quoted }
    const modal = mayReachColleagues
      ? { content: `${doubt}，不会收到这条消息`, confirmText: '仍然发送' }
      : { content: `${doubt}，这条消息会发给患者${room.record?.patientName ?? ''}`, confirmText: '发给患者' }
    return (await screen.ask({ ...modal, cancelText: '返回修改' })) ? { typed, quoted } : undefined
  }

  return {
    /**
     * The typed text with its receivers; undefined if the doctor goes back to edit it. If the text has an "@" and the
     * colleagues have not loaded, the outbox finds out later whom it mentions.
     */
    async addressed(draft: Draft, question?: ImMessage) {
      const colleagues = room.colleagues.data || undefined
      const readers = await find(draft, question, colleagues)
      if (!readers) return undefined
      const { text, picked } = readers.typed
      return {
        outgoing: textMessage(text, colleagues ?? [], picked),
        typed: { text, picked },
        quoted: readers.quoted,
        needsColleagues: !colleagues && AT.test(text),
      }
    },

    /**
     * Whether a message that can't be addressed to colleagues, such as a picture, is really for the patient. Asks the
     * doctor if it may be meant for colleagues.
     */
    async isForPatient({ text }: Draft, question?: ImMessage) {
      if (!room.patientChat) return true
      const notes = notesAbove()
      const doubt = notes ? (notes.length ? NOTE_ABOVE : lostQuestion(question)) : UNSEEN
      const title = isNote(question)
        ? `${NOTE}。这条会不带引用发出`
        : AT.test(text)
          ? '您正在给同事写消息，但这条会直接发给患者'
          : doubt && `${doubt}。这条会直接发给患者`
      if (!title) return true
      return (await screen.choose({ title, labels: ['发给患者'] })) === 0
    },
  }
}
