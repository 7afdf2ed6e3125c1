import { onBeforeUnmount } from 'vue'
import { countFailedWrite } from '@/common/server/writes'
import { usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'

export const HAS_CHANGED = '该待办已有变化'

/** Undefined for what is gone, and false for what could not be read. */
type Now<Subject> = Subject | undefined | false

/**
 * A decision counts for what the doctor saw. Ask this within `useSubmit`, right before the decision goes out, with what the
 * server has by `now`. After a no the page loads anew, and the caller need do no more. The doctor reads `told` if `now`
 * differs in what the decision is `about`, or is gone. Where it could not be read, the failed call has said why.
 */
export async function isUnchanged<Subject>(
  shown: Subject,
  now: Now<NoInfer<Subject>> | Promise<Now<NoInfer<Subject>>>,
  about: (subject: NoInfer<Subject>) => unknown = (subject) => subject,
  told = HAS_CHANGED,
) {
  const subject = await now
  if (subject && JSON.stringify(about(subject)) === JSON.stringify(about(shown))) return true
  if (subject !== false) msg(told)
  // The server would have refused it, and `useSubmit` does what it does after a refusal.
  countFailedWrite()
  return false
}

/**
 * Tells a doctor who is still answering a question why it has closed: its row has gone, as when a colleague has settled
 * it.
 */
export function tellWhenGone(isAsking: () => boolean) {
  const page = usePage()
  onBeforeUnmount(() => page.visible && isAsking() && msg(HAS_CHANGED))
}
