import { onBeforeUnmount } from 'vue'
import { countFailedWrite } from '@/common/server/failedWrites'
import { usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'

/** The toast for a doctor whose to-do somebody else has changed meanwhile. */
export const HAS_CHANGED = '该待办已有变化'

/**
 * What the server has by now in place of what the doctor saw: undefined if it is deleted, false if it could not be
 * read.
 */
type Now<Subject> = Subject | undefined | false

/**
 * Whether the server still has what the doctor saw when deciding. Call this within `useSubmit`, right before the
 * decision is sent, with what was just read as `now`. If it differs in what the decision is `about`, or is deleted, the
 * doctor reads `notice`; if it could not be read, the failed call has shown the reason. After the result false the page
 * reloads its data, and the caller has nothing more to do.
 */
export async function isUnchanged<Subject>(
  shown: Subject,
  now: Now<NoInfer<Subject>> | Promise<Now<NoInfer<Subject>>>,
  about: (subject: NoInfer<Subject>) => unknown = (subject) => subject,
  notice = HAS_CHANGED,
) {
  const subject = await now
  if (subject && JSON.stringify(about(subject)) === JSON.stringify(about(shown))) return true
  if (subject !== false) msg(notice)
  // Counts this like a refused write, so that `useSubmit` reloads the page's data.
  countFailedWrite()
  return false
}

/**
 * Shows a toast if the row of a list disappears, for example because a colleague has settled it, while the doctor
 * answers a question about the row. Without the toast nobody would know why the question has closed.
 */
export function tellWhenGone(isAsking: () => boolean) {
  const page = usePage()
  onBeforeUnmount(() => page.visible && isAsking() && msg(HAS_CHANGED))
}
