import { NetworkError } from '@/platform/http'
import { showModal } from '@/runtime/dialog'
import { topPage } from '@/runtime/navigation'

/** Without a network a call fails at once. One that fails later may have reached the server. */
const AT_ONCE_MS = 1000

/** Reads are known by their names. Any other name counts as a write. */
const READ = /\/(get|list|page|is[A-Z]|check|detail|popup)[^/]*$|-get$/

/** What the doctor submitted and the server never answered. */
const unanswered = new Set<string>()

/** A repeat has the same path and body, but publishes at another moment. */
const callOf = (path: string, body: unknown) =>
  JSON.stringify([path, body], (name, value) => (name === 'publishTime' ? undefined : value))

/** For the failure of a submit. Its toast comes late enough to say what is found here. */
export function noteUnanswered(error: unknown) {
  if (!(error instanceof NetworkError) || !error.call) return
  const { path, body, duration } = error.call
  if (READ.test(path) || duration < AT_ONCE_MS) return
  unanswered.add(callOf(path, body))
  error.message = '网络不稳定，可能已提交成功'
}

export const mayHaveArrived = (path: string, body: unknown) =>
  unanswered.size > 0 && unanswered.has(callOf(path, body))

export async function askToRepeat(path: string, body: unknown) {
  const content = '刚才可能已经提交成功，要再提交一次吗？'
  const agreed = await showModal(
    { content, confirmText: '再次提交', cancelText: '暂不提交' },
    { page: topPage() },
  )
  if (agreed) unanswered.delete(callOf(path, body))
  return agreed
}

export const forgetUnanswered = () => unanswered.clear()
