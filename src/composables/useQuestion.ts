import { reactive, ref, watch } from 'vue'

/** A question in a dialog of the page's own. `ask` opens it, and resolves with false if it closes unanswered. */
export function useQuestion() {
  const open = ref(false)
  let settle: ((yes: boolean) => void) | undefined
  watch(open, (isOpen) => isOpen || settle?.(false), { flush: 'post' })

  function ask() {
    settle?.(false)
    open.value = true
    return new Promise<boolean>((resolve) => (settle = resolve))
  }

  function answer(yes: boolean) {
    settle?.(yes)
    open.value = false
  }

  return reactive({ open, ask, answer })
}
