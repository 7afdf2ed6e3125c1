import { shallowRef } from 'vue'

export const toast = shallowRef<{ text: string; success: boolean }>()
export const loadingText = shallowRef<string>()

let timer: ReturnType<typeof setTimeout> | undefined

function show(text: string | undefined, success: boolean, duration: number) {
  if (!text) return
  clearTimeout(timer)
  toast.value = { text, success }
  timer = setTimeout(() => (toast.value = undefined), duration)
}

/** A toast without icon. It blocks no touches; an empty text shows nothing. */
export function msg(text: string | undefined, duration = 3000) {
  show(text, false, duration)
}

/** Hides the toast, which would cover the question whether to leave. */
export function hideToast() {
  toast.value = undefined
}

/** A toast with a tick. */
export function showSuccess(text: string, duration = 1500) {
  show(text, true, duration)
}

/** The app's one loading layer. It blocks touches, and any reply of the server hides it. */
export function showLoading(text = '加载中') {
  loadingText.value = text
}

export function hideLoading() {
  loadingText.value = undefined
}
