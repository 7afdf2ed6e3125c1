import { until } from '@vueuse/core'
import { download } from '@/platform/download'
import { canInstall, installVerified, openStorePage, type PackageKind } from '@/platform/installer'
import { restartApp } from '@/platform/lifeCycle'
import { logger } from '@/platform/logger'
import { keepFile, readFile, removeFile } from '@/platform/savedFiles'
import { appInfo, systemInfo } from '@/platform/system'
import { hideLoading, msg, showLoading } from '@/runtime/toast'
import { storage } from '../storage'
import type { Call } from './endpoints'
import { ignoreNetworkError, isInMeeting, request } from './httpClient'

/** An update of the app that the server offers. */
export interface AppVersionInfo {
  /** The address of a package with the app's resources, which the app installs itself. */
  wgtUrl?: string
  /** The address of an installer for the whole app. */
  pkgUrl?: string
  /** The address of the app's page in a store. */
  appStore?: string
  versionCode?: number
  forceUpdate?: boolean
  remark?: string
}

declare module '@/common/server/endpoints' {
  interface Endpoints {
    '/actions/app-version/get': Call<
      { osType: string; appVersionCode: number; source?: string | null },
      { data?: AppVersionInfo }
    >
  }
}

declare module '@/common/storage' {
  interface StorageKeys {
    /** The path of a package that was downloaded and not yet installed. */
    [key: `app-version-key${number}`]: string
  }
}

type Progress = (percent: number) => void

const OS_TYPES = { android: 'Android', ios: 'iOS', web: 'Web' }
/** How long the app waits before it restarts: long enough to read "更新成功". */
const RESTART_AFTER_MS = 1000

/**
 * An update offer as this phone can use it. Where the app can't install a package, the system opens the installer like
 * a store page.
 */
const within = (offer: AppVersionInfo): AppVersionInfo =>
  canInstall() ? offer : { ...offer, appStore: offer.appStore || offer.pkgUrl, wgtUrl: undefined }

/** Asks the server for an update, without any toast. Resolves with the reply if there is an update. */
export async function findUpdate(source?: string | null) {
  const appVersionCode = parseInt((await appInfo()).versionCode)
  const reply = await request(
    '/actions/app-version/get',
    { osType: OS_TYPES[systemInfo().platform], appVersionCode, source },
    { showError: false, offerUpdate: false },
  ).catch(ignoreNetworkError)
  const data = reply?.success && reply.data ? within(reply.data) : undefined
  return data && (data.appStore || data.wgtUrl || data.pkgUrl) ? { ...reply, data } : undefined
}

/** Whether taking an update offer means a download, rather than a store page or nothing at all. */
export const isDownloadable = ({ appStore, versionCode = 0 }: AppVersionInfo) => !appStore && versionCode > 0

/**
 * Downloads an update package, reporting progress in steps of `stride`. On failure it says so and resolves undefined.
 */
export function downloadPackage(address: string, onProgress?: Progress, stride = 10) {
  let shown = 0
  onProgress?.(shown)
  return download(address, (percent) => {
    const step = percent - (percent % stride)
    if (step !== shown) onProgress?.((shown = step))
  }).catch(() => void msg('下载失败'))
}

/** Restarts the app, but not during a meeting that was joined while the update was loading. */
async function restartSoon() {
  await until(isInMeeting).toBe(false)
  setTimeout(restartApp, RESTART_AFTER_MS)
}

/** Verifies and installs an update package, says how that went, and restarts the app after a success. */
export async function installPackage(file: Blob, kind: PackageKind) {
  const outcome = await installVerified(file, kind).then(
    (passed) => (passed ? 'installed' : 'rejected'),
    (failure) => {
      logger.errLogger(failure)
      return 'failed' as const
    },
  )
  msg(outcome === 'installed' ? '更新成功' : '更新失败')
  if (outcome === 'installed') void restartSoon()
  return outcome
}

interface UpdateManner {
  /** The steps, in percent, in which progress is reported. */
  stride?: number
  /** Whether a sound package that could not be installed is kept for the next try. */
  keepFailed?: boolean
}

/** Takes an update offer: opens the store page, else installs the saved package, else downloads one. Never rejects. */
export async function applyUpdate(
  offer: AppVersionInfo,
  onProgress?: Progress,
  onDownloaded?: () => void,
  { stride, keepFailed = true }: UpdateManner = {},
) {
  if (offer.appStore) return showStorePage(offer.appStore)
  const address = offer.wgtUrl || offer.pkgUrl
  if (!address || !isDownloadable(offer)) return

  // A phone that cannot keep the update package still installs it; it only downloads again after a failure.
  const key = `app-version-key${Number(offer.versionCode)}` as const
  const savedPath = storage.get(key)
  let file = savedPath ? await readFile(savedPath).catch(() => undefined) : undefined
  if (!file) {
    file = await downloadPackage(address, onProgress, stride)
    if (file) await keepFile(key, file).then((path) => storage.set(key, path), logger.errLogger)
    onDownloaded?.()
  }
  if (!file) return
  const outcome = await installPackage(file, offer.wgtUrl ? 'resources' : 'app')
  if (outcome === 'failed' && keepFailed) return
  const path = storage.get(key)
  storage.remove(key)
  if (path) await removeFile(path).catch(logger.errLogger)
}

function showStorePage(address: string) {
  try {
    openStorePage(address)
  } catch (failure) {
    msg(`Open system default browser failed: ${(failure as Error).message}`)
  }
}

/** The toast when there is no update to install. */
export const NO_PACKAGE = '未能获取更新包，请稍后重试'

/** Looks for an update and installs it without a question, for a user who has already agreed. */
export async function updateApp(source: string | null = null) {
  const reply = await findUpdate(source)
  if (!reply) return msg(NO_PACKAGE)
  await applyUpdate(reply.data, (percent) => showLoading(`正在下载：${percent}% `), hideLoading)
}
