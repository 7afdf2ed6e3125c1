import { shallowRef } from 'vue'

/** The toast that is on the screen. */
export const toast = shallowRef<{ text: string; success: boolean }>()
/** The text of the loading layer; undefined while it is hidden. */
export const loadingText = shallowRef<string>()

let timer: ReturnType<typeof setTimeout> | undefined

function show(text: string | undefined, success: boolean, duration: number) {
  if (!text) return
  clearTimeout(timer)
  toast.value = { text, success }
  timer = setTimeout(() => (toast.value = undefined), duration)
}

/** Shows a toast without icon. It blocks no touches; an empty text shows nothing. */
export function msg(text: string | undefined, duration = 3000) {
  show(text, false, duration)
}

/** Hides the toast, which would cover the question whether to leave. */
export function hideToast() {
  toast.value = undefined
}

/** Shows a toast with a tick. */
export function showSuccess(text: string, duration = 1500) {
  show(text, true, duration)
}

/** Shows the app's one loading layer. It blocks touches, and any reply of the server hides it. */
export function showLoading(text = '加载中') {
  loadingText.value = text
}

export function hideLoading() {
  loadingText.value = undefined
}
