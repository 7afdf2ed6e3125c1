import { bus } from '@/common/events'
import type { Call } from '@/common/server/endpoints'
import { request } from '@/common/server/httpClient'
import { hasAcceptedPrivacy, isLogin } from '@/common/server/session'
import { backgroundAudioManager } from '@/platform/backgroundAudio'
import { pushClientInfo } from '@/platform/push'
import { settings } from '@/platform/settings'
import { appInfo, authorizeSetting, networkInfo, systemInfo } from '@/platform/system'

interface ListeningRecord {
  spuId: string
  /** How far the audio has been heard, in whole seconds. */
  progress: number
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/actions/app-setting/get': Call<{ deviceInfo: Awaited<ReturnType<typeof gatherDeviceInfo>> }, object>
    '/paas/knowledge/learn_record/get': Call<ListeningRecord, { data?: ListeningRecord }>
  }
}

declare module '@/common/events' {
  interface Events {
    timeUpdate: ListeningRecord
  }
}

const LISTENING_REPORT_MS = 30_000
const SILENT = { showError: false }

async function gatherDeviceInfo() {
  const [app, clientPushInfo, authorized] = await Promise.all([
    appInfo(),
    pushClientInfo(),
    authorizeSetting(),
  ])
  return {
    appId: settings.appId,
    appVersion: app.version,
    appVersionCode: app.versionCode,
    clientIdType: 'GeTui',
    clientId: clientPushInfo?.clientId ?? '',
    systemInfo: systemInfo(),
    authorizeSetting: authorized,
    clientPushInfo: clientPushInfo ?? {},
    networkInfo: networkInfo(),
  }
}

export async function reportDevice() {
  if (!hasAcceptedPrivacy()) return
  await gatherDeviceInfo()
    .then((deviceInfo) => request('/actions/app-setting/get', { deviceInfo }, SILENT))
    .catch((failure) => console.info('device report not sent', failure))
}

export async function reportActiveTime() {
  // The user may have signed out while this call waited.
  if (!isLogin()) return
  await request('/physician/updateActiveTime', {}, SILENT).catch((failure) =>
    console.info('active time not sent', failure),
  )
}

/** Tells the server how far the background audio has been heard. */
export function reportListening() {
  const player = backgroundAudioManager
  let audioTimer: ReturnType<typeof setInterval> | undefined
  let lastTime = 0

  async function report() {
    const progress = Math.floor(player.currentTime)
    if (!isLogin() || progress === lastTime) return
    lastTime = progress
    const reply = await request('/paas/knowledge/learn_record/get', { spuId: player.title, progress })
    if (reply.success && reply.data) bus('timeUpdate').emit(reply.data)
  }

  function stop() {
    clearInterval(audioTimer)
    audioTimer = undefined
  }

  player.addEventListener('play', () => (audioTimer ??= setInterval(report, LISTENING_REPORT_MS)))
  player.addEventListener('pause', stop)
  player.addEventListener('ended', () => {
    stop()
    void report()
  })
}
