import { logger } from './logger'
import { isShell } from './system'

/** Schemes that would run inside the app or read the device, instead of opening something else. */
const INWARD_SCHEMES = ['javascript:', 'data:', 'blob:', 'file:']

/** Leaves for a link, which the system hands to the app that owns it. False for one that is unusable. */
export function openAppLink(link: string): boolean {
  try {
    if (INWARD_SCHEMES.includes(new URL(link).protocol)) return false
    location.assign(link)
    return true
  } catch {
    return false
  }
}

/**
 * Like `openAppLink`, but a web page opens beside the app instead of in its place: in the shell's browser
 * view, else in a new tab. False also where the browser blocks the tab, as it may long after a tap.
 */
export function openOutside(link: string): boolean {
  if (!/^https?:\/\//i.test(link)) return openAppLink(link)
  if (isShell) {
    void import('@capacitor/browser')
      .then(({ Browser }) => Browser.open({ url: link }))
      .catch(logger.errLogger)
    return true
  }
  const tab = window.open(link, '_blank')
  if (tab) tab.opener = null
  return !!tab
}
