import type { Page } from '@playwright/test'
import type { Route } from '@/urls/pageTable'

/** Opens a page as the app's own screens do. Resolves once the route has opened, even if its page leaves at once. */
export const openOnTop = (page: Page, route: Route, address: string) =>
  page.evaluate(
    ({ route, address }) =>
      new Promise<void>((opened, failed) => {
        setTimeout(() => failed(new Error(`${route} did not open`)), 15_000)
        const observer = new MutationObserver(() => {
          if (!document.querySelector(`[data-top][data-route="${route}"]`)) return
          observer.disconnect()
          opened()
        })
        observer.observe(document.body, { childList: true, subtree: true })
        // Changes the history as the browser's forward button does. The guard would refuse some pages to a link from
        // outside.
        const addresses = [...history.state.addresses, address]
        history.pushState({ depth: history.state.depth + 1, addresses }, '', `#${address}`)
        dispatchEvent(new PopStateEvent('popstate'))
      }),
    { route, address },
  )
