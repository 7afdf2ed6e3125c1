import { goBack } from '@/runtime/navigation'
import { msg, showSuccess } from '@/runtime/toast'
import { useDelay } from './useDelay'

interface FinishOptions {
  delay?: number
  /** Shows the toast with a tick. */
  tick?: boolean
  leave?: () => unknown
}

/**
 * Toast, then leave; unless the page has closed by then. Await it inside `useSubmit`, so that the write
 * stays locked while the toast shows.
 */
export function useFinish() {
  const wait = useDelay()
  return async function finish(text?: string, { delay = 1000, tick, leave = goBack }: FinishOptions = {}) {
    if (text && tick) showSuccess(text)
    else msg(text)
    if (await wait(delay)) await leave()
  }
}
