import { NetworkError } from '@/platform/http'
import { showModal } from '@/runtime/dialog'
import { topPage } from '@/runtime/navigation'
import type { Misleading } from './endpoints'
import { getUserId } from './signIn'

const NAMED_LIKE_A_READ = /\/(get|list|page|is[A-Z]|check|preCheck|detail|popup)[^/]*$|(-get|List|Check)$/

/** Named like a read too, but they write. */
const WRITES: Record<Misleading, true> = {
  '/patient/temp-phone-get': true,
  '/physician/checkOnlineProtocol': true,
}

const isWrite = (path: string) => path in WRITES || !NAMED_LIKE_A_READ.test(path)

let failedWrites = 0

/** How many writes were refused or got no answer, for whoever compares two moments. */
export const failedWritesSoFar = () => failedWrites

export function noteFailure(path: string) {
  if (isWrite(path)) failedWrites += 1
}

/** What the doctor submitted and the server never answered. */
const unanswered = new Set<string>()

/** A second tap on "发布" makes the same call, though at another `publishTime`, and with or without its empty fields. */
const callOf = (path: string, body: unknown) =>
  JSON.stringify([getUserId(), path, body], (name, value: unknown) =>
    name === 'publishTime' || value === null || value === '' ? undefined : value,
  )

/** For the failure of a submit. Its toast shows only after this, and so says the new `message`. */
export function noteUnanswered(error: unknown) {
  if (!(error instanceof NetworkError) || !error.call) return
  const { path, body } = error.call
  if (!isWrite(path)) return
  unanswered.add(callOf(path, body))
  error.message = '网络不稳定，可能已提交成功'
}

export const mayHaveArrived = (path: string, body: unknown) =>
  unanswered.size > 0 && unanswered.has(callOf(path, body))

export const settleUnanswered = (path: string, body: unknown) => unanswered.delete(callOf(path, body))

export const askToRepeat = () =>
  showModal(
    {
      content: '刚才可能已经提交成功，要再提交一次吗？',
      confirmText: '再次提交',
      cancelText: '暂不提交',
    },
    { page: topPage() },
  )

export const forgetUnanswered = () => unanswered.clear()
