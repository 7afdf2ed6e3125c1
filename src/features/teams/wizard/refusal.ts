import type { BodyOf, RequestPath } from '@/common/server/endpoints'
import { request } from '@/common/server/httpClient'
import type { Screen } from '@/composables/useScreen'

/** Resolves with whether the server agreed to a change. Its reasons can be long, so they show in a dialog. */
export async function requestOrExplain<P extends RequestPath>({ ask }: Screen, path: P, body: BodyOf<P>) {
  const reply = await request(path, body, { showError: 'network' })
  if (reply.success) return true
  void ask({ content: reply.message || '网络不稳定', showCancel: false, confirmText: '我知道了' })
  return false
}
