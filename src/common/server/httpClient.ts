import { exchange, NetworkError } from '@/platform/http'
import { restartApp } from '@/platform/lifeCycle'
import { logger } from '@/platform/logger'
import { systemInfo } from '@/platform/system'
import { withQuery } from '@/runtime/address'
import { showModal } from '@/runtime/dialog'
import { nameFromElsewhere, topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { hideLoading, msg, showLoading } from '@/runtime/toast'
import { dateDiff } from '../dates'
import { isRecord, parseServerJson } from '../json'
import { pendingPictures, picturesArrived, withServerAddresses } from '../pictures/outgoingPictures'
import { storage } from '../storage'
import type { BodyOf, Path, ReplyOf, RequestPath, ResponseEnvelope } from './endpoints'
import { developerSetting, getAppVersion, getHost, getVersionCode, isSecureAddress } from './environment'
import { countFailedWrite } from './failedWrites'
import { logRequest } from './requestLog'
import { serverAddress } from './serverAddress'
import { currentSession, abortOnSignOut, hasAcceptedPrivacy, isSignInTaken, type Session } from './session'

export { NetworkError }

export interface RequestOptions {
  showLoading?: boolean
  /**
   * Whether a failure shows a toast; true unless given. With "network" a refusal shows none, since the caller explains
   * it.
   */
  showError?: boolean | 'network'
  platform?: 'APP' | 'H5'
  /** With "get" the body travels as the query. */
  method?: 'POST' | 'get'
  /** Fields that a POST carries in its address, beside its body. */
  query?: Record<string, string>
  /**
   * Whether the replies "update offered" and "update required" open a question. False makes them ordinary failures, as
   * the update check needs.
   */
  offerUpdate?: boolean
  /**
   * An ended session, for the call that reports its end to the server. Such a call is not aborted when the session
   * ends.
   */
  session?: Session
}

type Reply = ResponseEnvelope & Record<string, unknown>

/** The codes of the refused replies that the app itself handles. */
export const SIGN_IN_ENDED = -1
export const UPDATE_OFFERED = 1001
const UPDATE_REQUIRED = 1002
const TOAST_DELAY = 200
const TOAST_LINE = 18

let endSignIn: (() => unknown) | undefined
let startUpdate: ((source: string) => unknown) | undefined

/** Registers the callback for a session that the server has ended. Called at start-up. */
export function onSignInEnded(handler: () => unknown) {
  endSignIn = handler
}

/** Registers the callback for a user who accepts the server's update prompt. Called at start-up. */
export function onUpdateAsked(handler: (source: string) => unknown) {
  startUpdate = handler
}

function isOwnServer(url: string) {
  const base = getHost()
  return isSecureAddress(url) && isSecureAddress(base) && new URL(url).origin === new URL(base).origin
}

/**
 * A text for a header field. Chinese is encoded, which a device's brand or model may be and a header field can't hold.
 */
const headerSafe = (text: string) => text.replace(/[^\x20-\x7e]+/g, encodeURIComponent)

/**
 * The header fields of a call. Token and user id go to the app's own server only. If somebody else has signed in in
 * another tab, nothing is sent, and the app restarts as that user's.
 */
export function requestHeaders(
  url: string,
  platform = 'APP',
  { token, userId } = currentSession(),
): Record<string, string> {
  if (isSignInTaken()) {
    void restartApp()
    throw new NetworkError()
  }
  const device = systemInfo()
  const { brand, model } = hasAcceptedPrivacy() ? device : { brand: '', model: '' }
  const own = isOwnServer(url)
  return {
    'Content-Type': 'application/json; charset=UTF-8',
    ...(own && { 'X-Access-Token': headerSafe(token ?? '') }),
    'X-Platform': platform,
    'X-System': headerSafe(device.system),
    'X-DeviceBrand': headerSafe(brand),
    'X-DeviceModel': headerSafe(model),
    'X-Client-Version': headerSafe(getAppVersion()),
    'X-Client-VersionCode': getVersionCode(),
    'X-IsMock': headerSafe(String(developerSetting('is_mock') ?? false)),
    'X-PagePath': topPage()?.route ?? '',
    ...(own && { 'X-UserId': headerSafe(String(userId ?? null)) }),
  }
}

/** Shows the failure's toast a moment later, after the caller has handled the failure. */
function showFailure(failure: { message?: unknown }, page: Page | undefined) {
  setTimeout(() => {
    const { message } = failure
    if (typeof message !== 'string') return
    const lines = [nameFromElsewhere(page), message.slice(0, TOAST_LINE), message.slice(TOAST_LINE)]
    msg(lines.filter(Boolean).join('\n'))
  }, TOAST_DELAY)
}

/**
 * Whether the doctor is in a video meeting. The app then offers no update: the question would cover the other
 * participants, and the update would end the meeting. The next call after the meeting offers the update again.
 */
export const isInMeeting = () => topPage()?.route === 'pages/medical/meeting'

let promptOpen = false

async function promptUpdate({ code, title, message, confirmText }: Reply) {
  if (promptOpen) return
  promptOpen = true
  const optional = code === UPDATE_OFFERED
  const accepted = await showModal({
    title: title || '提示',
    content: message,
    showCancel: optional,
    confirmText: (optional && confirmText) || '立即更新',
  })
  promptOpen = false
  if (accepted) startUpdate?.(`server-${code}`)
}

function readReply(text: string, status: number, isPaged: boolean): Reply {
  const body = parseServerJson(text)
  // With a status of 500 or more, a reply without `success` comes from a gateway, as a page or as JSON. The server may
  // have done its work all the same.
  if (status >= 500 && !(isRecord(body) && 'success' in body))
    throw new NetworkError('网络不稳定', { cause: status })
  if (typeof body === 'boolean' || typeof body === 'number') return { success: true, bare: body }
  if (!isRecord(body)) return { success: false }
  const reply: Reply = { ...body, success: body.success === true }
  const { page, page_total, size, total } = reply
  if (reply.success && typeof page === 'number' && page >= 0) {
    reply.total = { page, total_page: page_total, size, total }
  }
  // An empty list may be missing in the reply, and would read as one that has not loaded.
  if (reply.success && isPaged) reply.list ??= []
  return reply
}

/**
 * The longest call whose reply sets the clock. During a longer one the phone may have slept, and the reply's time is
 * old.
 */
const TIMELY_MS = 10_000

/**
 * Works out from a reply how far the phone's clock is off. The server's time is taken as that of the middle of the
 * call.
 */
function compareClocks({ timestamp }: Reply, duration: number) {
  if (timestamp && duration < TIMELY_MS) dateDiff(timestamp * 1000 + duration / 2)
}

const openCalls = new Map<AbortController, string>()

/** Aborts the open calls whose address contains `url`. To their callers they look like network failures. */
export function abortRequest({ url }: { url?: string } = {}) {
  for (const [call, address] of openCalls) if (url && address.includes(url)) call.abort()
}

const ARRIVED: Reply = { success: true }
const REDIRECTED: Reply = { success: false, message: '服务器地址已变更，请联系客服' }

let isQuiet = false

/**
 * Runs `ask`. The calls that it makes show no toast if they fail: nobody waits for them, and they are repeated later.
 */
export function quietly<Result>(ask: () => Result) {
  isQuiet = true
  try {
    return ask()
  } finally {
    isQuiet = false
  }
}

/** The error of a call that was not sent after all. It shows no toast. */
export const notSentError = () => Object.assign(new NetworkError(), { neverSent: true })

interface Handling {
  /** Whether the call changes something that a doctor would look for. */
  isWrite: boolean
  /** Asks the server, after a lost reply, whether the call has done its work. If so, it counts as answered. */
  hasArrived?(): Promise<boolean>
  /** Runs right before the call goes out, so that `create` can remember it. */
  noteCall?(): unknown
}

/** A call from the tap to its end. */
interface Outgoing extends Handling {
  path: string
  body: unknown
  /** The call's body as it was at the tap, as JSON text: what was asked for goes out, not what was typed since. */
  written: string
  options: RequestOptions
  session: Session
  /** The page on which the call was made. */
  page?: Page
}

const isCurrent = ({ session }: Outgoing) => storage.get('token') === session.token
/** Whether the session has ended in which the call was made. */
const isOver = (call: Outgoing) => !call.options.session && !isCurrent(call)

function contentOf(address: string, { body, written, options }: Outgoing) {
  if (options.method === 'get') return { url: withQuery(address, body ?? {}) }
  return { url: withQuery(address, options.query ?? {}), body: withServerAddresses(written) }
}

/** Handles a refused reply: signs out, offers an update, or shows the reason. */
function handleRefusal(reply: Reply, call: Outgoing) {
  const { showError, offerUpdate = true } = call.options
  if (call.isWrite) {
    countFailedWrite()
    // Without a reason, the doctor would take a refused change for a tap that was missed.
    reply.message ||= '未能完成，请稍后再试'
  }
  if (reply.code === SIGN_IN_ENDED) {
    // A late reply to an earlier session must neither open the sign-in screen again nor sign out the next user.
    if (isCurrent(call)) endSignIn?.()
  } else if (
    offerUpdate &&
    !isInMeeting() &&
    (reply.code === UPDATE_OFFERED || reply.code === UPDATE_REQUIRED)
  ) {
    void promptUpdate(reply)
  } else if (showError === true) {
    showFailure(reply, call.page)
  }
}

/** Whether a call that got no reply has arrived all the same. If not, the doctor is told. */
async function hasArrivedUnanswered(error: NetworkError, call: Outgoing) {
  if (!error.neverSent) {
    if (!isOver(call) && (await call.hasArrived?.().catch(ignoreNetworkError))) return true
    if (call.isWrite) {
      countFailedWrite()
      error.message = '网络不稳定，可能已提交成功'
    }
  }
  if (call.options.showError && !isOver(call)) showFailure(error, call.page)
  return false
}

async function send(path: string, body: unknown, given: RequestOptions, handling: Handling) {
  const options = { ...given, showError: given.showError ?? !isQuiet }
  const { session = currentSession(), method = 'POST' } = options
  const written = JSON.stringify(body ?? {})
  const call: Outgoing = { ...handling, path, body, written, options, session, page: topPage() }

  if (pendingPictures(written).length && !(await picturesArrived(() => written))) throw notSentError()
  // If the session has changed while the pictures were uploaded, the call belongs to the user before, and is not sent.
  if (isOver(call)) throw new NetworkError()

  const address = serverAddress(getHost(), path)
  const headers = requestHeaders(address, options.platform, session)
  const content = contentOf(address, call)
  const abort = new AbortController()
  const sentAt = Date.now()
  const hasEnded = options.session ? undefined : abortOnSignOut(abort)
  let reply: Reply | undefined
  if (options.showLoading) showLoading()
  openCalls.set(abort, address)
  call.noteCall?.()
  try {
    const { status, traceId, text, isRedirect } = await exchange({
      ...content,
      method,
      headers,
      redirect: 'manual',
      abort,
    })
    // Another tab may have ended the session. A reply that was meant for the user before is dropped.
    if (session.token && isOver(call)) throw new NetworkError()
    const duration = Date.now() - sentAt
    reply = isRedirect ? REDIRECTED : readReply(text, status, isRecord(body) && 'page' in body)
    if (reply.success) {
      // A refusal may come from a gateway, and the reply to a GET from a cache, each with a time of its own.
      if (method === 'POST') compareClocks(reply, duration)
      const res = { code: status, duration, traceId }
      logger.track('request', { url: path, success: true, res, duration })
    } else handleRefusal(reply, call)
    return reply
  } catch (error) {
    if (!(error instanceof NetworkError)) throw error
    const res = { response: { errMsg: String(error.cause) } }
    logger.track('request', { url: path, success: false, duration: Date.now() - sentAt, res })
    if (await hasArrivedUnanswered(error, call)) return (reply = ARRIVED)
    throw error
  } finally {
    openCalls.delete(abort)
    hasEnded?.()
    hideLoading()
    // A reply that comes after the sign-out is not logged, since the next user could read the log.
    if (isCurrent(call)) logRequest(address, { url: path, query: body, result: reply })
  }
}

/**
 * Asks the server. Resolves with every reply, failed or not, so test `success`; rejects with a `NetworkError` only when
 * none arrives. That error needs no catching: it has shown its toast.
 */
export function request<P extends RequestPath>(path: P, body?: BodyOf<P>, options: RequestOptions = {}) {
  return send(path, body, options, { isWrite: false }) as Promise<ReplyOf<P>>
}

/**
 * Sends a call that changes something. For `write` and `create` alone. The latter looks up its records in its own way,
 * and notes them right before they go out.
 */
export function sendWrite<P extends Path>(
  path: P,
  body: BodyOf<P> | undefined,
  options: RequestOptions,
  looking?: Omit<Handling, 'isWrite'>,
) {
  return send(path, body, options, { isWrite: true, ...looking }) as Promise<ReplyOf<P>>
}

/** The handler for `.catch()` that lets a caller go on, with undefined, after a network failure. */
export function ignoreNetworkError(error: unknown): undefined {
  if (!(error instanceof NetworkError)) throw error
}
