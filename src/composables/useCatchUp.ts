import { quietly } from '@/common/server/httpClient'
import { onPageReturn, onPageShow, usePage } from '@/runtime/page'
import { useDelay } from './useDelay'
import { bus } from '@/common/events'

interface CatchUpOptions {
  /** Whether the socket brings a part of the data. `catchUp` then runs more often, and whenever the socket opens. */
  live?: boolean
  /** Whether `catchUp` also runs when the page first shows. */
  immediate?: boolean
}

/**
 * Keeps data current that others change too. `catchUp` loads them when the page returns or the app comes to the
 * foreground, and regularly while the page is on the screen. `hasCome` is true if the doctor has just come to the page:
 * only then does a failure show its toast.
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
