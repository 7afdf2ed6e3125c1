import { until } from '@vueuse/core'
import { computed, shallowRef, watch, type Component } from 'vue'
import { mirrorHistory, watchHistory } from '@/platform/history'
import { parseAddress, type Destination } from './address'
import { cancelDialog } from './dialog'
import { createPage, ownerOf, requestReload, type Page, type PageSettings } from './page'
import { hideLoading, msg } from './toast'

export interface Target extends Destination {
  /** The address was typed into the address bar or came with a link. */
  fromOutside: boolean
}

export interface NavigationSetup {
  /** The address of the entry page. */
  home: string
  /** The address of the page with which the user begins. */
  firstScreen(): string
  /** Undefined for a route that the page table does not hold. */
  settings(route: string): PageSettings | undefined
  /** Undefined for a route without a page. */
  load(route: string): Promise<{ default: Component } | undefined>
  /** Whether a link from outside may not open this page, though the page table lets it. */
  refusesLink(to: Destination): boolean
  /** Where such a link leads, with what it may say. */
  resolveLink(to: Destination): Destination
  /** False drops the change. The guard may make another change in its place. */
  beforeEach(to: Target, from: Destination | undefined): boolean
  afterEach(): void
  /** True for the sign-in screen while nobody is signed in: what lies below it is not for everybody. */
  isBarrier(page: Destination): boolean
  /** Drawn in a page's place until its script has come; it offers to try again. */
  pending: Component
}

type Change = 'open' | 'pick' | 'replace' | 'relaunch' | 'tab'

const LOAD_TIMEOUT_MS = 20_000

let setup: NavigationSetup | undefined

const stack = shallowRef<Page[]>([])
/** Tab pages stay alive while another tab shows, until the next relaunch. */
const tabs = shallowRef<Page[]>([])
const inForeground = shallowRef(true)

/** How the latest change should look. */
export const motion = shallowRef<'forward' | 'back' | 'none'>('none')

/** Every page that is alive, oldest first. */
export const livePages = computed(() =>
  [...new Set([...tabs.value, ...stack.value])].sort((a, b) => a.id - b.id),
)

/** The stack, bottom first. */
export const currentPages = (): readonly Page[] => stack.value
export const topPage = () => stack.value.at(-1)

/** Names a page, and whose it is, to a doctor who has gone elsewhere by now; undefined while it is on top. */
export const nameFromElsewhere = (page: Page | undefined, what = page?.settings.title) =>
  page && page !== topPage() ? [ownerOf(page)?.name, what].filter(Boolean).join(' ') : undefined

/** For what was saved after its own page had closed: the page that shows by now loads again. */
export const refreshTopPage = () => requestReload(topPage())

function markPlaces() {
  for (const page of livePages.value) {
    page.place = page === topPage() ? 'top' : stack.value.includes(page) ? 'covered' : 'gone'
    page.visible = inForeground.value && page.place === 'top'
  }
}

/** The top page counts as hidden while the app is in the background. */
export function setForeground(value: boolean) {
  inForeground.value = value
  markPlaces()
}

function syncHistory() {
  const addresses = stack.value.map((page) => page.address)
  const [root] = stack.value
  // A lone page that may hold the back key needs an entry to go back from.
  if (root && addresses.length === 1 && root.backHolders.length) addresses.push(root.address)
  const picker = stack.value.findIndex((page) => page.isPicker)
  const teams = stack.value.map(({ team }) => team)
  mirrorHistory(addresses, { teams, resumable: picker > 0 ? picker : undefined })
}

let syncing = false

/** Changes made in one go reach the browser's history as one. */
function syncHistorySoon() {
  if (syncing) return
  syncing = true
  queueMicrotask(() => {
    syncing = false
    syncHistory()
  })
}

function markErrands(page: Page | undefined, isLate: boolean) {
  for (const errand of page?.runningActions ?? []) errand.isLate = isLate
}

/** A doctor who touches a page is back on it, so that the work under way there may open the next page again. */
export const noteTouch = () => markErrands(topPage(), false)

function commit(pages: Page[], how: typeof motion.value) {
  const left = topPage()
  const closed = stack.value.filter((page) => !pages.includes(page))
  motion.value = how
  stack.value = pages
  for (const page of closed) page.place = 'gone'
  markPlaces()
  const top = topPage()
  if (left !== top) {
    // The loading layer was for the page that is left.
    hideLoading()
    if (!top?.isPicker) markErrands(left, true)
  }
  if (top && !top.component) void loadPage(top)
  syncHistorySoon()
  setup?.afterEach()
}

export const pendingPage = () => setup?.pending

/** Fetches the script of a page that is on the stack already. Until it has come, the page says that it loads. */
export async function loadPage(page: Page) {
  page.failed = false
  const timer = setTimeout(() => (page.failed = true), LOAD_TIMEOUT_MS)
  try {
    page.component = (await setup?.load(page.route))?.default
  } catch (failure) {
    console.info('page not loaded', failure)
  } finally {
    clearTimeout(timer)
    page.failed = !page.component
  }
}

/** Has a page's script at hand before anybody opens it. What fails now is fetched again by the tap. */
export const fetchAhead = (route: string) => void setup?.load(route).catch(() => {})

function destinationOf(address: string, fromOutside: boolean) {
  const to = parseAddress(address)
  return fromOutside && setup ? setup.resolveLink(to) : to
}

/** Whether a link from outside may open this address. */
export function mayFollow(address: string) {
  const to = destinationOf(address, true)
  const settings = setup?.settings(to.route)
  return !!settings && !settings.inner && !setup?.refusesLink(to)
}

function change(how: Change, address: string, fromOutside: boolean) {
  const to = destinationOf(address, fromOutside)
  const settings = setup?.settings(to.route)
  if (!settings) {
    msg('页面不存在')
    return false
  }
  if (fromOutside && !mayFollow(address)) {
    msg('该页面不能通过链接打开')
    return false
  }
  const top = topPage()
  if (!setup?.beforeEach({ ...to, fromOutside }, top)) return false

  const kind = settings.tab && how !== 'relaunch' ? 'tab' : how
  let page = kind === 'tab' ? tabs.value.find((tab) => tab.route === to.route) : undefined
  if (!page) {
    page = createPage(to, settings)
    page.isPicker = kind === 'pick'
    page.isLinked = fromOutside
    if (kind === 'open' || kind === 'pick') page.opener = top
    // The page that takes another's place works on in its team.
    if (kind === 'replace' && top)
      Object.assign(page, { opener: top.opener, isLinked: top.isLinked, team: page.team ?? top.team })
  }

  if (kind === 'relaunch') tabs.value = []
  if (settings.tab && !tabs.value.includes(page)) tabs.value = [...tabs.value, page]
  if (kind === 'open' || kind === 'pick') commit([...stack.value, page], 'forward')
  else commit([...(kind === 'replace' ? stack.value.slice(0, -1) : []), page], 'none')
  return true
}

function mover(kind: Change) {
  /** Whether the change took place. An empty address does nothing. */
  return (address: string | undefined, { fromOutside = false } = {}) =>
    !!address && change(kind, address, fromOutside)
}

/** Opens a page on top of the stack. */
export const openPage = mover('open')
/** Opens a page whose result the top one awaits. A reload closes it, since its pick would reach nobody. */
export const openPicker = mover('pick')
/** Opens a page in place of the top one. */
export const replacePage = mover('replace')
/** Closes every page, the tabs too, and opens this one. */
export const relaunch = mover('relaunch')
/** Closes the pages above the tabs and shows this tab as it was left. */
export const switchTab = mover('tab')

/**
 * Closes a page, wherever it lies, and the `count - 1` below it, without asking them; but never the first,
 * unless others lie above it. The only page gives way to the first screen.
 */
export function closePage(page: Page | undefined, count = 1) {
  const at = page ? stack.value.indexOf(page) : -1
  if (at < 0) return false
  const last = stack.value.length - 1
  if (last === 0) return !!setup && change('relaunch', setup.firstScreen(), false)
  const kept = at === 0 ? 0 : Math.max(1, at + 1 - count)
  commit([...stack.value.slice(0, kept), ...stack.value.slice(at + 1)], at === last ? 'back' : 'none')
  return true
}

/** Closes all that lies below the page of a route, the tabs too. */
export function closeBelow(route: string) {
  tabs.value = []
  commit(stack.value.slice(stack.value.findIndex((page) => page.route === route)), 'none')
}

/** Shows a page that lies further down in place of the top one. A picker that it has opened closes. */
export function bringUp(page: Page, top: Page) {
  if (top !== topPage() || !stack.value.includes(page)) return
  const isLeft = (other: Page) =>
    other !== top && other !== page && !(other.isPicker && other.opener === page)
  commit([...stack.value.filter(isLeft), page], 'none')
}

/** Closes the `count` pages on top. */
export const goBack = (count = 1) => closePage(topPage(), count)

const isEdited = ({ guards }: Page) => guards.some((guard) => guard.isEdited())
const isBarrier = (page: Page) => !!setup?.isBarrier(page)

export const hasUnsavedEdits = () => stack.value.some(isEdited)

const isStepTo = (end: Page | undefined, page: Page): boolean =>
  !!end && (end === page || (!end.isLinked && isStepTo(end.opener, page)))

/**
 * Comes before all pages are taken away: uncovers each one with unsaved edits and lets it ask. Resolves with false if
 * one is to stay. The pages that led to `end`, which takes them away, need no question.
 */
export async function mayLeaveAll(end?: Page) {
  for (const page of stack.value.filter((page) => isEdited(page) && !isStepTo(end, page)).reverse()) {
    if (page.place === 'covered') {
      if (stack.value.some(isBarrier)) return false
      commit(stack.value.slice(0, stack.value.indexOf(page) + 1), 'back')
    }
    for (const guard of page.guards) if (guard.isEdited() && !(await guard.ask())) return false
  }
  return true
}

function isBackHeld() {
  // The loading layer would cover the question, or the page below.
  hideLoading()
  const holders = [...(topPage()?.backHolders ?? [])].reverse()
  return cancelDialog() || holders.some((holds) => holds())
}

/**
 * The step of the arrow, the back key and the swipe: an open dialog or the page may hold it. False on a first screen
 * with nothing to close, where the back key leaves the app.
 */
export function requestBack() {
  if (isBackHeld()) return true
  const { tab, root } = topPage()?.settings ?? {}
  if (tab || (root && stack.value.length === 1)) return false
  goBack()
  return true
}

function onBrowserBack(steps: number) {
  if (isBackHeld()) return syncHistory()
  if (stack.value.length === 1) return history.back()
  // A jump over several pages ends at one with unsaved edits, which the next press asks about.
  const end = stack.value.findLastIndex((page) => isEdited(page) || isBarrier(page))
  goBack(Math.min(steps, stack.value.length - 1 - end))
}

/** Follows an address that the app has not opened, such as a typed one. A tab would take all other pages away. */
async function onArrival(address: string, fromOutside: boolean) {
  if (setup?.settings(destinationOf(address, fromOutside).route)?.tab && hasUnsavedEdits()) {
    syncHistory()
    if (!(await mayLeaveAll())) return
  }
  if (!openPage(address, { fromOutside })) syncHistory()
}

function restore(steps: { address: string; team?: string }[], { settings, beforeEach }: NavigationSetup) {
  const pages = steps
    .filter(({ address }, index) => index !== 1 || address !== steps[0]?.address)
    .flatMap(({ address, team }) => {
      const to = parseAddress(address)
      const known = settings(to.route)
      if (!known) return []
      const page = createPage(to, known)
      page.team = team ?? page.team
      return [page]
    })
  const top = pages.at(-1)
  if (!top || !beforeEach({ ...top, fromOutside: false }, undefined)) return
  pages.forEach((page, index) => (page.opener = pages[index - 1]))
  tabs.value = pages.filter((page) => page.settings.tab)
  commit(pages, 'none')
}

/**
 * Opens the first page: the stack that a reload interrupted, else the link in the address bar,
 * else the user's first screen. Resolves once the page can be drawn.
 */
export async function startNavigation(given: NavigationSetup) {
  setup = given
  const { restored, link } = watchHistory({
    back: onBrowserBack,
    arrived: (address, fromOutside) => onArrival(address || given.home, fromOutside),
  })
  watch(() => [topPage()?.backHolders.length, ...stack.value.map(({ team }) => team)], syncHistorySoon)

  const isEntry = (address?: string) => address === '/' || address === given.home
  if (restored && !isEntry(restored.at(-1)?.address)) restore(restored, given)
  else if (!isEntry(link)) relaunch(link, { fromOutside: true })
  if (!topPage()) relaunch(given.firstScreen())
  if (!topPage()) relaunch(given.home)
  await until(() => topPage()?.component || topPage()?.failed).toBeTruthy()
}
