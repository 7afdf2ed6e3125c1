import { until } from '@vueuse/core'
import { parseJson } from '@/common/json'
import { getUserId, isSigningIn } from '@/common/server/session'
import { storage } from '@/common/storage'
import { provider } from '@/platform/providers'
import type { PushMessage } from '@/platform/push'
import { settings } from '@/platform/settings'
import { systemInfo } from '@/platform/system'
import { parseAddress } from '@/runtime/address'
import { showModal } from '@/runtime/dialog'
import {
  mayFollow,
  mayLeaveAll,
  openPage,
  refreshTopPage,
  relaunch,
  switchTab,
  topPage,
} from '@/runtime/navigation'
import { msg } from '@/runtime/toast'
import { isTabPath } from '@/urls/tabs'

interface PushPayload {
  pagePath?: string
  /** "Local" for a notification that the app itself has made from a push message. */
  source?: string
}

/**
 * Waits until somebody has signed in, if the sign-in screen is open: a link or notification must not close the pages
 * below that screen.
 */
export async function untilSignedIn() {
  if (!isSigningIn()) return
  msg('登录后会自动打开')
  // A new user may first have to sign an agreement.
  await until(() => isSigningIn() || topPage()?.route === 'pages/signView').toBe(false)
}

/** Opens the page that a "tavio://" link names, in place of all others. */
export async function followLink(link: string) {
  const target = link.split('tavio://')[1]
  if (!target) return
  if (mayFollow(target)) {
    await untilSignedIn()
    if (!(await mayLeaveAll())) return
  }
  relaunch(target, { fromOutside: true })
}

const payloadOf = ({ payload }: PushMessage): PushPayload =>
  (typeof payload === 'string' ? parseJson<PushPayload>(payload) : payload) ?? {}

/**
 * A text that is equal for two addresses of the same page, whatever the order of the query, the first slash and the
 * `source`.
 */
function pageOf(address = '') {
  const { route, query } = parseAddress(address)
  return JSON.stringify([route, Object.entries({ ...query, source: '' }).sort()])
}

function showIfDebug(title: string, message: PushMessage) {
  if (settings.developerScreens && message.content?.includes('#debug#'))
    void showModal({ title, content: JSON.stringify(message) })
}

export function listenToPush() {
  const push = provider('push')

  push?.on('click', async (message) => {
    showIfDebug('提示click', message)
    const { pagePath } = payloadOf(message)
    if (!pagePath) return
    const doctor = storage.get('userId')
    await untilSignedIn()
    // Drops the link if it was meant for the doctor who was signed in before.
    if (doctor && doctor !== getUserId()) return
    // Makes the patients tab load all rows. Otherwise it would load only the row of the patient whose page was open.
    storage.remove('currentPatientId')
    // If the page is open already, as after several notifications about one chat, it only reloads.
    if (pageOf(pagePath) === pageOf(topPage()?.address)) refreshTopPage()
    else if (!isTabPath(pagePath)) openPage(pagePath, { fromOutside: true })
    else if (!(await mayLeaveAll())) return
    else if (pagePath.includes('?')) relaunch(pagePath, { fromOutside: true })
    else switchTab(pagePath, { fromOutside: true })
  })

  push?.on('receive', (message) => {
    showIfDebug('提示receive', message)
    const payload = payloadOf(message)
    // Shows a notification for the message, since iOS shows none while the app is open.
    if (payload.source === 'Local' || systemInfo().platform !== 'ios') return
    const { title, content } = message
    push.postLocalNotice({ title, content, payload: JSON.stringify({ ...payload, source: 'Local' }) })
  })
}
