import {
  getCurrentScope,
  hasInjectionContext,
  inject,
  onMounted,
  onScopeDispose,
  shallowReactive,
  watch,
  type Component,
  type InjectionKey,
} from 'vue'
import { nextPaint } from '@/platform/frame'
import type { Destination } from './address'

/** The window settings of one route. */
export interface PageSettings {
  title?: string
  /** The style of the standard bar: white, if absent. */
  bar?: 'blue' | 'white' | 'blue-dark-title'
  tab?: boolean
  /** Whether the page is somebody's first screen, though no tab: there is nothing to go back to. */
  root?: boolean
  /** How near the end of the page's content counts as having reached it, in px. */
  bottomDistance?: number
  noBounce?: boolean
  noBackSwipe?: boolean
  keyboardResizes?: boolean
  noScrollBar?: boolean
  /** Whether no link from outside may open the page, since it shows or does whatever its address says. */
  closedToLinks?: boolean
  /**
   * Whether nothing in the app leads to the page, only a link from outside; if the page is `closedToLinks`, too,
   * nothing does. `linkTo` refuses the route until this mark is taken away.
   */
  onlyByLink?: true
  /** Whether the page below stays visible. */
  overlay?: boolean
  background?: string
  /** The names of the fields in the page's query. Only the type check uses them. */
  query?: string
}

/** What holds a page with unsaved edits until the doctor has answered. */
export interface LeaveGuard {
  isEdited(): boolean
  /** Asks what to do with the edits. Resolves with true once the page may go. */
  ask(): Promise<boolean>
}

/** Work that a tap on a page has begun, such as a save that opens the next page at its end. */
interface RunningAction {
  /**
   * Whether the doctor has gone to another page meanwhile, so that this work must not open one any more. A tap after
   * coming back sets this to false again. A picker doesn't count as another page.
   */
  isLate: boolean
}

/** The person whom a page is about, as named in the page's bar. */
export interface PagePerson {
  name?: string
  /** The person's sex and age, for instance. They stay whole where a long name does not. */
  facts?: string
}

/** Something that is drawn over a page for a while, and covered together with the page. */
export interface Layer {
  id: number
  component: Component
  props: () => object
}

/** One opening of a route. The same route can be open several times. */
export interface Page extends Destination {
  id: number
  settings: PageSettings
  /**
   * The component that draws the page. Absent while its script loads, and until first shown for a page that a reload
   * restored beneath the top.
   */
  component?: Component
  /** Whether the page's script could not be loaded. */
  failed: boolean
  /**
   * Whether the page is a picker, which returns a pick to the page that opened it. After a reload that page would no
   * longer wait for the pick, so the reload closes the picker.
   */
  isPicker?: boolean
  /** The page that was on top when this one opened. */
  opener?: Page
  /** Whether a link or a notification has opened the page. The pages below may then be about something else. */
  isLinked?: boolean
  /**
   * The id of the team that this page itself names, empty until the page's record has come. Screens read `useTeam()`.
   */
  team?: string
  /** The title in the page's bar. */
  title?: string
  /** Whether the page's record has come. Until then its content does not show. */
  isLoaded?: boolean
  /**
   * The person whom this page is about: empty until the person is known, null for nobody in particular, and absent
   * where the page itself doesn't say.
   */
  person?: PagePerson | null
  /** The page's place in the stack. A tab that does not show is "gone", but may come back. */
  place: 'top' | 'covered' | 'gone'
  /** Whether the page is on top of the stack, with the app in the foreground. */
  visible: boolean
  /** The work that taps on this page have begun and that has not ended. */
  runningActions: Set<RunningAction>
  /**
   * The saves and messages that the doctor has sent off on this page and that can still be stopped: see
   * `runCancellable`.
   */
  cancellableSends: Set<AbortController>
  /** The open question whether to leave the page. Resolves once the doctor has answered. */
  question?: Promise<void>
  /** How many saves are under way: see `holdStill`. */
  saves: number
  /** How often `requestReload` was called for this page. */
  reloadRequests: number
  /**
   * Whether the doctor has gone back while edits were on their way to the server. The page closes once the server has
   * them.
   */
  leavesWhenSaved: boolean
  layers: Layer[]
  guards: LeaveGuard[]
  backHolders: Array<() => boolean | undefined>
  /** How many sheets, menus and viewers are open over the page. */
  popups: number
  refreshers: Array<() => unknown>
  bottomListeners: Array<() => unknown>
}

/** The person whom a page is about. For a picker, that of the page which has opened it. */
export const personOf = ({ person, isPicker, opener }: Page): PagePerson | null | undefined =>
  person === undefined && isPicker && opener ? personOf(opener) : person

/** The nearest page that names a team, from this one through those that opened it. */
export const teamPageOf = (page?: Page): Page | undefined =>
  !page || page.team !== undefined ? page : teamPageOf(page.opener)

let lastId = 0

export function createPage(destination: Destination, settings: PageSettings, component?: Component) {
  return shallowReactive<Page>({
    ...destination,
    team: destination.query.teamId || undefined,
    id: ++lastId,
    settings,
    component,
    failed: false,
    place: 'gone',
    visible: false,
    runningActions: shallowReactive(new Set()),
    cancellableSends: shallowReactive(new Set()),
    saves: 0,
    reloadRequests: 0,
    leavesWhenSaved: false,
    layers: shallowReactive([]),
    guards: [],
    backHolders: shallowReactive([]),
    popups: 0,
    refreshers: [],
    bottomListeners: [],
  })
}

/** Notes that an action has begun on the page, and returns the function that ends it. */
export function beginAction({ runningActions }: Page) {
  const action = { isLate: false }
  runningActions.add(action)
  return () => runningActions.delete(action)
}

/**
 * Runs a save of the page. Until it has ended, the page's content takes no taps and no typing, so that what the doctor
 * sees is what is saved. Going back stays possible.
 */
export async function holdStill<Result>(page: Page, save: () => Promise<Result>) {
  page.saves += 1
  try {
    return await save()
  } finally {
    page.saves -= 1
  }
}

/** Makes a page load its data again, after something that it shows has changed or may have changed. */
export function requestReload(page: Page | undefined) {
  if (page) page.reloadRequests += 1
}

/** The key under which a page is provided to the components on it. */
export const PAGE: InjectionKey<Page> = Symbol('page')

/**
 * The page to which this component belongs. Outside the page stack the component gets a page of its own, which is
 * always visible.
 */
export function usePage() {
  const standalone = () =>
    Object.assign(createPage({ route: '', query: {}, address: '/' }, {}), { place: 'top', visible: true })
  return inject(PAGE, standalone, true)
}

function enlist<T>(list: T[], item: T) {
  list.push(item)
  onScopeDispose(() => list.splice(list.indexOf(item), 1))
}

/**
 * Calls `listener` each time the page is uncovered, the app comes back, or a page that closed before has saved
 * something after all; but not when the page first shows.
 */
export function onPageReturn(listener: () => unknown) {
  const page = usePage()
  watch(
    () => page.visible && page.reloadRequests,
    (shown) => shown !== false && listener(),
    { flush: 'post' },
  )
}

/**
 * Calls `listener` when `requestReload` asks for new data. Loaders use this, so that a page needs no code of its own.
 */
export function onReloadWanted(listener: (page: Page) => unknown) {
  if (!hasInjectionContext()) return
  const page = usePage()
  watch(
    () => page.reloadRequests,
    () => page.place !== 'gone' && listener(page),
  )
}

/** Calls `listener` when the page first shows and each time it returns. */
export function onPageShow(listener: () => unknown) {
  const page = usePage()
  onMounted(() => page.visible && listener())
  onPageReturn(listener)
}

/**
 * Like `onPageShow`, but calls `listener` once the page is drawn: sending a batch of requests first would delay that.
 */
export function onPageDrawn(listener: () => unknown) {
  const page = usePage()
  const scope = getCurrentScope()
  onPageShow(async () => {
    await nextPaint()
    if (page.visible && scope?.active) await listener()
  })
}

/** Calls `listener` when the page is covered or the app goes to the background. For closing there is `onUnmounted`. */
export function onPageHide(listener: () => unknown) {
  const page = usePage()
  watch(
    () => page.visible,
    (visible) => visible || listener(),
  )
}

/**
 * Calls `holder` when the doctor uses the arrow, the back key or the swipe. If `holder` returns true, the page stays.
 * The newest holder is asked first.
 */
export function onBack(holder: () => boolean | undefined) {
  enlist(usePage().backHolders, holder)
}

/**
 * Adds a guard to the page. While it has unsaved edits, the page closes only after the guard's `ask`: see
 * `useLeaveGuard`.
 */
export function onLeave(guard: LeaveGuard) {
  enlist(usePage().guards, guard)
}

/**
 * Calls `refresher` when the page is pulled down; the indicator stays until the returned promise settles. A page can be
 * pulled down only if the page itself calls this.
 */
export function onPullDown(refresher: () => unknown) {
  enlist(usePage().refreshers, refresher)
}

/** Calls `listener` when the page is scrolled to its end. */
export function onReachBottom(listener: () => unknown) {
  enlist(usePage().bottomListeners, listener)
}
