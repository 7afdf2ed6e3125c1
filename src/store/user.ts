import { parseJson } from '@/common/json'
import { latestOnly } from '@/common/latest'
import { forgetPictures } from '@/common/pictures/outgoingPictures'
import { removeIdleFiles } from '@/common/pictures/unsentFiles'
import { ignoreNetworkError, request, type RequestOptions } from '@/common/server/httpClient'
import { readMetaText, type GlobalControlConfig } from '@/common/server/metaData'
import { askToSignIn, currentSession } from '@/common/server/session'
import { clearForSignOut, storage } from '@/common/storage'
import type { Credentials } from '@/common/user'
import { clearShellFiles } from '@/platform/cache'
import { logger } from '@/platform/logger'
import { systemInfo } from '@/platform/system'
import { closeBelow, relaunch, topPage } from '@/runtime/navigation'
import { useStore } from './central'
import { usePatientListStore } from './patientList'
import { usePatientsStore } from './patients'
import { reportSignOut } from './signOuts'

/**
 * Removes everything of the signed-in user from the phone. The outbox loses only the messages of `signedOut`, who was
 * told so before signing out. Those of other doctors wait for them.
 */
function forgetUser(signedOut?: string) {
  useStore().logout()
  clearForSignOut()
  const others = storage.get('outbox')?.filter(({ userId }) => userId !== signedOut)
  storage.set('outbox', others?.length ? others : undefined)
  removeIdleFiles()
  forgetPictures()
  clearShellFiles().catch(logger.errLogger)
  for (const store of [usePatientListStore(), usePatientsStore()]) store.$reset()
}

/**
 * Signs in and resolves with the reply. A refusal changes nothing and shows no toast. `isBack`: the server had ended
 * this doctor's session, and the open pages and drafts are still there.
 */
export async function login({ phoneNo, captcha, outerAuth, consent }: Credentials) {
  const { system: systemVersion, model: deviceModel } = systemInfo()
  const trackingId = storage.get('trackingId') ?? ''
  const reply = await request(
    '/user/login',
    { phoneNo, captcha, outerAuth, consent, userType: 'Doctor', systemVersion, deviceModel, trackingId },
    { showLoading: true, showError: 'network' },
  )
  if (!reply.success) return reply
  const { data, token } = reply
  if (!data || !token) return { ...reply, success: false as const }
  const store = useStore()
  const former = store.user
  const isBack = former?.id === data.id
  if (former && !isBack) {
    closeBelow('pages/login')
    forgetUser()
  }
  store.SET_USERINFO(data)
  store.login({ data, token, isBack })
  return { ...reply, isBack }
}

/**
 * Signs out and, unless `stay` is set, opens the sign-in screen in place of every page. The phone forgets the user at once,
 * whatever the server answers and also offline. Resolves with the reply; undefined if nobody was signed in.
 */
export async function logout(stay = false) {
  const session = currentSession()
  if (!session.token) return undefined
  forgetUser(session.userId)
  const reply = reportSignOut(session, { showError: !stay })
  if (!stay) relaunch('/pages/login')
  return reply
}

/**
 * Opens the sign-in screen after the server has ended the session. Pages and drafts stay below it: `login` drops them
 * unless the same doctor comes back. The mini-program jump page works without a session.
 */
export function handleSessionEnd() {
  const session = currentSession()
  const { token } = session
  if (token) {
    request('/user/logout', { token }, { showError: false, session }).catch(ignoreNetworkError)
    useStore().dropToken()
  }
  // Before the first page there is nothing to cover: that page will see that nobody is signed in.
  const top = topPage()
  if (top && top.route !== 'pages/jumpChat') askToSignIn()
}

interface RefreshOptions extends RequestOptions {
  /** Whether this is the data manager's workspace, where a user without a physician record keeps the stored role. */
  inWorkspace?: boolean
}

const beginRefresh = latestOnly()

/** Reloads the signed-in user and the platform role into the store, and resolves with the reply. */
export async function refreshUser({ inWorkspace, ...options }: RefreshOptions = {}) {
  const isLatest = beginRefresh()
  const reply = await request('/user/current-get', {}, options)
  if (reply.success && reply.data && isLatest()) {
    const store = useStore()
    if (reply.data.physician || !inWorkspace)
      store.SET_USER_PLATFORM({
        ...store.userPlatform,
        platform: reply.currentPlatformRole,
        includes: reply.data.physician ? reply.data.physician.platformRoleObj : store.userPlatform?.includes,
      })
    store.SET_USERINFO(reply.data)
  }
  return reply
}

/** Reloads the settings for the whole platform and resolves with them; after any failure the stored ones stay. */
export async function refreshGlobalControlConfig() {
  const text = await readMetaText('PlatformCommonData')
  const config = text === undefined ? undefined : parseJson<GlobalControlConfig>(text || '{}')
  if (config) useStore().SETGLOBALCONTROLCONFIG(config)
  return useStore().globalControlConfig
}
