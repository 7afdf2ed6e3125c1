import type { ResponseEnvelope } from '@/common/server/endpoints'
import type { Screen } from '@/composables/useScreen'

/**
 * The options of a call whose reply goes to `isAccepted`: no toast says why the server refuses, since `isAccepted`
 * does.
 */
export const REASON_IN_DIALOG = { showError: 'network' } as const

/** Resolves with whether the server agreed to a change. Its reason for a refusal can be long, so a dialog shows it. */
export async function isAccepted({ ask }: Screen, call: Promise<ResponseEnvelope>) {
  const reply = await call
  if (reply.success) return true
  void ask({ content: reply.message || '网络不稳定', showCancel: false, confirmText: '我知道了' })
  return false
}
