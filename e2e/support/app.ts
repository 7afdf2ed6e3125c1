import { expect, type Page } from '@playwright/test'
import type { StorageKeys } from '@/common/storage'
import type { Providers } from '@/platform/providers'
import { parseAddress } from '@/runtime/address'
import type { PageSettings } from '@/runtime/page'
import { isRoute, pageTable, type Route } from '@/urls/pageTable'
import type { Account } from '../../sandbox/seed/accounts'
import type { Sandbox } from '../../sandbox/server'
import { watchForEarlySuccess, WRITE_ADDRESSES } from './earlySuccess'
import { interrupt } from './network'
import { openOnTop } from './openOnTop'
import { signInStorage, storeAtNextStart, type Stored } from './storage'

/** How a test starts the app. */
export interface Start {
  /** The account that is signed in: `doctor` unless told otherwise, `null` for nobody. */
  as?: Account | `colleague-${number}` | null
  /** What the phone's storage holds beside the sign-in. */
  storage?: Stored
}

interface AnalyticsRecord {
  kind: string
  name: string
  record?: unknown
  userId?: string
  page?: string
}

declare global {
  function noteAnalytics(text: string): Promise<void>
  function noteProviderCall(name: string, args: unknown[]): Promise<void>
}

/** Puts the app into the background, or brings it back. */
export const setHidden = (page: Page, hidden: boolean) =>
  page.evaluate((value) => {
    Object.defineProperty(document, 'hidden', { value, configurable: true })
    document.dispatchEvent(new Event('visibilitychange'))
  }, hidden)

/** Puts the app into the background and brings it back at once. */
export async function backgroundBriefly(page: Page) {
  await setHidden(page, true)
  await setHidden(page, false)
}

/**
 * Leaves the app's page. The first attempt can fail if the app has just gone back or followed a link, such as a
 * telephone number, so there is a second one.
 */
export const endApp = (page: Page) =>
  page.goto('about:blank', { timeout: 5000 }).catch(() => page.goto('about:blank'))

export type App = Awaited<ReturnType<typeof driveApp>>

/** Drives the app on one phone. */
export async function driveApp(page: Page, sandbox: Sandbox) {
  const analytics: AnalyticsRecord[] = []
  const providerCalls: { name: string; args: unknown[] }[] = []
  const uncaught: string[] = []
  const screen = page.locator('[data-route][data-top]')
  const toast = page.locator('[role=status]:not([data-route] *)')

  page.on('pageerror', (error) => uncaught.push(error.stack ?? error.message))
  await page.exposeFunction('noteProviderCall', (name: string, args: unknown[]) => {
    providerCalls.push({ name, args })
  })
  await page.exposeFunction('noteAnalytics', (text: string) => {
    const entry = JSON.parse(text) as AnalyticsRecord
    analytics.push(entry)
    if (entry.name === 'globalError') uncaught.push(JSON.stringify(entry.record))
  })
  await page.addInitScript(() => {
    navigator.sendBeacon = (_url, text) => Boolean(noteAnalytics(String(text)))
    addEventListener('securitypolicyviolation', ({ blockedURI, sourceFile }) => {
      throw new Error(`the Content-Security-Policy stopped ${blockedURI} in ${sourceFile}`)
    })
  })

  await page.addInitScript(watchForEarlySuccess, WRITE_ADDRESSES)

  return {
    page,
    /** The page on top of the page stack. */
    screen,
    toast,
    /** All analytics records that the app has logged, oldest first. */
    analytics,
    /** Uncaught errors in the app. If any are left when the test ends, it fails. */
    uncaught,

    /** Starts the app at an address. A page that links can't open is opened on top of the contacts. */
    async open(address = '/pages/home', { as = 'doctor', storage }: Start = {}): Promise<void> {
      const { route } = parseAddress(address)
      // Whether links can't open the page: a link to a meeting leads to the page before it.
      const isInner = (of: Route) =>
        (pageTable[of] as PageSettings).closedToLinks || of === 'pages/medical/meeting'
      if (isRoute(route) && isInner(route)) {
        await this.open('/pages/contact', { as, storage })
        return openOnTop(page, route, address)
      }
      await storeAtNextStart(page, {
        ...(as ? signInStorage(sandbox, as) : { token: undefined }),
        ...storage,
      })
      // Leaves the app first, because an address that differs only after the # would not restart it.
      if (page.url() !== 'about:blank') await endApp(page)
      await page.goto(`${sandbox.url}/#${address}`)
      await expect(screen).toBeAttached()
    },

    /** Opens an address on top of the running app, as a link does. */
    async visit(address: string) {
      await page.evaluate((hash) => void (location.hash = hash), address)
    },

    /** Restarts the app from its icon. What it has stored is still there. */
    async restart() {
      await endApp(page)
      await page.goto(sandbox.url)
      await expect(screen).toBeAttached()
    },

    /**
     * Restarts the app during a call to `path` that `act` makes, and that the server never handles. Choose a path that
     * the page does not call by itself as it loads. `page.route` is no way to hold the call: removing the route can block
     * a script that the restarted app is just loading.
     */
    async restartDuring(path: string, act: () => unknown) {
      await interrupt(sandbox, path, act)
      await this.restart()
      sandbox.control('release', { path, refusal: '连接已断开' })
    },

    /** The phone's back key. */
    back: () => page.evaluate(() => history.back()),

    /** The browser's forward button, or a jump over several pages. Resolves once the app has taken the step. */
    forward: (steps = 1) =>
      page.evaluate(async (count) => {
        const arrival = new Promise((resolve) => addEventListener('popstate', resolve, { once: true }))
        history.go(count)
        await arrival
      }, steps),

    /** The routes of the pages that are in the page stack, oldest first. Tabs stay there while another tab shows. */
    routes: () =>
      page.locator('[data-route]').evaluateAll((layers) => layers.map((layer) => layer.dataset.route)),

    expectRoute: (route: Route) => expect(screen).toHaveAttribute('data-route', route),

    /** Finds a toast that shows, or that has come and gone since the last tap: a busy machine may look too late. */
    expectToast: (text: string | RegExp) =>
      expect
        .poll(async () => (await page.locator('html').getAttribute('data-toasts')) ?? '', {
          intervals: [100],
        })
        .toMatch(text),

    /** The records that were logged under a name. They arrive a little later, so use `expect.poll`. */
    tracked: (name: string) => analytics.filter((entry) => entry.name === name).map((entry) => entry.record),

    stored: <Key extends keyof StorageKeys>(key: Key): Promise<StorageKeys[Key] | undefined> =>
      page.evaluate((name) => JSON.parse(localStorage.getItem(name) ?? 'null') ?? undefined, key as string),

    /**
     * Gives a device service a provider; call it before `open`. `create` runs in the browser, so it sees
     * nothing of the test but `input`.
     */
    async provide<Name extends keyof Providers, Input = undefined>(
      name: Name,
      create: (input: Input) => Providers[Name],
      input?: Input,
    ) {
      await page.addInitScript(`(${install})(${JSON.stringify(name)}, (${create})(${JSON.stringify(input)}))`)
    },

    /** The arguments of each call that a provider got: `app.provided('share.toWeChat')`. */
    provided: (method: `${keyof Providers}.${string}`) =>
      providerCalls.filter((call) => call.name === method).map((call) => call.args),
  }
}

/** Runs in the browser: puts a provider in place, and records the calls that it gets. */
function install(name: string, service: Record<string, unknown>) {
  for (const [key, method] of Object.entries(service)) {
    if (typeof method !== 'function') continue
    service[key] = (...args: unknown[]) => {
      void noteProviderCall(`${name}.${key}`, JSON.parse(JSON.stringify(args)))
      return method.apply(service, args)
    }
  }
  globalThis.tavioProviders = { ...globalThis.tavioProviders, [name]: service }
}
