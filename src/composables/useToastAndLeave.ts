import { refreshTopPage } from '@/runtime/navigation'
import { usePage } from '@/runtime/page'
import { useDelay } from './useDelay'
import { useScreen } from './useScreen'

/** How long the toast shows, and what then happens to the page. */
export interface FinishOptions {
  delay?: number
  /** What happens after the toast, in place of closing the page. */
  leave?: () => unknown
}

/**
 * Shows a toast after a save and then closes the page, at once if the doctor has asked to go back. If the page has
 * closed already, the page on top reloads its data. Await this inside `useSubmit`, so that nothing is sent twice while
 * the toast shows.
 */
export function useToastAndLeave() {
  const page = usePage()
  const wait = useDelay()
  const screen = useScreen()

  return async function finish(text?: string, { delay = 1000, leave = screen.leave }: FinishOptions = {}) {
    screen.tellDone(text)
    if (page.place === 'gone') refreshTopPage()
    else if (page.leavesWhenSaved || (await wait(delay))) await leave()
  }
}
