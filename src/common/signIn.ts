import { relaunch } from '@/runtime/navigation'
import { storage } from './storage'

declare module './storage' {
  interface StorageKeys {
    /** When the home screen first loaded on this phone. */
    launchTime: number
    patientId: string
  }
}

const FIVE_DAYS = 432_000_000

export const isLogin = () => !!storage.get('token')

/** Whether someone is signed in. If not, the sign-in screen takes the place of every page. */
export function checkLogin(): boolean {
  if (isLogin()) return true
  void relaunch('/pages/login')
  return false
}

/** Whether the app was first opened within the last five days. */
export function isNew(): boolean {
  const launchTime = storage.get('launchTime')
  return !launchTime || Date.now() - launchTime <= FIVE_DAYS
}

/** @public */
export const getPatientId = () => storage.get('patientId') ?? ''

export const getUserId = () => storage.get('user')?.id

/** The last to sign in here. In a browser, another tab can sign in somebody else for both. */
let ownId = storage.get('userId')

export function keepUserId(id: string | undefined) {
  storage.set('userId', (ownId = id))
}

export const isSignInTaken = () => ![ownId, undefined].includes(storage.get('userId'))
