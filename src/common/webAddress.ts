import { settings } from '@/platform/settings'
import { isShell } from '@/platform/system'
import { getHost } from './server/environment'

/** Parses a web address; undefined if it is no full http(s) one. Any other scheme could run code or read files. */
export function webUrl(address: string | null | undefined): URL | undefined {
  try {
    const url = new URL(address ?? '')
    return ['http:', 'https:'].includes(url.protocol) ? url : undefined
  } catch {
    return undefined
  }
}

const hostsOf = (...addresses: Array<string | undefined>) =>
  addresses.flatMap((address) => webUrl(address)?.host ?? [])

/** Whether a web address is on one of these hosts. */
export function isOnHosts(address: string, hosts: readonly string[]): boolean {
  const url = webUrl(address)
  return !!url && hosts.includes(url.host)
}

/**
 * The hosts of the app, of its server and of its web sites, and those in the settings. In a shell the app's own host is
 * left out: it also serves the phone's files, which other apps write.
 */
export const ownHosts = () =>
  [location.host, ...settings.ownWebHosts, ...hostsOf(getHost(), ...Object.values(settings.webSites))].filter(
    (host) => !isShell || host !== location.host,
  )

/**
 * Whether a web page is one of our own. Only such a page may be shown inside the app, know who the doctor is and send
 * commands.
 */
export const isOwnPage = (address: string) => isOnHosts(address, ownHosts())

/**
 * Whether the object store holds the file at an address. If the settings name no host of the object store, it is on the
 * server's.
 */
export const isInObjectStore = (address: string) =>
  isOnHosts(address, settings.objectStoreHosts.length ? settings.objectStoreHosts : hostsOf(getHost()))

/** Moves the app's page in a shared link from the path to the part after "#", where the app expects it. */
export const withFragment = (address = '') => address.replace(/^(https?:\/\/[^/?#]+)(\/pages\/)/i, '$1/#$2')

const fragmentOf = (address?: string) => webUrl(withFragment(address))?.hash.slice(1) ?? ''

/**
 * Whether an address is the year-end report. People without the app can open it too, and it closes and shares itself
 * through the page around it.
 */
export const isYearEndReport = (address?: string) =>
  fragmentOf(address).split('?')[0] === '/pages/user/summary'

/** Whether an address is that of the app itself, whatever comes after the path. */
function isThisApp(address: string) {
  const url = webUrl(address)
  return url?.origin === location.origin && url.pathname === location.pathname
}

/**
 * The page of this app to which a route or a web address leads; undefined if there is none. The app's bare address
 * leads to the home. The year-end report has no page: it opens in a frame like a web page.
 */
export function appPageOf(address = ''): string | undefined {
  if (/^\/?pages\//.test(address)) return address
  if (!isOwnPage(address) || isYearEndReport(address)) return undefined
  const page = fragmentOf(address)
  if (page.startsWith('/pages/')) return page
  return isThisApp(address) ? '/pages/home' : undefined
}
