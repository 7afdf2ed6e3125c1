import { settings } from '@/platform/settings'
import { appInfo } from '@/platform/system'
import { storage } from '../storage'

export type Env = 'CUSTOM' | 'LOCAL' | 'DEV' | 'DEV_2' | 'UAT' | 'PRE' | 'PROD'

declare module '../storage' {
  interface StorageKeys {
    ENV: Env
    apiHost: string
    appVersion: string
    dev_mode: boolean
    is_mock: string
  }
}

/** A setting that the developer screens have stored. A build without these screens ignores it. */
export const developerSetting = <K extends 'ENV' | 'apiHost' | 'dev_mode' | 'is_mock'>(key: K) =>
  settings.developerScreens ? storage.get(key) : undefined

/**
 * The base address of the server's calls on a host. Without a host it is the page's own origin, where the sandbox
 * answers.
 */
const baseAt = (host: string) => `${host || location.origin}/api/tavio`

export const envMap: ReadonlyArray<{ name: Env; api: string }> = [
  { name: 'CUSTOM', api: '' },
  { name: 'LOCAL', api: baseAt(settings.hosts.LOCAL) },
  { name: 'DEV', api: baseAt(settings.hosts.DEV) },
  { name: 'DEV_2', api: baseAt(settings.hosts.DEV_2) },
  { name: 'UAT', api: baseAt(settings.hosts.UAT) },
  { name: 'PRE', api: baseAt(settings.hosts.PRE) },
  { name: 'PROD', api: baseAt(settings.hosts.PROD) },
]

/** Whether the token may travel to this address: https, or plain http on this machine. */
export function isSecureAddress(address: string) {
  return /^(https:\/\/[^/]|http:\/\/(localhost|127\.0\.0\.1|\[::1\])(:\d+)?(\/|$))/i.test(address)
}

let env: Env = 'PROD'
let host = ''

export const getEnv = () => env
/** The base address of the server's calls. */
export const getHost = () => host

/** The base address of the server's calls, if it isn't the one that the app was built for. */
export const strayHost = () => (host === baseAt(settings.hosts.PROD) ? undefined : host)

/** Chooses the environment by its name. An unknown name counts as `PROD`. */
export function setEnv(name: string | undefined): void {
  const known = envMap.find((row) => row.name === name)
  if (!known) return setEnv('PROD')
  env = known.name
  host = env === 'CUSTOM' ? (developerSetting('apiHost') ?? '') : known.api
  storage.set('ENV', env)
}

/** Sets the base address of the server's calls until the next start, and beyond it in the `CUSTOM` environment. */
export function setHost(address: string) {
  host = address
  storage.set('apiHost', address)
}

let installed = { version: '1.0.0', versionCode: '12345678' }

export const getAppVersion = () => storage.get('appVersion') || installed.version
export const getVersionCode = () => installed.versionCode

/** Makes the app report another version to the server until the next start; an empty one ends that. */
export function setAppVersion(version: string) {
  storage.set('appVersion', version || undefined)
}

storage.remove('appVersion')
setEnv(developerSetting('ENV'))
void appInfo().then(({ version, versionCode }) => (installed = { version, versionCode: String(versionCode) }))
