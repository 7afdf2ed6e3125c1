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
 * For a question that goes when what it is about goes, as a row does that a colleague has settled: whoever is still
 * answering it is told why.
 */
export function tellWhenGone(isAsking: () => boolean) {
  const page = usePage()
  onBeforeUnmount(() => page.visible && isAsking() && msg(HAS_CHANGED))
}
