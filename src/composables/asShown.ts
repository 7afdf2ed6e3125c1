import { onBeforeUnmount } from 'vue'
import { usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'

export const HAS_CHANGED = '该待办已有变化'

/**
 * A decision counts for what the doctor saw. Ask this right before it goes out, with what the server has by `now`: if that is
 * gone or differs in what the decision is `about`, the doctor is told, and the caller closes its question and loads anew.
 */
export function isAsShown<Shown>(
  shown: Shown,
  now: Shown | undefined,
  about: (subject: Shown) => unknown = (subject) => subject,
  told = HAS_CHANGED,
) {
  const isSame = now !== undefined && JSON.stringify(about(now)) === JSON.stringify(about(shown))
  if (!isSame) msg(told)
  return isSame
}

/**
 * Tells a doctor who is still answering a question why it has closed: its row has gone, as when a colleague has settled
 * it.
 */
export function tellWhenGone(isAsking: () => boolean) {
  const page = usePage()
  onBeforeUnmount(() => page.visible && isAsking() && msg(HAS_CHANGED))
}
