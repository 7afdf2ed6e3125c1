import { computed, shallowRef } from 'vue'

export interface ModalOptions {
  title?: string
  content?: string
  showCancel?: boolean
  confirmText?: string
  cancelText?: string
  confirmColor?: string
}

type Question = { modal: ModalOptions; labels?: undefined } | { modal?: undefined; labels: readonly string[] }

type Dialog = Question & {
  id: number
  /** The index of the chosen button; undefined for "cancel". */
  answer(choice?: number): void
}

const dialogs = shallowRef<Dialog[]>([])
let lastId = 0

/** Dialogs show one at a time, in the order in which they were asked for. */
export const currentDialog = computed(() => dialogs.value[0])

function ask(question: Question) {
  return new Promise<number | undefined>((resolve) => {
    const id = ++lastId
    const answer = (choice?: number) => {
      dialogs.value = dialogs.value.filter((dialog) => dialog.id !== id)
      resolve(choice)
    }
    dialogs.value = [...dialogs.value, { ...question, id, answer }]
  })
}

/** Resolves with true when confirmed. */
export async function showModal(modal: ModalOptions) {
  return (await ask({ modal })) === 0
}

/** Resolves with the index of the chosen label, or undefined for "取消". */
export function showActionSheet(labels: readonly string[]) {
  return ask({ labels })
}

/** The back key cancels the open dialog, if that can be cancelled. False when none is open. */
export function cancelDialog() {
  const dialog = currentDialog.value
  if (dialog?.modal?.showCancel !== false) dialog?.answer()
  return dialog !== undefined
}
