import { setTimeout as sleep } from 'node:timers/promises'
import type { Page, Request } from '@playwright/test'
import { withQuery } from '@/runtime/address'
import type { PageSettings } from '@/runtime/page'
import { pageTable, type Route } from '@/urls/pageTable'
import type { Sandbox } from '../../sandbox/server'
import type { World } from '../../sandbox/world'
import type { App } from './app'
import { WRITES } from './earlySuccess'
import { expect } from './journey'
import { openOnTop } from './openOnTop'
import { sampleOf } from './samples'

/** The page on top of which the tour opens the others. It calls no server. */
const BASE = 'pages/contact'
/** The page that the doctor opens after leaving one that is still saving. It calls no server, either. */
const NEXT = 'pages/feedback/list'
const WRITING =
  /^(保存|提交|确定|确认|发送|发布|完成|删除|移除|同意|拒绝|通过|接受|注册|开始|下一步|立即|添加|设置|切换|结束|签署|审核|申请|邀请|发放|推荐)/
/** How often back is pressed at most: a page may first close a dialog, a guide and a sheet. */
const BACK_PRESSES = 4

/** Waits until the direct effect of a tap has been drawn. */
const drawn = (page: Page) =>
  page.evaluate(() => new Promise((shown) => requestAnimationFrame(() => setTimeout(shown, 30))))

/** Returns a function that waits until the page has its files and replies, and has drawn them. */
export function watchRequests(page: Page) {
  const open = new Set<Request>()
  page.on('request', (request) => {
    if (['fetch', 'script', 'stylesheet'].includes(request.resourceType())) open.add(request)
  })
  page.on('requestfinished', (request) => open.delete(request))
  page.on('requestfailed', (request) => open.delete(request))

  return async function settled(patience = 3000) {
    const deadline = Date.now() + patience
    do {
      while (open.size && Date.now() < deadline) await sleep(10)
      await drawn(page)
    } while (open.size && Date.now() < deadline)
    // Forgets the requests that are left: streams, and requests of closed pages, never report their end.
    open.clear()
  }
}

/** Presses back only if the page is still on top. A page may leave by itself, and back would then leave the app. */
const pressBackOn = (page: Page, route: Route) =>
  page.evaluate(
    (route) =>
      new Promise<unknown>((pressed) => {
        const isOnTop = document.querySelector(`[data-top][data-route="${route}"]`)
        // Doesn't go back from the first page, which a tab may be: that would leave the app.
        if (!isOnTop || !history.state?.depth) return pressed(false)
        addEventListener('popstate', pressed, { once: true })
        setTimeout(pressed, 2000)
        history.back()
      }),
    route,
  )

/** What a tour through the app's pages visits and checks. */
export interface Tour {
  routes: Route[]
  /** Lists the faults of the page on top. */
  flaws(): Promise<string[]>
  /** Gives a route another query than its sample has. */
  query?(route: Route): object
}

/**
 * Opens each route with its sample, checks the page and goes back. The app is restarted only if a sample needs another
 * account or other storage.
 */
export async function tour(app: App, world: World, { routes, flaws, query }: Tour) {
  const { page, screen } = app
  const settled = watchRequests(page)
  const dialogs = page.getByRole('dialog')
  const topRoute = () => screen.getAttribute('data-route')
  const stops = routes
    .map((route) => {
      const sample = sampleOf(route, world)
      const start = { as: sample.as, storage: { ...sample.storage, ...sample.handOver } }
      // Lists what the start needs. A page deletes what the previous screen has stored for it, so each such route needs
      // a restart.
      return { route, sample, start, needs: JSON.stringify([start, sample.handOver && route]) }
    })
    .sort((a, b) => a.needs.localeCompare(b.needs))

  /** Checks that going back leaves the page, or asks whether to leave. */
  async function leaves(route: Route) {
    for (let presses = 0; presses < BACK_PRESSES && (await topRoute()) === route; presses++) {
      const before = await dialogs.count()
      await pressBackOn(page, route)
      await settled()
      if ((await dialogs.count()) > before) return
    }
    await expect.soft(screen, `back leaves ${route}`).not.toHaveAttribute('data-route', route)
  }

  let running: string | undefined
  for (const { route, sample, start, needs } of stops) {
    const address = withQuery(`/${route}`, query?.(route) ?? sample.query)
    const { tab }: PageSettings = pageTable[route]
    // Whether the page is started by itself, since going back can't leave it.
    const standsAlone = tab || sample.as === null || route === BASE
    if (standsAlone) await app.open(address, start)
    else {
      if (needs !== running || (await app.routes()).join() !== BASE) await app.open(`/${BASE}`, start)
      await openOnTop(page, route, address)
    }
    running = standsAlone ? undefined : needs
    await settled()
    await expect.configure({ soft: true }).poll(flaws, route).toEqual([])
    if (!standsAlone && !sample.holdsBack) await leaves(route)
    expect.soft(app.uncaught.splice(0), `uncaught errors on ${route}`).toEqual([])
  }
}

/**
 * On each route, taps something that writes while the server holds every reply. Then goes back and opens another page,
 * which the late replies must not affect. Back may not offer to cancel a call that has gone out, and a page that was
 * saved must be gone when the doctor returns.
 */
export async function leaveDuringSaves(app: App, { world, control, calls }: Sandbox, routes: Route[]) {
  const { page, screen } = app
  const settled = watchRequests(page)
  const dialogs = page.getByRole('dialog')
  const saving = page.getByRole('progressbar', { name: '正在保存..' })
  let refusals = 0
  page.on('response', async (response) => {
    const reply = (await response.json().catch(() => ({}))) as { success?: boolean }
    if (reply.success === false) refusals++
  })
  await page.clock.install()

  for (const route of routes) {
    const { query, as, storage, handOver, leadsTo = route } = sampleOf(route, world)
    // Skips the pages for visitors without a session, who can't go on to other pages.
    if (as === null) continue
    await app.open(`/${BASE}`, { as, storage: { ...storage, ...handOver } })
    await openOnTop(page, route, withQuery(`/${route}`, query))
    await settled()
    for (const field of await screen.locator('input[type=text]:enabled, textarea:enabled').all())
      await field.fill('12', { timeout: 1000 }).catch(() => {})

    const writing = screen.getByRole('button', { name: WRITING, disabled: false }).filter({ visible: true })
    if ((await screen.getAttribute('data-route')) !== leadsTo || !(await writing.count())) continue
    control('holdNext', { path: '', times: Infinity })
    const before = calls.length
    await writing
      .last()
      .click({ timeout: 2000 })
      .catch(() => {})
    await drawn(page)
    const confirm = dialogs.last().getByRole('button', { name: WRITING }).last()
    if (await confirm.isVisible()) await confirm.click({ timeout: 300 }).catch(() => {})
    const isSent = calls.slice(before).some(({ path }) => WRITES.includes(path))

    for (let presses = 0; presses < 6; presses++) {
      const top = (await screen.getAttribute('data-route')) as Route
      if (top === BASE) break
      // Waits for the address, which changes a moment after the page. Going back before that would leave the app.
      await page.waitForFunction(() => {
        const top = document.querySelector<HTMLElement>('[data-top]')
        return top?.dataset.route && location.hash.startsWith(`#/${top.dataset.route}`)
      })
      await pressBackOn(page, top)
      await drawn(page)
      const drop = dialogs.getByRole('button', { name: /^(暂不保存|不保存|放弃|是)$/ })
      const isAsked = await drop.isVisible()
      if (isAsked) await drop.click()
      expect.soft(isAsked && isSent, `offers on ${route} to give up what has gone out`).toBe(false)
      if (await saving.isVisible()) break
    }
    const isSaving = await saving.isVisible()
    await app.visit(`/${NEXT}`)
    await app.expectRoute(NEXT)
    const team = await app.stored('teamId')

    refusals = 0
    control('clearFaults')
    control('release')
    await settled()
    await page.clock.runFor(3000)
    await settled()
    const now = [await screen.getAttribute('data-route'), await dialogs.count(), await app.stored('teamId')]
    expect.soft(now, `after ${route}`).toEqual([NEXT, 0, team])
    if (isSaving && !refusals) {
      await app.back()
      await expect.soft(screen, `${route} has left`).not.toHaveAttribute('data-route', route)
    }
    expect.soft(app.uncaught.splice(0), `uncaught errors after ${route}`).toEqual([])
  }
}
