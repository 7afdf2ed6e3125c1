import { logger } from './logger'
import { isShell } from './system'

/**
 * The schemes of links that would run inside the app, take its place or read the device, instead of opening something
 * else.
 */
const INWARD_SCHEMES = ['about:', 'javascript:', 'data:', 'blob:', 'file:', 'content:', 'capacitor:']

/** Reads a link as the browser does: with blanks before it, or too few slashes, it is an address all the same. */
function parse(link: string) {
  try {
    return new URL(link)
  } catch {
    return undefined
  }
}

/** Opens a link outside the app: the system hands it to the app that owns it. False for an unusable link. */
export function openAppLink(link: string): boolean {
  const url = parse(link)
  if (!url || INWARD_SCHEMES.includes(url.protocol)) return false
  location.assign(url)
  return true
}

/**
 * Like `openAppLink`, but a web page opens beside the app instead of in its place: in the shell's browser
 * view, else in a new tab. False also where the browser blocks the tab, as it may long after a tap.
 */
export function openOutside(link: string): boolean {
  const url = parse(link)?.href ?? ''
  if (!/^https?:/.test(url)) return openAppLink(link)
  if (isShell) {
    void import('@capacitor/browser').then(({ Browser }) => Browser.open({ url })).catch(logger.errLogger)
    return true
  }
  const tab = window.open(url, '_blank')
  if (tab) tab.opener = null
  return !!tab
}
