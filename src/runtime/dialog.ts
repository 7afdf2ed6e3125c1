import { computed, shallowRef, watch } from 'vue'
import type { Page } from './page'

interface Side {
  text: string
  /** The addresses of the pictures. */
  pictures?: string[]
}

/** One field in two versions: `there` is what the server has by now, `here` is what would replace it. */
export interface Comparison {
  name: string
  there: Side
  here: Side
}

export interface ModalOptions {
  title?: string
  content?: string
  /** Shown in full under the content. */
  compared?: readonly Comparison[]
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
  confirmColor?: string
}

export interface Sheet {
  title?: string
  compared?: readonly Comparison[]
  labels: readonly string[]
}

type Question = { modal: ModalOptions; sheet?: undefined } | { modal?: undefined; sheet: Sheet }

export interface DialogOptions {
  /** The page that asks. The dialog shows only while that page is on top, and closes with it. */
  page?: Page
  /** The dialog closes by itself, without an answer, once this returns false. */
  while?: () => boolean
}

type Dialog = Question & {
  id: number
  page?: Page
  /** The index of the chosen button; undefined for the back key, and for "取消" below a sheet. */
  answer(choice?: number): void
}

const dialogs = shallowRef<Dialog[]>([])
let lastId = 0

/** Dialogs show one at a time, in the order in which they were asked for. */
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

/** Resolves with true when confirmed. Features ask through `useScreen`. */
export async function showModal(modal: ModalOptions, asking: DialogOptions = {}) {
  return (await ask({ modal }, asking)) === 0
}

/** For two answers that both go on: resolves with false for the second one, and with undefined for the back key. */
export async function showEither(modal: ModalOptions, asking: DialogOptions = {}) {
  const choice = await ask({ modal }, asking)
  return choice === undefined ? undefined : choice === 0
}

/** Resolves with the index of the chosen label, or undefined for "取消". */
export function showActionSheet(sheet: Sheet, asking: DialogOptions = {}) {
  return ask({ sheet }, asking)
}

/** The back key cancels the open dialog, if that can be cancelled. False when none is open. */
export function cancelDialog() {
  const dialog = currentDialog.value
  if (dialog?.modal?.showCancel !== false) dialog?.answer()
  return dialog !== undefined
}
