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
  /** `Local` once the app has posted the message again as a notice of its own. */
  source?: string
}

/**
 * A link or a notice that is tapped on the sign-in screen waits until somebody has signed in: the pages below that
 * screen stay.
 */
export async function untilSignedIn() {
  if (!isSigningIn()) return
  msg('登录后会自动打开')
  // The agreement that the sign-in may ask for is signed first.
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

/** Names the page of an address, whatever the order of its query, its first slash and where the doctor came from. */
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
    // The link was meant for the doctor who was signed in before.
    if (doctor && doctor !== getUserId()) return
    // The link leads away from the patient whose page is open, and the patients tab must load more than that row.
    storage.remove('currentPatientId')
    // Several notices may tell of one chat.
    if (pageOf(pagePath) === pageOf(topPage()?.address)) refreshTopPage()
    else if (!isTabPath(pagePath)) openPage(pagePath, { fromOutside: true })
    else if (!(await mayLeaveAll())) return
    else if (pagePath.includes('?')) relaunch(pagePath, { fromOutside: true })
    else switchTab(pagePath, { fromOutside: true })
  })

  push?.on('receive', (message) => {
    showIfDebug('提示receive', message)
    const payload = payloadOf(message)
    // iOS shows no notice for a message that arrives while the app is open.
    if (payload.source === 'Local' || systemInfo().platform !== 'ios') return
    const { title, content } = message
    push.postLocalNotice({ title, content, payload: JSON.stringify({ ...payload, source: 'Local' }) })
  })
}
