import { until } from '@vueuse/core'
import { currentPages, goBack, topPage } from '@/runtime/navigation'
import { usePage } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useDelay } from './useDelay'

interface FinishOptions {
  delay?: number
  leave?: () => unknown
}

/**
 * Toast, then leave; unless the page has closed by then. Await it inside `useSubmit`, so that the write
 * stays locked while the toast shows.
 */
export function useFinish() {
  const wait = useDelay()
  const page = usePage()
  const isCovered = () => currentPages().includes(page) && topPage() !== page

  return async function finish(text?: string, { delay = 1000, leave = goBack }: FinishOptions = {}) {
    msg(text)
    const wasCovered = isCovered()
    if (!(await wait(delay))) return
    if (isCovered() && !wasCovered) {
      // Going back now would close the page that opened during the toast.
      await until(isCovered).toBe(false)
      if (topPage() !== page) return
    }
    await leave()
  }
}
