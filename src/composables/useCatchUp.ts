import { usePage } from '@/runtime/page'
import { useDelay } from './useDelay'
import { useBusEvent } from './useEvent'

const PERIOD_MS = 10_000

/**
 * Fetches what the socket may have missed: once it has reopened, and now and then while the page is on
 * screen, however healthy the socket looks.
 */
export function useCatchUp(catchUp: () => Promise<unknown>) {
  const page = usePage()
  const wait = useDelay()

  async function askNowAndThen() {
    while (await wait(PERIOD_MS)) if (page.visible) await catchUp()
  }

  useBusEvent('SOCKET_OPENED', catchUp)
  void askNowAndThen()
}
