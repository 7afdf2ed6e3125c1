import { computed, reactive, ref, shallowRef, watch } from 'vue'
import type { Leaving } from '@/runtime/waits'

export type Question = ReturnType<typeof useQuestion>

/** A question in a dialog of the page's own. `ask` opens it, and resolves with false if it closes unanswered. */
export function useQuestion() {
  const open = ref(false)
  const noticeOf = shallowRef<() => string>(() => '')
  let settle: ((answer: Leaving) => void) | undefined
  watch(open, (isOpen) => isOpen || settle?.(false), { flush: 'post' })

  /** It closes by itself once `isOpen` is false. The dialog shows the `notice` beside its own text. */
  function ask(isOpen: () => boolean = () => true, notice = () => '') {
    settle?.(false)
    noticeOf.value = notice
    open.value = true
    const stop = watch(isOpen, (stillOpen) => stillOpen || (open.value = false))
    return new Promise<Leaving>((resolve) => (settle = resolve)).finally(stop)
  }

  function answer(answer: Leaving) {
    settle?.(answer)
    open.value = false
  }

  return reactive({ open, notice: computed(() => noticeOf.value()), ask, answer })
}
