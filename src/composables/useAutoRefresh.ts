import { bus } from '@/common/events'
import { quietly } from '@/common/server/httpClient'
import { onPageReturn, onPageShow, usePage } from '@/runtime/page'
import { useDelay } from './useDelay'

interface AutoRefreshOptions {
  /** Whether the socket brings a part of the data. `refresh` then runs more often, and whenever the socket opens. */
  live?: boolean
  /** Whether `refresh` also runs when the page first shows. */
  immediate?: boolean
}

/**
 * Keeps data current that others change too. `refresh` loads them when the page returns or the app comes to the
 * foreground, and regularly while the page is on the screen. `hasCome` is true if the doctor has just come to the page:
 * only then does a failure show its toast.
 */
export function useAutoRefresh(
  refresh: (hasCome: boolean) => unknown,
  { live, immediate }: AutoRefreshOptions = {},
) {
  const page = usePage()
  const wait = useDelay()
  const period = live ? 10_000 : 30_000
  const refreshQuietly = () => page.visible && quietly(() => refresh(false))

  async function askNowAndThen() {
    while (await wait(period)) await refreshQuietly()
  }

  const whenCome = immediate ? onPageShow : onPageReturn
  whenCome(() => refresh(true))
  if (live) bus('SOCKET_OPENED').on(refreshQuietly)
  void askNowAndThen()
}
