import { developerSetting } from '@/common/server/environment'
import { isLogin, isSigningIn } from '@/common/server/session'
import { storage } from '@/common/storage'
import { appPageOf, isOwnPage, isInObjectStore, webUrl } from '@/common/webAddress'
import { openOutside } from '@/platform/appLinks'
import { setKeyboardResizes } from '@/platform/keyboard'
import { loadScript } from '@/platform/loadScript'
import { logger } from '@/platform/logger'
import { parseAddress, withQuery, type Destination } from '@/runtime/address'
import { openPage, relaunch, startNavigation, topPage, type Target } from '@/runtime/navigation'
import { useStore } from '@/store/central'
import { linkTo } from '@/urls/links'
import type { Pages } from '@/urls/pages'
import { isRoute, pageTable } from '@/urls/pageTable'
import PendingPage from './PendingPage.vue'
import { detourFor, firstScreen, HOME, SIGN_IN, type Visitor } from './guard'
import { untilSignedIn } from './incomingLinks'

/** Where nearly every run begins. The table of all pages names hundreds of files, and comes after them. */
const firstPages: Pages = {
  'pages/home': () => import('@/features/home/pages/HomePage.vue'),
  'pages/login': () => import('@/features/sign-in/pages/SignInPage.vue'),
}

export const loadTable = () => loadScript(() => import('./allPages'))

async function load(route: string) {
  if (!isRoute(route)) return undefined
  const page = firstPages[route] ?? (await loadTable()).pages[route]
  return page && loadScript(page)
}

function visitor(): Visitor {
  const { userInfo, userPlatform } = useStore()
  return { userInfo, userPlatform, devMode: developerSetting('dev_mode') }
}

const isWebPage = ({ route }: Destination) => route === 'pages/webview' || route === 'pages/custom-webview'

/** The web address of a page of the app, in a chat or an article, is a link to that page. */
function isAppPage(to: Target) {
  const page = isWebPage(to) && appPageOf(to.query.src)
  if (page) openPage(page, { fromOutside: true })
  return !!page
}

/** Somebody else's page opens outside the app at once, unless the browser refuses: then its screen offers it. */
function opensOutside(to: Target) {
  const { src } = to.query
  if (to.fromOutside || !isWebPage(to)) return false
  const url = webUrl(src)
  return !!url && !isOwnPage(url.href) && openOutside(url.href)
}

const FILE_PAGES = [
  'pages/picView',
  'pages/inquiry/pdf-view',
  'pages/medical/officeWeb',
  'pages/medical/meetingWeb',
  'pages/medical/officeOnline',
]

/** A link could show any file under the name of a patient's report. */
const showsStrangersFile = ({ route, query: { url, filePath } }: Destination) =>
  FILE_PAGES.includes(route) && [url, filePath].some((address) => !!address && !isInObjectStore(address))

/** Facts that the app's own addresses give beside a record's id. A link could give those of somebody else. */
const HEARSAY: Record<string, string[] | undefined> = {
  // The patient whose report a picture is.
  ...Object.fromEntries([...FILE_PAGES, 'pages/webview'].map((route) => [route, ['title', 'name']])),
  // Which warning or answer an event settles.
  'pages/patient/add-ae': ['type', 'fromId'],
  // To which meeting a patient's case file goes, and into whose teams a check-in.
  'pages/patient/detail': ['discussMeetingId', 'bindUserId'],
  // Into which team a new plan goes.
  'pages/management-plan/edit': ['teamId', 'teamName'],
  'pages/management-plan/select-list': ['teamId', 'teamName'],
}

const MEETING = 'pages/medical/meeting'

const isNeedlessSignIn = ({ route }: Destination) => `/${route}` === SIGN_IN && isLogin()

/** The meeting that the doctor is in shows already. Opened again, it would be entered a second time. */
const isSameMeeting = ({ route, query }: Destination) =>
  route === MEETING && topPage()?.route === route && topPage()?.query.id === query.id

/**
 * A signed-in doctor would find no way off the sign-in screen, so a link to it leads on to the page that was to follow.
 * One to a meeting, which is recorded and tells that she has accepted, leads to the page from which she can join it.
 */
function resolveLink(to: Destination): Destination {
  if (isNeedlessSignIn(to)) return resolveLink(parseAddress(to.query.cb || firstScreen(visitor())))
  if (to.route === MEETING && !isSameMeeting(to))
    return parseAddress(linkTo('pages/medical/medical-detail', { id: to.query.id }))
  const dropped = HEARSAY[to.route]
  if (!dropped) return to
  const told = Object.entries(to.query).filter(([name]) => !dropped.includes(name))
  return parseAddress(withQuery(to.route, Object.fromEntries(told)))
}

/** Whether this page issues a plan by saving it. */
const issuesPlan = ({ route, query }: Destination) =>
  route === 'pages/management-plan/edit' && query.source === 'recommend'

const refusesLink = (to: Destination) => showsStrangersFile(to) || issuesPlan(to)

function waitsForSignIn({ address, fromOutside }: Target) {
  if (!fromOutside || isLogin() || !isSigningIn()) return false
  void untilSignedIn().then(() => openPage(address, { fromOutside }))
  return true
}

function beforeEach(to: Target, from?: Destination) {
  if (isAppPage(to) || opensOutside(to) || isSameMeeting(to) || waitsForSignIn(to)) return false
  const change = { to: `/${to.route}`, from: from && `/${from.route}` }
  const detour = detourFor(change, visitor())
  if (detour?.open) openPage(detour.open)
  if (detour?.relaunch) relaunch(detour.relaunch)
  // The link leads away from the patient whose page is open, and the patients tab must load more than that row.
  if (from && to.fromOutside) storage.remove('currentPatientId')
  return !detour
}

function afterEach() {
  setKeyboardResizes(topPage()?.settings.keyboardResizes)
  setTimeout(logger.registerPage)
}

/** Joins the page table, the features' pages and the guard, and opens the first page. */
export const openFirstPage = () =>
  startNavigation({
    home: HOME,
    firstScreen: () => (isLogin() ? firstScreen(visitor()) : SIGN_IN),
    settings: (route) => (isRoute(route) ? pageTable[route] : undefined),
    load,
    refusesLink,
    resolveLink,
    beforeEach,
    afterEach,
    isBarrier: ({ route }) => `/${route}` === SIGN_IN && !isLogin(),
    pending: PendingPage,
  })
