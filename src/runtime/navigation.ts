import { computed, shallowRef, watch, type Component } from 'vue'
import { mirrorHistory, watchHistory } from '@/platform/history'
import { parseAddress, type Destination } from './address'
import { cancelDialog } from './dialog'
import { createPage, type Page, type PageSettings } from './page'
import { msg } from './toast'

export interface Target extends Destination {
  /** The address was typed into the address bar or came with a link. */
  fromOutside: boolean
}

export interface NavigationSetup {
  /** The address of the entry page. */
  home: string
  /** Undefined for a route that the page table does not hold. */
  settings(route: string): PageSettings | undefined
  /** Undefined for a route without a page. */
  load(route: string): Promise<{ default: Component }> | undefined
  /** False drops the change. The guard may start another change in its place. */
  beforeEach(to: Target, from: Destination | undefined): boolean
  afterEach(): void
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

function markVisible() {
  for (const page of livePages.value) page.visible = inForeground.value && page === topPage()
}

/** The top page is hidden and shown with the app. */
export function setForeground(value: boolean) {
  inForeground.value = value
  markVisible()
}

function syncHistory() {
  const addresses = stack.value.map((page) => page.address)
  const [root] = stack.value
  // A lone page that may hold the back key needs an entry to go back from.
  if (root && addresses.length === 1 && root.backHolders.length) addresses.push(root.address)
  const picker = stack.value.findIndex((page) => page.isPicker)
  mirrorHistory(addresses, picker > 0 ? picker : undefined)
}

interface Step {
  name: string
  done: Promise<boolean>
  /** Its page is on screen, and may itself ask for the same change, as when it closes on being uncovered. */
  shown?: boolean
}

let queue: Promise<unknown> = Promise.resolve()
let running: Step | undefined
/** The change asked for last, until it has run. */
let pending: Step | undefined

function commit(pages: Page[], how: typeof motion.value) {
  if (running) running.shown = true
  motion.value = how
  stack.value = pages
  markVisible()
  setup?.afterEach()
}

/** Changes run one after another. The same one twice in a row, before it shows, is a double tap. */
function enqueue(name: string, change: () => Promise<boolean>) {
  if (pending?.name === name && !pending.shown) return pending.done
  const done = queue
    .then(() => {
      running = step
      return change()
    })
    .finally(() => {
      if (pending !== step) return
      pending = undefined
      syncHistory()
    })
  const step: Step = (pending = { name, done })
  queue = Promise.allSettled([done])
  return done
}

/** Many browsers remember a failed import for good, but fetch the file again under a new address. */
function importAgain(failure: unknown): Promise<{ default: Component }> {
  const file = /\S+\.js$/.exec(String(failure))?.[0]
  if (!file?.startsWith(`${location.origin}/`)) throw failure
  return import(/* @vite-ignore */ `${file}?retry=${Date.now()}`)
}

async function loadComponent(route: string) {
  const loading = setup?.load(route)
  if (!loading) return void msg('页面不存在')
  let timer: ReturnType<typeof setTimeout> | undefined
  // Every later change waits for this one, going back too.
  const timeout = new Promise<never>((_, fail) => (timer = setTimeout(fail, LOAD_TIMEOUT_MS)))
  try {
    return (await Promise.race([loading.catch(importAgain), timeout])).default
  } catch {
    return void msg('页面加载失败，请检查网络后重试')
  } finally {
    clearTimeout(timer)
  }
}

async function change(asked: Change, address: string, fromOutside: boolean) {
  const to = parseAddress(address)
  const settings = setup?.settings(to.route)
  if (!settings) {
    msg('页面不存在')
    return false
  }
  if (!setup?.beforeEach({ ...to, fromOutside }, topPage())) return false

  const kind = settings.tab && asked !== 'relaunch' ? 'tab' : asked
  let page = kind === 'tab' ? tabs.value.find((tab) => tab.route === to.route) : undefined
  if (!page?.component) {
    const component = await loadComponent(to.route)
    if (!component) return false
    const top = topPage()
    page ??= createPage(to, settings)
    // The page that takes another's place works on in its team.
    const origin =
      kind === 'replace' ? { opener: top?.opener, team: page.team ?? top?.team } : { opener: top }
    Object.assign(page, {
      component,
      isPicker: kind === 'pick',
      ...(kind !== 'relaunch' && !settings.tab && origin),
    })
  }

  if (kind === 'relaunch') tabs.value = []
  if (settings.tab && !tabs.value.includes(page)) tabs.value = [...tabs.value, page]
  if (kind === 'open' || kind === 'pick') commit([...stack.value, page], 'forward')
  else commit([...(kind === 'replace' ? stack.value.slice(0, -1) : []), page], 'none')
  return true
}

function mover(kind: Change) {
  /** Resolves with whether the change took place. An empty address does nothing. */
  return (address: string | undefined, { fromOutside = false } = {}) =>
    address ? enqueue(`${kind} ${address}`, () => change(kind, address, fromOutside)) : Promise.resolve(false)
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

/** Closes `count` pages without asking them, but never the first. The only page gives way to the home page. */
export function goBack(count = 1) {
  return enqueue('back', async () => {
    if (stack.value.length === 1 && setup) return change('relaunch', setup.home, false)
    const pages = stack.value.slice(0, Math.max(1, stack.value.length - count))
    const uncovered = pages.at(-1)
    if (!uncovered) return false
    uncovered.component ??= await loadComponent(uncovered.route)
    if (!uncovered.component) return false
    commit(pages, 'back')
    return true
  })
}

function isBackHeld() {
  const holders = [...(topPage()?.backHolders ?? [])].reverse()
  return cancelDialog() || holders.some((holds) => holds())
}

/**
 * What the arrow, the back key and the swipe do: an open dialog or the page may hold them.
 * False on a first screen with nothing to close, where the back key leaves the app.
 */
export function requestBack() {
  if (isBackHeld()) return true
  const { tab, root } = topPage()?.settings ?? {}
  if (tab || (root && stack.value.length === 1)) return false
  void goBack()
  return true
}

function onBrowserBack(steps: number) {
  if (isBackHeld()) syncHistory()
  else if (stack.value.length > 1) void goBack(steps)
  else history.back()
}

async function restore(addresses: string[], { settings, beforeEach }: NavigationSetup) {
  const pages = addresses
    .filter((address, index) => index !== 1 || address !== addresses[0])
    .map(parseAddress)
    .flatMap((to) => {
      const known = settings(to.route)
      return known ? [createPage(to, known)] : []
    })
  pages.forEach((page, index) => (page.opener = pages[index - 1]))
  const top = pages.at(-1)
  if (!top || !beforeEach({ ...top, fromOutside: false }, undefined)) return false
  top.component = await loadComponent(top.route)
  if (!top.component) return false
  tabs.value = pages.filter((page) => page.settings.tab)
  commit(pages, 'none')
  return true
}

/**
 * Opens the first page: the stack that a reload interrupted, else the link in the address bar,
 * else `entry`, which start-up may choose by the user's role.
 */
export async function startNavigation(given: NavigationSetup, entry = given.home) {
  setup = given
  const { restored, link } = watchHistory({
    back: onBrowserBack,
    arrived: (address, fromOutside) => void openPage(address || given.home, { fromOutside }),
  })
  watch(
    () => topPage()?.backHolders.length,
    () => pending || syncHistory(),
  )

  const isEntry = (address?: string) => address === '/' || address === given.home
  if (restored && !isEntry(restored.at(-1))) await enqueue('restore', () => restore(restored, given))
  else if (!isEntry(link)) await relaunch(link, { fromOutside: true })
  await queue
  if (!topPage()) await relaunch(entry)
  if (!topPage() && entry !== given.home) await relaunch(given.home)
}
