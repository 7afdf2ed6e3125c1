import { watch } from 'vue'
import { getCurrentPath } from '@/common/currentPath'
import { bus } from '@/common/events'
import { getGuid } from '@/common/guid'
import { resumePictures } from '@/common/pictures/outgoingPictures'
import { ignoreNetworkError } from '@/common/server/httpClient'
import { getUserId, hasAcceptedPrivacy, isLogin } from '@/common/server/session'
import { ensureSocket, renewSocket } from '@/common/server/webSocket'
import { addShareVisit } from '@/common/shareRecords'
import { storage } from '@/common/storage'
import { reloadBrokenPictures } from '@/platform/brokenPictures'
import { isResumed } from '@/platform/history'
import { onLink, restartApp, takeShareKey } from '@/platform/lifeCycle'
import { loadScript } from '@/platform/loadScript'
import { logger } from '@/platform/logger'
import { provider } from '@/platform/providers'
import { deviceStorage, onStoredElsewhere } from '@/platform/storage'
import { lockOrientation } from '@/platform/system'
import { currentPages } from '@/runtime/navigation'
import { useStore } from '@/store/central'
import { repeatSignOuts } from '@/store/signOuts'
import { addPhysicianRegisterRecord } from '@/store/tracking'
import { refreshUser } from '@/store/user'
import { followLink, listenToPush } from './incomingLinks'
import { reportActiveTime, reportDevice, reportListening } from './usageReports'

const SOCKET_POLL_MS = 3000
const ACTIVE_AFTER_MS = 5000
const USER_WAIT_MS = 3000

let nowDate = Date.now()
let websocketTimer: ReturnType<typeof setInterval> | undefined

/** Removes what the last run has left in storage. Runs before the first page is drawn, which must not see that. */
export function forgetLastRun() {
  // Keeps the chosen team after a reload, since the same pages are open.
  if (!isResumed()) useStore().CLEARTEAMID()
  storage.set('imChatRoomId', '')
  // Earlier versions of the app kept patients' ID numbers and answers to patients here.
  for (const key of ['unansweredPatients', 'sentHere']) deviceStorage.remove(key)
}

/**
 * Loads the signed-in user if storage has none. After the cache was cleared the session is still there, but not the
 * role and the platform, which decide about the first screen.
 */
export async function resumeSignIn() {
  if (!isLogin()) return
  logger.resume(getUserId())
  const store = useStore()
  if (store.userInfo) return
  if (store.user) store.SET_USERINFO(store.user)
  const refreshed = refreshUser({ showError: false }).catch(ignoreNetworkError)
  await Promise.race([refreshed, new Promise((resolve) => setTimeout(resolve, USER_WAIT_MS))])
}

/** Releases the locks of MDT reports that were still locked when the app ended or the user signed out. */
function giveBackReports() {
  if (isLogin() && storage.get('reportLocks'))
    loadScript(() => import('@/store/signing/locks'))
      .then(({ giveReportsBack }) => giveReportsBack())
      .catch(logger.errLogger)
}

/** Resumes what a lost network has interrupted: sign-outs, uploads and the socket. */
function goOn() {
  repeatSignOuts()
  if (isLogin()) resumePictures()
  return renewSocket()
}

async function comeBack() {
  await goOn()
  bus('line-back').emit()
}

function noteInstallation() {
  if (!hasAcceptedPrivacy()) return
  if (!storage.get('distinctId')) storage.set('distinctId', getGuid())
  void addPhysicianRegisterRecord({ eventType: 'LaunchApp' })
}

function noteShareVisit(shareKey: string | undefined) {
  if (!shareKey) return
  storage.set('shareKey', shareKey)
  void addShareVisit({ shareKey, visitUrl: getCurrentPath() })
}

/** The share key in the address of an open page that came by a link. `getCurrentPath` writes it there. */
const keyOfSharedPage = () =>
  currentPages().findLast(({ isLinked, query }) => isLinked && query.shareKey)?.query.shareKey

export function onLaunch() {
  void lockOrientation('portrait')
  noteInstallation()
  reportListening()
  listenToPush()
  logger.track('StartVisit')
  void onLink(followLink)
  watch(keyOfSharedPage, noteShareVisit, { immediate: true })
  addEventListener('online', comeBack)
  bus('line-back').on(reloadBrokenPictures)
  // Restarts the app if this doctor has signed out in another tab, or somebody else has signed in there.
  onStoredElsewhere('user', () => useStore().user?.id !== getUserId() && restartApp())
  // The chat's outbox sends the messages that were unsent when the app ended.
  if (storage.get('outbox')) loadScript(() => import('@/features/chat/outbox/outbox')).catch(logger.errLogger)
  if (storage.get('unseen')) loadScript(() => import('@/features/chat/room/unseen')).catch(logger.errLogger)
  // Unlocks MDT reports at the start, and again once somebody has signed in.
  giveBackReports()
  watch(
    () => useStore().token,
    (token) => {
      if (!token) return
      void comeBack()
      giveBackReports()
      noteInstallation()
      void reportDevice()
    },
  )
}

export function onShow() {
  clearInterval(websocketTimer)
  void goOn()
  websocketTimer = setInterval(ensureSocket, SOCKET_POLL_MS)

  provider('push')?.clearNotices()
  noteShareVisit(takeShareKey())
  nowDate = Date.now()
  if (isLogin()) setTimeout(reportActiveTime, ACTIVE_AFTER_MS)
  void reportDevice()
}

export function onHide() {
  logger.track('EndVisit', { duration: Date.now() - nowDate })
}
