import { gzipSync } from 'node:zlib'
import type { Browser, Page } from '@playwright/test'
import { PHONE } from '../e2e/support/phone'
import { signInStorage, storeAtNextStart } from '../e2e/support/storage'
import type { Account } from '../sandbox/seed/accounts'
import type { Sandbox } from '../sandbox/server'

const CPU_SLOWDOWN = 4
const FIRST_SCREEN = process.env.FIRST_SCREEN ?? '/pages/home'

declare global {
  /**
   * Waits for a page: gives the time of the first frame in which the page stack has this depth and the page shows the
   * text.
   */
  function drawnAtDepth(depth: number, text?: string): Promise<number>
  var firstScreen: Promise<number>
  /** The time at which the home page has loaded its lower half, too. */
  var wholeHome: Promise<number>
}

// The script that measures in the page. It is text, since the bench's own compiler would add helpers that the page does
// not have.
const STOPWATCH = `
  window.drawnAtDepth = (depth, text = '') => new Promise((resolve, reject) => {
    const limit = setTimeout(() => reject(new Error('No page was drawn at depth ' + depth)), 20000)
    const observer = new MutationObserver(check)
    function check() {
      const top = document.querySelector('[data-top]')
      const shown = top?.textContent.trim()
      if (document.querySelectorAll('[data-route]').length !== depth) return
      if (!shown || !shown.includes(text)) return
      observer.disconnect()
      clearTimeout(limit)
      requestAnimationFrame(() => setTimeout(() => resolve(performance.now())))
    }
    observer.observe(document, { childList: true, subtree: true, attributeFilter: ['data-top'] })
    check()
  })
  window.firstScreen = drawnAtDepth(1)
  window.wholeHome = drawnAtDepth(1, '我的待办')
  wholeHome.catch(() => {})`

/** Starts the app on a new, slow phone with a signed-in user, and measures it. */
export async function onNewPhone<Result>(
  browser: Browser,
  sandbox: Sandbox,
  measure: (page: Page) => Promise<Result>,
  account: Account = 'doctor',
) {
  const page = await browser.newPage({ ...PHONE, reducedMotion: 'reduce' })
  const devtools = await page.context().newCDPSession(page)
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN })
  await storeAtNextStart(page, signInStorage(sandbox, account))
  await page.addInitScript(STOPWATCH)
  await page.goto(`${sandbox.url}/#${FIRST_SCREEN}`)
  await page.evaluate(() => firstScreen)
  const result = await measure(page)
  await page.close()
  return result
}

/** Lighthouse's slow phone network: the latency in milliseconds, and the bytes per second. */
const WEAK_LINE = { offline: false, latency: 562.5, downloadThroughput: 180_000, uploadThroughput: 84_000 }

type Visit = { address: string; until: string; as?: string }

/** Opens the app at an address on a slow network. With `after`, an earlier visit on a fast one has filled the cache. */
async function onWeakLine<Result>(
  browser: Browser,
  sandbox: Sandbox,
  { address, until, as }: Visit,
  measure: (page: Page) => Promise<Result>,
  after?: (page: Page) => Promise<unknown>,
) {
  const page = await browser.newPage({ ...PHONE, reducedMotion: 'reduce' })
  const devtools = await page.context().newCDPSession(page)
  if (as) await storeAtNextStart(page, signInStorage(sandbox, as))
  async function start() {
    await page.goto(`${sandbox.url}/#${address}`)
    await page.getByText(until).first().waitFor()
  }
  if (after) {
    await start()
    await after(page)
    await page.goto('about:blank')
  }
  await devtools.send('Emulation.setCPUThrottlingRate', { rate: CPU_SLOWDOWN })
  await devtools.send('Network.emulateNetworkConditions', WEAK_LINE)
  await start()
  const result = await measure(page)
  await page.close()
  return result
}

const now = (page: Page) => page.evaluate(() => performance.now())

/** The time until a page shows `until`, on a slow network. With `again`, its scripts are cached. */
export const firstSight = (
  browser: Browser,
  sandbox: Sandbox,
  address: string,
  { again = false, ...visit }: Omit<Visit, 'address'> & { again?: boolean },
) => onWeakLine(browser, sandbox, { address, ...visit }, now, again ? async () => {} : undefined)

/** The number of scripts and styles that the page has requested since the list of patients was loaded. */
const filesSinceList = (page: Page) =>
  page.evaluate(() => {
    const fetched = performance.getEntriesByType('resource') as PerformanceResourceTiming[]
    const list = fetched.find(({ name }) => name.endsWith('/team/patient/list'))
    return fetched.filter(
      ({ name, startTime }) => /\.(m?js|css)$/.test(name) && startTime > (list?.responseEnd ?? 0),
    ).length
  })

const READING_MS = 2000

/** The time from the tap on the first patient of the list until the record shows, and the files that it took. */
export function patientOfList(browser: Browser, sandbox: Sandbox, { again = false } = {}) {
  async function openPatient(page: Page) {
    await page.waitForTimeout(READING_MS)
    const tapped = await now(page)
    await page.getByText('查看详情').first().click()
    await page.getByRole('tabpanel').waitFor()
    return { ms: (await now(page)) - tapped, files: await filesSinceList(page) }
  }
  const list = { address: '/pages/patient/list', until: '查看详情', as: 'doctor' }
  return onWeakLine(browser, sandbox, list, openPatient, again ? openPatient : undefined)
}

/** The time until the first screen showed, and the gzipped script and style that had arrived when it was whole. */
export async function startUp(page: Page) {
  const ms = await page.evaluate(() => firstScreen)
  const isHome = await page.locator('.home').count()
  const wholeMs = isHome ? await page.evaluate(() => wholeHome) : ms
  const files = await page.evaluate(
    (shownAt) =>
      (performance.getEntriesByType('resource') as PerformanceResourceTiming[])
        .filter(({ name, responseEnd }) => responseEnd <= shownAt && /\.(m?js|css)$/.test(name))
        .map(({ name }) => name),
    wholeMs,
  )
  let bytes = 0
  for (const file of new Set(files)) bytes += gzipSync(await (await fetch(file)).arrayBuffer()).length
  return { ms, kilobytes: bytes / 1024 }
}

/** Opens a page on top of the others, and gives the time until it is drawn. */
export const open = (page: Page, address: string) =>
  page.evaluate(async (path) => {
    const depth = document.querySelectorAll('[data-route]').length + 1
    const drawn = drawnAtDepth(depth)
    const started = performance.now()
    // Adds the depth to the address, since setting the hash to the current address would open nothing.
    location.hash = `${path}${path.includes('?') ? '&' : '?'}depth=${depth}`
    return (await drawn) - started
  }, address)

/** Goes back from the page on top, and gives the time until the page below is drawn. */
export const close = (page: Page) =>
  page.evaluate(() => {
    const drawn = drawnAtDepth(document.querySelectorAll('[data-route]').length - 1)
    history.back()
    return drawn
  })

/** The memory that the page uses after a garbage collection. */
export async function memory(page: Page) {
  const devtools = await page.context().newCDPSession(page)
  // Waits until replies and timers of the last page have ended.
  await page.waitForTimeout(1000)
  await devtools.send('HeapProfiler.collectGarbage')
  await devtools.send('HeapProfiler.collectGarbage')
  const { usedSize } = await devtools.send('Runtime.getHeapUsage')
  const { nodes, jsEventListeners } = await devtools.send('Memory.getDOMCounters')
  return { heap: usedSize / 1024, nodes, listeners: jsEventListeners }
}
