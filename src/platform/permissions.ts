import { logger } from './logger'
import { provider } from './providers'

export type PermissionKey =
  'CAMERA' | 'CAMERA_EXTERNAL_STORAGE' | 'WRITE_EXTERNAL_STORAGE' | 'ACCESS_FINE_LOCATION' | 'RECORD_AUDIO'

/**
 * The answer to a request for a permission. `denied`: refused this time only. `blocked`: refused for good, the system
 * will not ask again.
 */
export type PermissionAnswer = 'granted' | 'denied' | 'blocked'

export interface PermissionProvider {
  /** Whether the permission is held; never shows a dialog. */
  check(key: PermissionKey): Promise<boolean>
  request(key: PermissionKey): Promise<PermissionAnswer>
  openSettings(): Promise<void>
}

declare module '@/platform/providers' {
  interface Providers {
    permissions: PermissionProvider
  }
}

// Whether the microphone was granted since the app started: some browsers can't be asked about it.
let microphoneGranted = false

async function microphoneState(): Promise<PermissionState> {
  const remembered = microphoneGranted ? 'granted' : 'prompt'
  try {
    const { state } = await navigator.permissions.query({ name: 'microphone' })
    return state === 'prompt' ? remembered : state
  } catch {
    return remembered
  }
}

async function requestMicrophone(): Promise<PermissionAnswer> {
  try {
    const stream = await navigator.mediaDevices.getUserMedia({ audio: true })
    for (const track of stream.getTracks()) track.stop()
    microphoneGranted = true
    return 'granted'
  } catch {
    return (await microphoneState()) === 'denied' ? 'blocked' : 'denied'
  }
}

// The permissions in a browser. Its picker, downloads and dialler need none, and it asks for a camera stream by itself.
const browser: Omit<PermissionProvider, 'openSettings'> = {
  check: async (key) => key !== 'RECORD_AUDIO' || (await microphoneState()) === 'granted',
  request: async (key) => (key === 'RECORD_AUDIO' ? requestMicrophone() : 'granted'),
}

/** Whether permissions are the phone system's own, rather than a browser's. */
export const hasSystemPermissions = () => provider('permissions') !== undefined

/** Whether a permission is held. A failed check counts as "no"; never rejects. */
export async function checkPermissionAuth(key: PermissionKey = 'CAMERA'): Promise<boolean> {
  try {
    return await (provider('permissions') ?? browser).check(key)
  } catch (error) {
    logger.error('permission check failed', error)
    return false
  }
}

/** Shows the system's own question for a permission. Screens go through `usePermissions`, which explains it. */
export async function requestPermission(key: PermissionKey): Promise<PermissionAnswer> {
  try {
    return await (provider('permissions') ?? browser).request(key)
  } catch (error) {
    logger.error('permission request failed', error)
    return 'denied'
  }
}

/** Opens the app's page in the system settings; false where there is none to open. */
export async function openAppSettings(): Promise<boolean> {
  const system = provider('permissions')
  await system?.openSettings()
  return system !== undefined
}
