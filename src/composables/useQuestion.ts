import { computed, reactive, ref, shallowRef, watch } from 'vue'

/** A question in a dialog of the page's own. `ask` opens it, and resolves with undefined if it closes unanswered. */
export function useQuestion<Answer = boolean>() {
  const open = ref(false)
  const noticeOf = shallowRef<() => string>(() => '')
  let settle: ((answer?: Answer) => void) | undefined
  watch(open, (isOpen) => isOpen || settle?.(), { flush: 'post' })

  /** Opens the dialog, which closes by itself once `isOpen` is false. It shows the `notice` beside its own text. */
  function ask(isOpen: () => boolean = () => true, notice = () => '') {
    settle?.()
    noticeOf.value = notice
    open.value = true
    const stop = watch(isOpen, (stillOpen) => stillOpen || (open.value = false))
    return new Promise<Answer | undefined>((resolve) => (settle = resolve)).finally(stop)
  }

  function answer(answer?: Answer) {
    settle?.(answer)
    open.value = false
  }

  return reactive({ open, notice: computed(() => noticeOf.value()), ask, answer })
}
