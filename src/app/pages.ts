import { isLogin, isSigningIn } from '@/common/signIn'
import { storage } from '@/common/storage'
import { isOwnPage, webUrl } from '@/common/webAddress'
import { openOutside } from '@/platform/appLinks'
import { setKeyboardResizes } from '@/platform/keyboard'
import { logger } from '@/platform/logger'
import type { Destination } from '@/runtime/address'
import { openPage, relaunch, startNavigation, topPage, type Target } from '@/runtime/navigation'
import { useStore } from '@/store/central'
import type { Pages } from '@/urls/pages'
import { isRoute, pageTable } from '@/urls/pageTable'
import PendingPage from './PendingPage.vue'
import { detourFor, firstScreen, HOME, SIGN_IN, type Visitor } from './guard'
import { signedIn } from './links'

const features = import.meta.glob<Pages>('../features/*/routes.ts', { eager: true, import: 'routes' })
const pages: Pages = Object.assign({}, ...Object.values(features))

function visitor(): Visitor {
  const { userInfo, userPlatform } = useStore()
  return { userInfo, userPlatform, devMode: storage.get('dev_mode') }
}

/** Somebody else's page opens outside the app at once, unless the browser refuses: then its screen offers it. */
function opensOutside({ route, query: { src }, fromOutside }: Target) {
  if (fromOutside || (route !== 'pages/webview' && route !== 'pages/custom-webview')) return false
  const url = webUrl(src)
  return !!url && !isOwnPage(url.href) && openOutside(url.href)
}

/** A meeting's link, followed again, would enter it a second time. */
const isInMeeting = ({ route, query }: Target) =>
  route === 'pages/medical/meeting' && topPage()?.route === route && topPage()?.query.id === query.id

function waitsForSignIn({ address, fromOutside }: Target) {
  if (!fromOutside || isLogin() || !isSigningIn()) return false
  void signedIn().then(() => openPage(address, { fromOutside }))
  return true
}

function beforeEach(to: Target, from?: Destination) {
  if (opensOutside(to) || isInMeeting(to) || waitsForSignIn(to)) return false
  const change = { to: `/${to.route}`, from: from && `/${from.route}`, fromOutside: to.fromOutside }
  const detour = detourFor(change, visitor())
  if (detour?.open) openPage(detour.open)
  if (detour?.relaunch) relaunch(detour.relaunch)
  return !detour
}

function afterEach() {
  setKeyboardResizes(topPage()?.settings.keyboardResizes)
  setTimeout(logger.registerPage)
}

/** Joins the page table, the features' pages and the guard, and opens the first page. */
export const openFirstPage = () =>
  startNavigation(
    {
      home: HOME,
      settings: (route) => (isRoute(route) ? pageTable[route] : undefined),
      load: (route) => (isRoute(route) ? pages[route]?.() : undefined),
      beforeEach,
      afterEach,
      isBarrier: ({ route }) => `/${route}` === SIGN_IN && !isLogin(),
      pending: PendingPage,
    },
    isLogin() ? firstScreen(visitor()) : SIGN_IN,
  )
