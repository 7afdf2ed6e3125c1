import { settings } from './settings'

/** The kind of device on which the app runs. */
export interface SystemInfo {
  platform: 'android' | 'ios' | 'web'
  /** Name and version of the operating system, such as "Android 14". */
  system: string
  brand: string
  model: string
}

declare global {
  /** The shell's bridge to the phone, put there before the app's script runs. Absent in a browser. */
  var Capacitor: { isNativePlatform?: () => boolean } | undefined
}

/** Whether the app runs inside the Android or iOS shell rather than in a browser. */
export const isShell = globalThis.Capacitor?.isNativePlatform?.() === true

export function describeDevice(userAgent: string): SystemInfo {
  const android = /Android ([\d.]+)(?:; (?:[a-z]{2}-\w{2}; )?([\w -]+?))?(?: Build|[;)])/.exec(userAgent)
  if (android) {
    const model = android[2] ?? ''
    return {
      platform: 'android',
      system: `Android ${android[1]}`,
      brand: model.split(/[ -]/)[0] ?? '',
      model,
    }
  }
  const apple = /(iPhone|iPad|iPod).*? OS ([\d_]+)/.exec(userAgent)
  if (apple) {
    const [, model = '', version = ''] = apple
    return { platform: 'ios', system: `iOS ${version.replaceAll('_', '.')}`, brand: 'Apple', model }
  }
  return {
    platform: 'web',
    system: /Windows|Mac OS X|Linux/.exec(userAgent)?.[0] ?? '',
    brand: '',
    model: '',
  }
}

export const systemInfo = () => describeDevice(navigator.userAgent)

/** The installed app's version. A resource package replaces the scripts, so the scripts carry it. */
export async function appInfo(): Promise<{ version: string; versionCode: string }> {
  return { version: settings.appVersion, versionCode: settings.appVersionCode }
}

/** The kind of network connection, as far as the device tells it. */
export function networkInfo() {
  const { connection } = navigator as { connection?: { type?: string; effectiveType?: string } }
  return {
    networkType: navigator.onLine ? (connection?.type ?? connection?.effectiveType ?? 'unknown') : 'none',
  }
}

/** The permissions that the person has given the app so far. Asks for nothing. */
export async function authorizeSetting(): Promise<Record<string, string>> {
  const stateOf = (name: PermissionName) =>
    navigator.permissions?.query({ name }).then(
      ({ state }) => state,
      () => 'unknown',
    ) ?? 'unknown'
  return {
    cameraAuthorized: await stateOf('camera'),
    microphoneAuthorized: await stateOf('microphone'),
    notificationAuthorized: await stateOf('notifications'),
  }
}

/** Turns the screen and holds it so; resolves with false where the device refuses, as a browser tab does. */
export async function lockOrientation(to: 'portrait' | 'landscape'): Promise<boolean> {
  const orientation = screen.orientation as { lock?: (to: string) => Promise<void> } | undefined
  if (!orientation?.lock) return false
  return orientation.lock(`${to}-primary`).then(
    () => true,
    () => false,
  )
}
