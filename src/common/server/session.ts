import { currentPages, openPage } from '@/runtime/navigation'
import { storage } from '../storage'

declare module '../storage' {
  interface StorageKeys {
    /** When the home screen first loaded on this phone. */
    launchTime: number
    patientId: string
  }
}

const FIVE_DAYS = 432_000_000

export const isLogin = () => !!storage.get('token')

/** Whether the sign-in screen is open, with or without pages below it. */
export const isSigningIn = () => currentPages().some(({ route }) => route === 'pages/login')

/** Opens the sign-in screen above the open pages. If the same doctor signs in again, the pages are still there. */
export function askToSignIn() {
  if (!isSigningIn()) openPage('/pages/login')
}

/** Whether someone is signed in. If not, the sign-in screen covers the page. */
export function checkLogin(): boolean {
  if (!isLogin()) askToSignIn()
  return isLogin()
}

/** Whether the app was first opened within the last five days. */
export function isNew(): boolean {
  const launchTime = storage.get('launchTime')
  return !launchTime || Date.now() - launchTime <= FIVE_DAYS
}

/** @public The id of the patient that the phone has stored; empty without one. */
export const getPatientId = () => storage.get('patientId') ?? ''

export const getUserId = () => storage.get('user')?.id

/** A user's session, in whose name calls are made. */
export interface Session {
  token?: string
  userId?: string
}

export const currentSession = (): Session => ({ token: storage.get('token'), userId: getUserId() })

/** Gives a function that tells, after a wait, whether the session is still the same. */
export function sameSession() {
  const token = storage.get('token')
  return () => token === storage.get('token')
}

const underWay = new Set<{ abort(): void }>()

/** Aborts `work` when the session ends. Call the result once the work has ended by itself. */
export function abortOnSignOut(work: { abort(): void }) {
  underWay.add(work)
  return () => void underWay.delete(work)
}

export function abortUserWork() {
  for (const work of underWay) work.abort()
  underWay.clear()
}

/**
 * Whether a doctor has accepted the privacy policy, as everybody does by signing in. Before that the app sends no data
 * about the phone.
 */
export const hasAcceptedPrivacy = () => !!storage.get('userId')

/** The id of the last user who signed in in this tab. Another tab can sign in somebody else, for both tabs. */
let ownId = storage.get('userId')

export function keepUserId(id: string | undefined) {
  storage.set('userId', (ownId = id))
}

/**
 * Whether this tab may still store drafts. It may not once its doctor has signed out, here or in another tab, though
 * the pages are still open.
 */
export const ownsStorage = () => getUserId() === ownId

/** Whether somebody else has signed in in another tab. */
export const isSignInTaken = () => ![ownId, undefined].includes(storage.get('userId'))
