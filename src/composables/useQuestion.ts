import { reactive, ref, watch } from 'vue'

export type Question = ReturnType<typeof useQuestion>

/** A question in a dialog of the page's own. `ask` opens it, and resolves with false if it closes unanswered. */
export function useQuestion() {
  const open = ref(false)
  let settle: ((yes: boolean) => void) | undefined
  watch(open, (isOpen) => isOpen || settle?.(false), { flush: 'post' })

  /** It closes by itself once `isOpen` is false. */
  function ask(isOpen: () => boolean = () => true) {
    settle?.(false)
    open.value = true
    const stop = watch(isOpen, (stillOpen) => stillOpen || (open.value = false))
    return new Promise<boolean>((resolve) => (settle = resolve)).finally(stop)
  }

  function answer(yes: boolean) {
    settle?.(yes)
    open.value = false
  }

  return reactive({ open, ask, answer })
}
