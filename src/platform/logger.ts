import { currentAddress } from './history'
import { settings } from './settings'

type Kind = 'track' | 'error' | 'login' | 'logout' | 'page'

let userId: string | undefined
let page = ''

// Takes tokens out of what is sent to analytics. It comes from all over the app, so this is done here, once.
function withoutSecrets(key: string, value: unknown) {
  if (/token/i.test(key)) return undefined
  if (value instanceof Error) return { name: value.name, message: value.message, stack: value.stack }
  return typeof value === 'string' ? value.replace(/(token=)[^&\s"]+/gi, '$1') : value
}

function send(kind: Kind, name: string, record?: unknown) {
  if (!settings.analyticsUrl) return
  try {
    const entry = { kind, name, record, userId, page, time: Date.now() }
    navigator.sendBeacon(settings.analyticsUrl, JSON.stringify(entry, withoutSecrets))
  } catch (failure) {
    console.warn('analytics record dropped', name, failure)
  }
}

/**
 * Sends events and errors to analytics. The destination is a setting; with none, nothing is sent. No call ever throws.
 */
export const logger = {
  track: (name: string, record?: unknown) => send('track', name, record),
  error: (name: string, record?: unknown) => send('error', name, record),
  /** Reports an error that was caught and handled. */
  errLogger: (failure: unknown, record?: unknown) => send('error', 'errLogger', { failure, record }),
  login(id: string) {
    userId = id
    send('login', 'login')
  },
  /** Sets the user of a session that continues from the last run. Sends nothing, since nobody has signed in now. */
  resume(id?: string) {
    userId = id
  },
  logout() {
    send('logout', 'logout')
    userId = undefined
  },
  /** Notes the page now on screen. Its query stays out: it names patients. */
  registerPage() {
    page = currentAddress().split('?')[0] ?? ''
    send('page', 'registerPage')
  },
}
