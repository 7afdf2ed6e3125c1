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

/** Whether the sign-in screen stands there, with or without pages below. */
export const isSigningIn = () => currentPages().some(({ route }) => route === 'pages/login')

/** Covers what is open with the sign-in screen. Its doctor finds all of it again. */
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

/** @public */
export const getPatientId = () => storage.get('patientId') ?? ''

export const getUserId = () => storage.get('user')?.id

/** In whose name a call goes out. */
export interface Session {
  token?: string
  userId?: string
}

export const currentSignIn = (): Session => ({ token: storage.get('token'), userId: getUserId() })

/** For work that has to wait: whether nobody has signed out or in since. */
export function sameSignIn() {
  const token = storage.get('token')
  return () => token === storage.get('token')
}

const underWay = new Set<{ abort(): void }>()

/** Breaks off work that began under one sign-in when that ends. Call the result once the work has ended by itself. */
export function abortOnSignOut(work: { abort(): void }) {
  underWay.add(work)
  return () => void underWay.delete(work)
}

export function abortUserWork() {
  for (const work of underWay) work.abort()
  underWay.clear()
}

/** By signing in, a doctor agrees to the privacy policy. Before that the app tells nobody about the phone. */
export const hasAcceptedPrivacy = () => !!storage.get('userId')

/** The last to sign in here. In a browser, another tab can sign in somebody else for both. */
let ownId = storage.get('userId')

export function keepUserId(id: string | undefined) {
  storage.set('userId', (ownId = id))
}

/** False once this tab's doctor has signed out, here or in another tab: pages still open must not store drafts anew. */
export const ownsStorage = () => getUserId() === ownId

/** In another tab somebody else has signed in. */
export const isSignInTaken = () => ![ownId, undefined].includes(storage.get('userId'))
