import { refreshTopPage } from '@/runtime/navigation'
import { usePage } from '@/runtime/page'
import { useDelay } from './useDelay'
import { useScreen } from './useScreen'

export interface FinishOptions {
  delay?: number
  /** Taken in place of closing the page. */
  leave?: () => unknown
}

/**
 * Toast, then leave, at once if the doctor has asked to go back. If the doctor has left already, the page that shows by
 * now loads again. Await it inside `useSubmit`, so that the write stays locked while the toast shows.
 */
export function useFinish() {
  const page = usePage()
  const wait = useDelay()
  const screen = useScreen()

  return async function finish(text?: string, { delay = 1000, leave = screen.leave }: FinishOptions = {}) {
    screen.tellDone(text)
    if (page.place === 'gone') refreshTopPage()
    else if (page.leavesWhenSaved || (await wait(delay))) await leave()
  }
}
