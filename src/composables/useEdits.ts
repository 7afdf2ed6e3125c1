import { until } from '@vueuse/core'
import { computed, ref, shallowRef, unref, watch, type MaybeRef } from 'vue'
import { sidesOf, type FieldWords } from '@/common/edits/fieldWords'
import { areEqual, type MergeOptions } from '@/common/edits/merge'
import type { UnsentNotice } from '@/common/edits/storedForms'
import { applyAnswer, toStoredEdits, removeSideNotes, restoreEdits, markSent } from '@/common/edits/versions'
import { NetworkError } from '@/common/server/httpClient'
import { noteNextSave } from '@/common/server/unansweredCalls'
import type { ModalOptions } from '@/runtime/dialog'
import type { Fault } from '@/runtime/fault'
import { usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { addSideNotesOf } from './sideNotes'
import type { FormRecord } from './recordOf'
import { useChecks } from './useChecks'
import { unsentNoticeOf, useUnsaved, type UnsavedOptions } from './useUnsaved'
import { useVersions } from './useVersions'

/** Writes the draft. Only true says that the server has it. */
export type Send<Draft> = (draft: Draft) => Saved | Promise<Saved>
type Saved = boolean | void | undefined

/**
 * Asks the doctor, unless he has said yes to the same words about the same text in this save. `ask` draws a dialog of
 * its own.
 */
export type Agree = (question: ModalOptions, ask?: () => Promise<boolean>) => Promise<boolean>

/**
 * Settles what must be certain before anything is written, mostly by a question. True lets the save go on. `prepare`
 * runs again, about the draft as it is by then, after each yes, after pictures were on their way, and after others'
 * changes have come in.
 */
export type Prepare<Draft> = (draft: Draft, agree: Agree) => unknown

export interface EditsOptions<Draft> extends MergeOptions, FieldWords {
  /**
   * The record that the form edits, unless it makes something new: `recordOf(plan, draftOf)`. It fills the form, and is
   * read anew before a save: only the doctor's changes go out, over those that others have made meanwhile.
   */
  record?: FormRecord<Draft>
  /** The fault of the draft, if it has one. The save looks for it first, and again right before the draft goes out. */
  faultOf?: (draft: Draft) => Fault | undefined
  /**
   * A result that follows from the fields, such as an evaluation's conclusion, in words. If somebody else's changes
   * have altered it, the doctor sees it before it goes out.
   */
  outcome?: (draft: Draft) => string | undefined
  /** The part of the draft that counts as edited, if not all does. It must survive `JSON.stringify`. */
  edits?: (draft: Draft) => unknown
  /**
   * False when nothing can be saved any more. Then nothing counts as an edit, and the draft shows what the server has.
   */
  isEditable?: () => boolean
  /**
   * Says why nothing can be saved any more. A doctor who has typed something reads it, and his text lies beside the
   * form from there on.
   */
  closing?: () => string
  /**
   * Fields that the doctor chooses anew when the draft comes back, such as the people to whom something goes: they may
   * have left since. A form that was submitted keeps them.
   */
  chosenAnew?: (keyof Draft)[]
  /**
   * How the first screen names a form that its doctor took for saved, where the page's title, patient or address would
   * mislead.
   */
  matter?: () => Partial<UnsentNotice>
}

/**
 * What a doctor has changed in a record, or enters into a new one: the versions of it, the checks before it goes out, and
 * what the phone keeps of it should the app end. A save takes these steps:
 *
 * 1. The checks of `useChecks`. All of them look anew after an answer or an upload, since patients die and colleagues write
 *    meanwhile. A doctor who goes back has stopped the save, unless he then says that it is to go on (`unlessStopped`).
 * 2. `send` writes the draft. From here on a step back asks nothing: the page closes with the server's yes. Only what
 *    `create` first looks for can still be stopped.
 * 3. After a yes, what was typed meanwhile is still an edit. If the form has made something new, the next save corrects that
 *    and makes no second one.
 * 4. After a no, or without an answer, the form stays, and the page loads anew (`requestReload`). What has arrived after all no
 *    longer counts as an edit, since the record then lies under the edits.
 */
export function useEdits<Draft extends object>(
  draft: MaybeRef<Draft>,
  draftKey: string,
  options: EditsOptions<Draft> & Pick<UnsavedOptions, 'isKept'>,
) {
  const { record, names, texts, chosenAnew = [], matter, isKept } = options
  const page = usePage()
  const held = useVersions(draft, options)
  const { versions, setVersions, load, base, isEdited } = held
  const { isComplete, mayGoOut } = useChecks(held, options)

  const beside = computed({
    get: () => versions().beside,
    set: (texts) => setVersions({ ...versions(), beside: texts }),
  })
  addSideNotesOf(() =>
    [false, true].flatMap((isUnsent) => {
      const others = beside.value?.filter((text) => !!text.isUnsent === isUnsent) ?? []
      return sidesOf({ names, texts }, others).map(({ name, fields, there, here }) => ({
        title: `${name} · ${isUnsent ? '未发送' : '别处的内容'}`,
        ...(isUnsent ? here : there),
        drop: () => setVersions(removeSideNotes(versions(), fields)),
      }))
    }),
  )

  const submitted = shallowRef<UnsentNotice>()
  /** Edits that an ended app has left show together with the page and the record. */
  const isShown = () => page.isLoaded !== false && record?.draft() !== false
  const left = useUnsaved(
    draftKey,
    () =>
      isEdited() || beside.value
        ? toStoredEdits({ ...versions(), meant: held.knownOutcome() }, submitted.value ? [] : chosenAnew)
        : undefined,
    {
      like: { edited: unref(draft), base: {} },
      submitted,
      isShown,
      // A text that can't be saved any more is never lost by leaving.
      isKept: () => !!isKept?.() || !!beside.value?.some(({ isUnsent }) => isUnsent),
      written: ({ edited }) => edited,
      // The record may have all of the text by now, or take no edits any more.
      async announce(text) {
        await until(isShown).toBe(true, { flush: 'post' })
        if (isEdited()) msg(text)
      },
    },
  )
  if (left) setVersions(restoreEdits(versions(), left))
  if (record) watch(record.draft, (stored) => stored && load(stored), { immediate: true })

  const isSending = ref(false)
  /** All that was typed is going out now, and can't be called back. What `create` first looks for still waits. */
  const isOnItsWay = () =>
    isSending.value && !page.stoppableSends.size && areEqual(versions().sent, unref(draft))
  /** Whether the next save corrects what the last one made, since more had been typed by the time of its yes. */
  let correctsLast = false

  /** Sends the draft as it is now. What is typed meanwhile stays an edit. */
  async function deliver(send: Send<Draft>) {
    const { sent: former } = versions()
    setVersions(markSent(versions()))
    isSending.value = true
    try {
      const isSaved = (await send(unref(draft))) === true
      setVersions(applyAnswer(versions(), isSaved))
      if (isSaved) {
        submitted.value = undefined
        correctsLast = isEdited()
      }
      return isSaved
    } catch (error) {
      if (error instanceof NetworkError && error.neverSent) setVersions({ ...versions(), sent: former })
      throw error
    } finally {
      isSending.value = false
    }
  }

  /**
   * Checks the draft and sends it. Resolves with true once the server has it.
   * The doctor takes the form for saved from the tap on, whatever has to be asked first. So the first screen names it
   * should the app end, and only the doctor's own no ends that.
   */
  async function submit(send: Send<Draft>, prepare: Prepare<Draft> = () => true) {
    if (!isComplete()) return false
    noteNextSave(page, correctsLast)
    submitted.value = unsentNoticeOf(page, matter?.())
    const mayGo = await mayGoOut(prepare)
    if (mayGo === undefined) submitted.value = undefined
    return !!mayGo && deliver(send)
  }

  return { base, beside, isEdited, isShown, isOnItsWay, isUnanswered: () => !!versions().sent, load, submit }
}
