import { until } from '@vueuse/core'
import { unref, watch, type MaybeRef, type Ref } from 'vue'
import type { FieldWords } from '@/common/edits/fieldWords'
import type { MergeOptions } from '@/common/edits/merge'
import { wasSubmitted, type UnsentNotice } from '@/common/edits/storedForms'
import { pendingPicturesText } from '@/common/pictures/outgoingPictures'
import type { ModalOptions } from '@/runtime/dialog'
import type { Fault } from '@/runtime/fault'
import { holdStill, onPageReturn, usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useEdits } from './form/useEdits'
import { useDelay } from './useDelay'
import { useLeaveGuard, type LeaveOptions } from './useLeaveGuard'
import { loadNewest, type Loader } from './useLoader'
import { useScreen } from './useScreen'
import { useSubmit } from './useSubmit'
import { useToastAndLeave, type FinishOptions } from './useToastAndLeave'

/** A record of the server that a form edits, and the draft from which that form starts. */
export interface EditedRecord<Draft> {
  /** The record as the server gave it. */
  stored: () => unknown
  draft: () => Draft | false
  reload: () => Promise<Draft | false>
}

/** Makes the record that a form edits from its loader. `draftOf` gives the draft from which the form starts. */
export function recordOf<Stored, Draft>(
  loader: Loader<Stored>,
  draftOf: (stored: Stored) => Draft,
): EditedRecord<Draft> {
  const draft = () => loader.data !== false && draftOf(loader.data)
  const reload = async () => (await loadNewest(loader)) !== false && draft()
  return { stored: () => loader.data, draft, reload }
}

/** The form's function that writes the draft to the server. Only the result true means that the server has it. */
export type Send<Draft> = (draft: Draft) => Saved | Promise<Saved>
type Saved = boolean | void | undefined

/**
 * Asks the doctor a question during a save, unless it was confirmed already in this save, for the same text. `ask`
 * shows a dialog of the form's own.
 */
export type Agree = (question: ModalOptions, ask?: () => Promise<boolean>) => Promise<boolean>

/**
 * The form's own checks before anything is written, mostly questions. True lets the save go on. `prepare` runs again,
 * with the latest draft, after each confirmed question, after pictures were uploaded, and after others' changes were
 * merged.
 */
export type Prepare<Draft> = (draft: Draft, agree: Agree) => unknown

export interface EditsOptions<Draft> extends MergeOptions, FieldWords {
  /**
   * The record that the form edits: `recordOf(plan, draftOf)`. Absent if the form makes something new. The record fills
   * the form, and is read again before a save, so that the save keeps what others have changed meanwhile.
   */
  record?: EditedRecord<Draft>
  /**
   * The fault of the draft, if there is one. Checked when the save begins, and again right before the draft is sent.
   */
  faultOf?: (draft: Draft) => Fault | undefined
  /**
   * A result that follows from the fields, such as the dosages of a prescription, in words. If the save finds somebody
   * else's changes, and they alter the result, the doctor has to confirm it before the draft is sent.
   */
  outcome?: (draft: Draft) => string | undefined
  /** The part of the draft that counts as edited, if not all does. It must survive `JSON.stringify`. */
  edits?: (draft: Draft) => unknown
  /**
   * Says why the record can't be changed any more; undefined while it can. Then the draft shows what the server has,
   * and nothing counts as an edit. The doctor reads the text unless it is empty, and can copy what was typed.
   */
  closedText?: () => string | undefined
  /**
   * Fields that the doctor must choose again when the draft is restored, such as the receivers: they may have left
   * since. A form that was submitted keeps them.
   */
  chosenAnew?: (keyof Draft)[]
  /**
   * Changes to the form's entry in the first screen's list of unsent items, where the page's title, patient or address
   * would mislead.
   */
  unsentNotice?: () => Partial<UnsentNotice>
}

export interface FormOptions<Draft> extends FinishOptions, EditsOptions<Draft> {
  /**
   * For a form in a popup: whether the popup is open. A save closes the popup and not the page.
   *
   * Mount the form anew for each opening, by `v-if` or a `:key`: otherwise what was typed for one record stands in the
   * form of the next. `:edited="isEdited()"` lets the popup ask before it closes.
   *
   * If the form was submitted and the app ended before the server had it, the popup opens by itself once it is mounted.
   * A page that mounts it only for a tapped row asks `wasSubmitted` for each row.
   */
  popup?: Ref<boolean>
  prepare?: Prepare<Draft>
  /** The toast after a successful save. A function can first do what is left to do before the page closes. */
  done?: string | ((sent: Draft) => string | Promise<string>)
  /** Whether the page stays open after a save, unless the doctor was going back. */
  staysOpen?: boolean
  /**
   * The question to a doctor who leaves, in place of "保存并离开" or "暂不保存". With "keep" the draft stays for the next visit,
   * unless the doctor says no.
   */
  question?: LeaveOptions['question']
  /**
   * What an unfinished draft still lacks, in words. Such a draft can't be saved, but "保存并离开" keeps it for the next
   * visit.
   */
  unfinished?: (draft: Draft) => string | undefined
  /** The text that counts what is not uploaded yet; by default that of the draft's pictures. */
  missing?: LeaveOptions['missing']
  /**
   * The name under which the draft is stored in case the app ends; by default the page's address. It must identify all
   * that the form is about, and be the same however the page was opened. With an empty name nothing is stored, and so
   * by default in a popup.
   */
  draftKey?: string
}

const MAY_HAVE_ARRIVED = '刚才可能已经提交成功，可先查看，没有再回来提交'

/**
 * A page or popup that is filled in, saved and closed. `send` writes the draft, and resolves with true only when the
 * server has it; then the page closes. A doctor who goes back with unsaved edits is asked first, unless they are being
 * sent.
 */
export function useForm<Draft extends object>(
  draft: MaybeRef<Draft>,
  send: Send<Draft>,
  {
    popup,
    done = '保存成功',
    delay = popup && 0,
    leave,
    staysOpen,
    prepare,
    question,
    unfinished,
    missing = () => pendingPicturesText(unref(draft)),
    draftKey,
    ...options
  }: FormOptions<Draft> = {},
) {
  const finish = useToastAndLeave()
  const page = usePage()
  const screen = useScreen()
  const wait = useDelay()
  let isKept = question === 'keep'
  const name = draftKey ?? (popup ? '' : page.address)
  const edits = useEdits(draft, name, { ...options, popup, isKept: () => isKept })
  const { isEdited, load } = edits
  if (popup && wasSubmitted(name)) popup.value = true

  /** Closes the page or popup after a save, unless something was picked or dictated meanwhile: that is still unsaved. */
  async function leaveUnlessEdited() {
    await screen.pickerClosed()
    if (isEdited()) return
    if (!popup) return (leave ?? screen.leave)()
    popup.value = false
    // The save stays busy while the popup slides away, since its button can still be tapped.
    await wait(500)
  }

  /** Whether the doctor had gone back before the save was answered. */
  let wasLeaving = false
  /** Whether a save went out since the popup was opened. */
  let hasSent = false
  async function sendOnce() {
    hasSent = true
    if (!(await edits.submit(send, prepare))) return false
    wasLeaving = page.leavesWhenSaved
    return true
  }

  /**
   * The save that is running. The save button and a step such as "下一步" share it, so that the draft is never sent twice
   * at the same time.
   */
  let sending: Promise<boolean> | undefined
  const sendShared = () => (sending ??= sendOnce().finally(() => (sending = undefined)))

  /**
   * Saves without closing the page, for a button such as "下一步": `if (await submit()) screen.open(…)`. Resolves with
   * true once the server has the draft, but not if the doctor has chosen to leave meanwhile.
   */
  async function submit() {
    const asksToLeave = isEdited()
    const isSaved = await sendShared()
    return isSaved && !save.busy && !wasLeaving && !(asksToLeave && page.place === 'gone')
  }

  /** Saves the draft and closes the page. Resolves with true once both are done. */
  const save = useSubmit(() =>
    holdStill(page, async () => {
      if (!(await sendShared())) return false
      const text = typeof done === 'string' ? done : await done(edits.base.value)
      await finish(text, staysOpen ? { delay: 0, leave: () => {} } : { delay, leave: leaveUnlessEdited })
      return !isEdited()
    }),
  )

  const form = { save, submit, load, isEdited }
  if (popup) {
    // A popup closes in its own way (`ModalLayer`). A doctor who gives up a form without an answer must not take it for
    // unsaved.
    watch(popup, async (isOpen) => {
      await until(() => save.busy).toBe(false)
      if (!isOpen && hasSent && edits.isUnanswered()) msg(MAY_HAVE_ARRIVED)
      hasSent = false
    })
    return form
  }

  // Reads the record again when the doctor returns to this page, since a page above it may have saved the same record.
  const { record } = options
  if (record) onPageReturn(() => (sending ? undefined : record.reload()))

  function obstacle() {
    // A restored draft that doesn't show yet should not be sent.
    if (!edits.isShown()) return '上次填写的内容暂时无法显示，保存后可下次继续填写'
    const hasGoneOut = !page.cancellableSends.size && edits.isUnanswered()
    const mayHaveArrived = !record && draftKey !== '' && !page.isPicker && hasGoneOut
    return mayHaveArrived ? MAY_HAVE_ARRIVED : undefined
  }

  useLeaveGuard(isEdited, {
    save,
    question,
    obstacle,
    keep: (answer) => (isKept = answer),
    unfinished: () => unfinished?.(unref(draft)),
    missing,
  })
  return form
}
