import { NetworkError } from '@/platform/http'
import { showModal } from '@/runtime/dialog'
import { topPage } from '@/runtime/navigation'
import type { CallKind } from './endpoints'
import { parseJson } from './json'
import { withServerAddresses } from './outgoingPictures'
import { getUserId } from './signIn'
import { storage } from './storage'

declare module './storage' {
  interface StorageKeys {
    /** What went out for the doctor and has no reply yet, by what tells it from others; and since when. */
    unanswered: Record<string, number>
  }
}

const SOME_DAYS_MS = 3 * 24 * 60 * 60 * 1000

let kinds: Partial<Record<string, CallKind>> = {}

/** Comes with the table of pages, since neither first page makes anything new. Until then every call may be a `Write`. */
export const learnCalls = (calls: Record<string, CallKind>) => (kinds = calls)

const isNew = (path: string) => kinds[path] === 'Create'
const isWrite = (path: string) => isNew(path) || (kinds[path] ?? 'Write') === 'Write'

let failedWrites = 0

/** How many writes were refused or got no answer, for whoever compares two moments. */
export const failedWritesSoFar = () => failedWrites

export function noteFailure(path: string) {
  if (isWrite(path)) failedWrites += 1
}

/** The forms that are being submitted, the latest last. */
const submitted: string[] = []

/** What goes out from here on was asked for by the doctor. Gives the function that ends it. */
export function beginSubmit(form: string) {
  submitted.push(form)
  return () => submitted.splice(submitted.lastIndexOf(form), 1)
}

/** A second tap on "发布" makes the same call, though at another `publishTime`, and with or without its empty fields. */
const contentOf = (written: string) =>
  JSON.stringify(parseJson(withServerAddresses(written)), (name, value: unknown) =>
    name === 'publishTime' || value === null || value === '' ? undefined : value,
  )

/** Calls that are out just now, and may yet be answered. */
const underWay: string[] = []

/** What the doctor submitted since the app started and the server never answered. */
const unanswered = new Set<string>()
const failures = new WeakMap<NetworkError, string>()

/** For a sign-out, which deletes the stored ones by itself. */
export const forgetUnanswered = () => unanswered.clear()

const recent = () =>
  Object.entries(storage.get('unanswered') ?? {}).filter(([, since]) => Date.now() - since < SOME_DAYS_MS)

function store(calls: [call: string, since: number][]) {
  storage.set('unanswered', calls.length ? Object.fromEntries(calls) : undefined)
}

/**
 * A write that the doctor asked for, remembered until any reply comes. One that makes something new is stored from right
 * before it goes out, in case the app ends meanwhile; any other may then arrive twice. Undefined for what may be repeated
 * without a question.
 */
export function submittedCall(path: string, written: string) {
  const form = submitted.at(-1)
  if (form === undefined || !isWrite(path)) return undefined
  const nameNow = () => JSON.stringify([getUserId(), path, isNew(path) ? form : contentOf(written)])
  // Its pictures may arrive between the tap and the call.
  let call = nameNow()
  const others = () => recent().filter(([other]) => other !== call)

  function comeBack() {
    const at = underWay.indexOf(call)
    if (at >= 0) underWay.splice(at, 1)
  }

  return {
    mayHaveArrived: () =>
      !underWay.includes(call) && (unanswered.has(call) || recent().some(([other]) => other === call)),
    goOut() {
      call = nameNow()
      underWay.push(call)
      if (isNew(path)) store([...others(), [call, Date.now()]])
    },
    /** No reply came. It is for the submit to say whether that was its own call. */
    fail(error: NetworkError) {
      comeBack()
      failures.set(error, call)
    },
    settle() {
      comeBack()
      unanswered.delete(call)
      if (isNew(path)) store(others())
    },
  }
}

/** For the failure of a submit. Its toast shows only after this, and so says the new `message`. */
export function noteUnanswered(error: unknown) {
  if (!(error instanceof NetworkError) || !error.call || !isWrite(error.call.path)) return
  const call = failures.get(error)
  if (call) unanswered.add(call)
  error.message = '网络不稳定，可能已提交成功'
}

export const askToRepeat = () =>
  showModal(
    {
      content: '刚才可能已经提交成功，要再提交一次吗？',
      confirmText: '再次提交',
      cancelText: '暂不提交',
    },
    { page: topPage() },
  )
