import { developerSetting } from '@/common/server/environment'
import { getUserId, isLogin, isSigningIn } from '@/common/server/session'
import { storage } from '@/common/storage'
import { appPageOf, isOwnPage, isInObjectStore, webUrl } from '@/common/webAddress'
import { openOutside } from '@/platform/appLinks'
import { setKeyboardResizes } from '@/platform/keyboard'
import { loadScript } from '@/platform/loadScript'
import { logger } from '@/platform/logger'
import { parseAddress, withQuery, type Destination } from '@/runtime/address'
import {
  bringUp,
  currentPages,
  openPage,
  relaunch,
  startNavigation,
  topPage,
  type Target,
} from '@/runtime/navigation'
import { useStore } from '@/store/central'
import { linkTo } from '@/urls/links'
import type { Pages } from '@/urls/pages'
import { isRoute, pageTable } from '@/urls/pageTable'
import { detourFor, firstScreen, HOME, SIGN_IN, type Visitor } from './guard'
import { untilSignedIn } from './incomingLinks'
import PendingPage from './PendingPage.vue'

/**
 * The pages with which nearly every start begins. The table of all pages names hundreds of files, and loads after
 * these.
 */
const firstPages: Pages = {
  'pages/home': () => import('@/features/home/pages/HomePage.vue'),
  'pages/login': () => import('@/features/sign-in/pages/SignInPage.vue'),
}

/** Loads the table of all pages, which says how to load the script of each. */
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

/** Opens a page of this app inside the app, if its web address is tapped in a chat or an article. */
function isAppPage(to: Target) {
  const page = isWebPage(to) && appPageOf(to.query.src)
  if (page) openPage(page, { fromOutside: true })
  return !!page
}

/** Opens somebody else's web page in the browser. If the browser refuses, the page for web addresses offers a link. */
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

/** Whether a link would show a file that is not ours. It could show any file under the name of a patient's report. */
const showsStrangersFile = ({ route, query: { url, filePath } }: Destination) =>
  FILE_PAGES.includes(route) && [url, filePath].some((address) => !!address && !isInObjectStore(address))

/**
 * Query fields that only the app's own addresses may set. They are removed from links from outside, which could, for
 * example, show a file under another patient's name.
 */
const FIELDS_CLOSED_TO_LINKS: Record<string, string[] | undefined> = {
  // `title` and `name`: the patient whose report a picture is.
  ...Object.fromEntries([...FILE_PAGES, 'pages/webview'].map((route) => [route, ['title', 'name']])),
  // `type` and `fromId`: the warning, or the patient's answer, that is settled by recording an adverse event.
  'pages/patient/add-ae': ['type', 'fromId'],
  // `discussMeetingId`: the meeting that gets a patient's case file. `bindUserId`: the doctor into whose teams a
  // check-in goes.
  'pages/patient/detail': ['discussMeetingId', 'bindUserId'],
  // `teamId` and `teamName`: the team that gets a new plan.
  'pages/management-plan/edit': ['teamId', 'teamName'],
  'pages/management-plan/select-list': ['teamId', 'teamName'],
}

const MEETING = 'pages/medical/meeting'

const isNeedlessSignIn = ({ route }: Destination) => `/${route}` === SIGN_IN && isLogin()

/** Whether an address is the meeting that is on the screen already. */
const isSameMeeting = ({ route, query }: Destination) =>
  route === MEETING && topPage()?.route === route && topPage()?.query.id === query.id

/**
 * The page that a link from outside opens. A link to the sign-in screen opens the page after that, if somebody is
 * signed in: there would be no way off the sign-in screen. A link to a meeting opens the page from which the doctor can
 * join, since a meeting is recorded, and joining means that the doctor has accepted.
 */
function resolveLink(to: Destination): Destination {
  if (isNeedlessSignIn(to)) return resolveLink(parseAddress(to.query.cb || firstScreen(visitor())))
  if (to.route === MEETING && !isSameMeeting(to))
    return parseAddress(linkTo('pages/medical/medical-detail', { id: to.query.id }))
  const dropped = isRoute(to.route) && FIELDS_CLOSED_TO_LINKS[to.route]
  if (!dropped) return to
  const told = Object.entries(to.query).filter(([name]) => !dropped.includes(name))
  return parseAddress(withQuery(to.route, Object.fromEntries(told)))
}

/** Whether saving this page issues a plan to a patient. */
const issuesPlan = ({ route, query }: Destination) =>
  route === 'pages/management-plan/edit' && query.source === 'recommend'

const refusesLink = (to: Destination) => showsStrangersFile(to) || issuesPlan(to)

function waitsForSignIn({ address, fromOutside }: Target) {
  if (!fromOutside || isLogin() || !isSigningIn()) return false
  void untilSignedIn().then(() => openPage(address, { fromOutside }))
  return true
}

/** Returns to a meeting that other pages have covered. The doctor would be in it twice if it opened again. */
function returnsToMeeting({ route, query }: Destination) {
  const [top, meeting] = [
    topPage(),
    currentPages().find((page) => page.route === route && page.query.id === query.id),
  ]
  if (route !== MEETING || !top || !meeting) return false
  if (meeting !== top) bringUp(meeting, top)
  return true
}

function beforeEach(to: Target, from?: Destination) {
  // The forward button can lead to the sign-in screen after somebody has signed in. Developers go there on purpose when
  // they change the server.
  if (isNeedlessSignIn(to) && from?.route !== 'pages/dev-config') return false
  if (isAppPage(to) || opensOutside(to) || returnsToMeeting(to) || waitsForSignIn(to)) return false
  const change = { to: `/${to.route}`, from: from && `/${from.route}` }
  const detour = detourFor(change, visitor())
  if (detour?.open) openPage(detour.open)
  if (detour?.relaunch) relaunch(detour.relaunch)
  // Makes the patients tab load all rows, since the link leads away from the patient whose page is open.
  if (from && to.fromOutside) storage.remove('currentPatientId')
  return !detour
}

function afterEach() {
  setKeyboardResizes(topPage()?.settings.keyboardResizes)
  setTimeout(logger.registerPage)
}

/** Starts the navigation with the page table, the features' pages and the guard, and opens the first page. */
export const openFirstPage = () =>
  startNavigation({
    home: HOME,
    firstScreen: () => (isLogin() ? firstScreen(visitor()) : SIGN_IN),
    owner: getUserId,
    settings: (route) => (isRoute(route) ? pageTable[route] : undefined),
    load,
    refusesLink,
    resolveLink,
    beforeEach,
    afterEach,
    isBarrier: ({ route }) => `/${route}` === SIGN_IN && !isLogin(),
    pending: PendingPage,
  })
