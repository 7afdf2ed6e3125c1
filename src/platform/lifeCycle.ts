import { rewindHistory } from './history'
import { isShell } from './system'

// The shell's plug-in for the app's life cycle. Loaded only inside the shell, so that a browser does not pay for it.
const shell = () => import('@capacitor/app')

/** Calls `show` when the app comes back to the foreground, and `hide` when it leaves it. */
export function watchForeground({ show, hide }: { show: () => void; hide: () => void }) {
  document.addEventListener('visibilitychange', () => (document.hidden ? hide() : show()))
}

/** Takes a value out of the app's own web address, so that a reload does not act on it again. */
function takeFromAddress(name: string) {
  const address = new URL(location.href)
  const value = address.searchParams.get(name)
  if (value === null) return ''
  address.searchParams.delete(name)
  history.replaceState(history.state, '', address)
  return value
}

/** The share key in the link that opened the app. It is given only once. */
export const takeShareKey = () => takeFromAddress('shareKey')

/**
 * Calls `follow` once for the link that started the app, and for each link that arrives later. A browser cannot own a
 * scheme, so there the link comes as `?link=` in the app's address.
 */
export async function onLink(follow: (link: string) => void) {
  if (!isShell) return follow(takeFromAddress('link'))
  const { App } = await shell()
  // The shell keeps the link that started the app until somebody listens.
  await App.addListener('appUrlOpen', ({ url }) => follow(url))
}

/** Calls `press` on Android's back key. A browser's back button reaches the page stack through the history instead. */
export async function onBackKey(press: () => void) {
  if (isShell) await (await shell()).App.addListener('backButton', press)
}

/** Sends the app to the background. Only a shell can do that. */
export async function putAppAside() {
  if (isShell) await (await shell()).App.minimizeApp()
}

/** Starts the app afresh on its first screen. */
export async function restartApp() {
  await rewindHistory()
  location.replace(location.pathname)
}
