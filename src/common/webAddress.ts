import { settings } from '@/platform/settings'
import { getHost } from './environment'

/** The parsed address if it is a full http(s) one. Any other scheme could run code or read files. */
export function webUrl(address: string | null | undefined): URL | undefined {
  try {
    const url = new URL(address ?? '')
    return ['http:', 'https:'].includes(url.protocol) ? url : undefined
  } catch {
    return undefined
  }
}

/** Whether a web address lies on one of these hosts. With none set, the app's own host stands in. */
export function isOnHosts(address: string, hosts: readonly string[]): boolean {
  const url = webUrl(address)
  return !!url && (hosts.length ? hosts : [location.host]).includes(url.host)
}

/** The hosts of the app, of its server and of its web sites, and those that the settings name. */
export const ownHosts = () => [
  location.host,
  ...settings.ownWebHosts,
  ...[getHost(), ...Object.values(settings.webSites)].flatMap((address) => webUrl(address)?.host ?? []),
]

/** Whether a page is one of ours, and so may stand inside the app, know who the doctor is and give commands. */
export const isOwnPage = (address: string) => isOnHosts(address, ownHosts())
