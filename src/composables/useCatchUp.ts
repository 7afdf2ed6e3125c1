import { quietly } from '@/common/server/httpClient'
import { onPageReturn, onPageShow, usePage } from '@/runtime/page'
import { useDelay } from './useDelay'
import { bus } from '@/common/events'

interface CatchUpOptions {
  /**
   * For what the socket brings too, if not all of it: `catchUp` runs more often, and whenever the socket has opened.
   */
  live?: boolean
  /** `catchUp` also runs when the page first shows. */
  immediate?: boolean
}

/**
 * Keeps current what others change too. `catchUp` fetches it when the page returns or the phone comes out of the
 * pocket, and now and then while the page is on screen. `hasCome` is true if the doctor has just come: only then does a
 * failure show its toast.
 */
export function useCatchUp(catchUp: (hasCome: boolean) => unknown, { live, immediate }: CatchUpOptions = {}) {
  const page = usePage()
  const wait = useDelay()
  const period = live ? 10_000 : 30_000
  const catchUpQuietly = () => page.visible && quietly(() => catchUp(false))

  async function askNowAndThen() {
    while (await wait(period)) await catchUpQuietly()
  }

  const whenCome = immediate ? onPageShow : onPageReturn
  whenCome(() => catchUp(true))
  if (live) bus('SOCKET_OPENED').on(catchUpQuietly)
  void askNowAndThen()
}
