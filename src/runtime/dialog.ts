import { computed, shallowRef, watch } from 'vue'
import type { Page } from './page'

interface Side {
  text: string
  /** The addresses of the pictures in this version of a field. */
  pictures?: string[]
}

/** One field of a form in two versions: `there` is what the server has by now, `here` is what would replace it. */
export interface Comparison {
  name: string
  there: Side
  here: Side
}

/** A question in a dialog with one or two buttons. */
export interface ModalOptions {
  title?: string
  content?: string
  /** The fields that the question is about, in both versions, shown in full under the content. */
  compared?: readonly Comparison[]
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
}

/** A question in a sheet, with a list of answers. */
export interface Sheet {
  title?: string
  labels: readonly string[]
}

type Question = { modal: ModalOptions; sheet?: undefined } | { modal?: undefined; sheet: Sheet }

/** Which page asks a question, and for how long the question makes sense. */
export interface DialogOptions {
  /** The page that asks. The dialog shows only while that page is on top, and closes with it. */
  page?: Page
  /**
   * Whether the question still makes sense. The dialog closes by itself, without an answer, once this returns false.
   */
  while?: () => boolean
}

type Dialog = Question & {
  id: number
  page?: Page
  /** Closes the dialog with the index of the chosen button; undefined for the back key, and for "取消" below a sheet. */
  answer(choice?: number): void
}

const dialogs = shallowRef<Dialog[]>([])
let lastId = 0

/** The dialog that is on the screen. Dialogs show one at a time, in the order in which they were asked for. */
export const currentDialog = computed(() => dialogs.value.find(({ page }) => !page || page.place === 'top'))

function ask(question: Question, { page, while: isOpen = () => true }: DialogOptions) {
  return new Promise<number | undefined>((resolve) => {
    const id = ++lastId
    const stop = watch(
      () => page?.place !== 'gone' && isOpen(),
      (open) => open || answer(),
      { flush: 'sync' },
    )
    function answer(choice?: number) {
      stop()
      dialogs.value = dialogs.value.filter((dialog) => dialog.id !== id)
      resolve(choice)
    }
    dialogs.value = [...dialogs.value, { ...question, id, page, answer }]
  })
}

/** Asks the user to confirm something; true after a yes. Features ask through `useScreen`. */
export async function showModal(modal: ModalOptions, asking: DialogOptions = {}) {
  return (await ask({ modal }, asking)) === 0
}

/**
 * Asks for one of two answers that both go on: resolves with true for the first one, false for the second one, and
 * undefined for the back key.
 */
export async function showEither(modal: ModalOptions, asking: DialogOptions = {}) {
  const choice = await ask({ modal }, asking)
  return choice === undefined ? undefined : choice === 0
}

/** Lets the user choose from a list. Resolves with the index of the chosen label, or undefined for "取消". */
export function showActionSheet(sheet: Sheet, asking: DialogOptions = {}) {
  return ask({ sheet }, asking)
}

/** Cancels the open dialog, if it can be cancelled: for the back key. False when none is open. */
export function cancelDialog() {
  const dialog = currentDialog.value
  if (dialog?.modal?.showCancel !== false) dialog?.answer()
  return dialog !== undefined
}
