import { until } from '@vueuse/core'
import { computed, shallowRef, watch, type Component } from 'vue'
import { mirrorHistory, watchHistory } from '@/platform/history'
import { parseAddress, type Destination } from './address'
import { cancelDialog } from './dialog'
import { createPage, personOf, requestReload, type Page, type PageSettings } from './page'
import { hideLoading, msg } from './toast'

/** The address that is to be opened. */
export interface Target extends Destination {
  /** Whether the address was typed into the address bar or came with a link. */
  fromOutside: boolean
}

/** What the navigation must know about the app's pages and its user. */
export interface NavigationSetup {
  /** The address of the entry page. */
  home: string
  /** The address of the page with which the user begins. */
  firstScreen(): string
  /** The doctor whose pages are open, also while the server has ended the sign-in. */
  owner(): string | undefined
  /** The window settings of a route; undefined if the page table does not hold it. */
  settings(route: string): PageSettings | undefined
  /** Loads the script of a route's page; undefined for a route without a page. */
  load(route: string): Promise<{ default: Component } | undefined>
  /** Whether a link from outside may not open this page, though the page table lets it. */
  refusesLink(to: Destination): boolean
  /** The page that a link from outside opens, without the parts of the query that a link may not set. */
  resolveLink(to: Destination): Destination
  /** Called before a page opens. False stops the change, and this guard may then open another page instead. */
  beforeEach(to: Target, from: Destination | undefined): boolean
  afterEach(): void
  /**
   * Whether nobody may go back from this page. True for the sign-in screen while nobody is signed in, since the pages
   * below it must stay covered.
   */
  isBarrier(page: Destination): boolean
  /** The component that is drawn in a page's place until its script has come; it offers to try again. */
  pending: Component
}

type Change = 'open' | 'pick' | 'replace' | 'relaunch' | 'tab'

const LOAD_TIMEOUT_MS = 20_000

let setup: NavigationSetup | undefined

const stack = shallowRef<Page[]>([])
/** The tab pages that have been opened. They stay alive while another tab shows, until the next relaunch. */
const tabs = shallowRef<Page[]>([])
const inForeground = shallowRef(true)

/** The animation with which the pages change: as on opening a page, as on going back, or none. */
export const motion = shallowRef<'forward' | 'back' | 'none'>('none')

/** Every page that is alive, oldest first. */
export const livePages = computed(() =>
  [...new Set([...tabs.value, ...stack.value])].sort((a, b) => a.id - b.id),
)

/** The pages that are open, from the bottom of the stack to the top. */
export const currentPages = (): readonly Page[] => stack.value
export const topPage = () => stack.value.at(-1)

/**
 * The name of a page and of its patient, for a toast that shows while another page is on top; undefined while the page
 * itself is.
 */
export const nameFromElsewhere = (page: Page | undefined) =>
  page && page !== topPage()
    ? [personOf(page)?.name, page.settings.title].filter(Boolean).join(' ')
    : undefined

/** Reloads the data of the page on top, after a page that has closed by now has saved something. */
export const refreshTopPage = () => requestReload(topPage())

function markPlaces() {
  for (const page of livePages.value) {
    page.place = page === topPage() ? 'top' : stack.value.includes(page) ? 'covered' : 'gone'
    page.visible = inForeground.value && page.place === 'top'
  }
}

/** Notes whether the app is in the foreground. While it is in the background, the top page counts as hidden, too. */
export function setForeground(value: boolean) {
  inForeground.value = value
  markPlaces()
}

function syncHistory() {
  const addresses = stack.value.map((page) => page.address)
  const [root] = stack.value
  // Gives a lone page that may hold the back key a second history entry: from the first one, going back would leave the
  // app.
  if (root && addresses.length === 1 && root.backHolders.length) addresses.push(root.address)
  const picker = stack.value.findIndex((page) => page.isPicker)
  const teams = stack.value.map(({ team }) => team)
  mirrorHistory(addresses, { teams, owner: setup?.owner(), resumable: picker > 0 ? picker : undefined })
}

let syncing = false

/**
 * Copies the page stack to the browser's history a moment later, so that several changes made in one go arrive as one.
 */
function syncHistorySoon() {
  if (syncing) return
  syncing = true
  queueMicrotask(() => {
    syncing = false
    syncHistory()
  })
}

function markActions(page: Page | undefined, isLate: boolean) {
  for (const action of page?.runningActions ?? []) action.isLate = isLate
}

/** Notes that the doctor has touched the top page: the actions that run on that page may open the next page again. */
export const noteTouch = () => markActions(topPage(), false)

function commit(pages: Page[], how: typeof motion.value) {
  const left = topPage()
  const closed = stack.value.filter((page) => !pages.includes(page))
  motion.value = how
  stack.value = pages
  for (const page of closed) page.place = 'gone'
  markPlaces()
  const top = topPage()
  if (left !== top) {
    // Hides the loading layer, which was for the page that is left.
    hideLoading()
    if (!top?.isPicker) markActions(left, true)
  }
  if (top && !top.component) void loadPage(top)
  syncHistorySoon()
  setup?.afterEach()
}

/** The component that is drawn in a page's place until its script has come. */
export const pagePlaceholder = () => setup?.pending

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

/** Loads a page's script before anybody opens the page. If that fails, the tap loads the script again. */
export const fetchAhead = (route: string) => void setup?.load(route).catch(() => {})

function destinationOf(address: string, fromOutside: boolean) {
  const to = parseAddress(address)
  return fromOutside && setup ? setup.resolveLink(to) : to
}

/** Whether a link from outside may open this address. */
export function mayFollow(address: string) {
  const to = destinationOf(address, true)
  const settings = setup?.settings(to.route)
  return !!settings && !settings.closedToLinks && !setup?.refusesLink(to)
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
  // A tab closes all other pages. If a link leads to one, those with unsaved edits ask first.
  if (kind === 'tab' && how === 'open' && hasUnsavedEdits()) {
    void mayLeaveAll().then((mayGo) => mayGo && switchTab(address, { fromOutside }))
    return false
  }
  let page = kind === 'tab' ? tabs.value.find((tab) => tab.route === to.route) : undefined
  if (!page) {
    page = createPage(to, settings)
    page.isPicker = kind === 'pick'
    page.isLinked = fromOutside
    if (kind === 'open' || kind === 'pick') page.opener = top
    // A page that replaces another one keeps the other one's team.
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
  /** Changes the pages, and tells whether that was possible. An empty address does nothing. */
  return (address: string | undefined, { fromOutside = false } = {}) =>
    !!address && change(kind, address, fromOutside)
}

/** Opens a page on top of the stack. */
export const openPage = mover('open')
/** Opens a page that returns a pick to the page below. A reload closes the picker, since nobody would take its pick. */
export const openPicker = mover('pick')
/** Opens a page in place of the top one. */
export const replacePage = mover('replace')
/** Closes every page, the tabs too, and opens the page of this address. */
export const relaunch = mover('relaunch')
/** Closes the pages above the tabs and shows the tab of this address as it was left. */
export const switchTab = mover('tab')

/**
 * Closes a page, wherever it is in the stack, and the `count - 1` pages below it, without a question. The lowest page
 * closes only if it is `page` itself. If it is also the only page, the first screen takes its place.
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

/** Closes all pages below the page of this route, and all tabs. */
export function closeBelow(route: string) {
  tabs.value = []
  commit(stack.value.slice(stack.value.findIndex((page) => page.route === route)), 'none')
}

/**
 * Shows a page from further down in the stack, and closes the top one. A picker that the shown page had opened closes,
 * too.
 */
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
 * Called before all pages close: uncovers each page with unsaved edits and lets it ask. Resolves with false if one of
 * them stays. `end` is the page that closes the others: neither this page nor those that led to it are asked.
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
  // Hides the loading layer, which would cover the question, or the page below.
  hideLoading()
  const holders = [...(topPage()?.backHolders ?? [])].reverse()
  return cancelDialog() || holders.some((holds) => holds())
}

/**
 * Goes back one step, for the arrow, the back key and the swipe, unless an open dialog or the page holds the step.
 * False on a first screen with nothing to close, where the back key leaves the app.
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
  // A jump back over several pages ends at the first one with unsaved edits, which the next press asks about.
  const end = stack.value.findLastIndex((page) => isEdited(page) || isBarrier(page))
  goBack(Math.min(steps, stack.value.length - 1 - end))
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
 * else the user's first screen. Resolves once the page can be drawn. The browser's history also leads back to pages from
 * before a sign-out, which are not opened again.
 */
export async function startNavigation(given: NavigationSetup) {
  setup = given
  const { restored, owner, link } = watchHistory({
    back: onBrowserBack,
    arrived(address, fromOutside) {
      if (!openPage(address || given.home, { fromOutside })) syncHistory()
    },
  })
  watch(() => [topPage()?.backHolders.length, ...stack.value.map(({ team }) => team)], syncHistorySoon)

  const isEntry = (address?: string) => address === '/' || address === given.home
  const isOthers = !!owner && owner !== given.owner()
  if (restored && !isOthers && !isEntry(restored.at(-1)?.address)) restore(restored, given)
  else if (!restored && !isEntry(link)) relaunch(link, { fromOutside: true })
  if (!topPage()) relaunch(given.firstScreen())
  if (!topPage()) relaunch(given.home)
  await until(() => topPage()?.component || topPage()?.failed).toBeTruthy()
}
