import { ignoreNetworkError, request } from '@/common/server/httpClient'

/** The disease dictionary; undefined after a failure. */
export async function loadIllnesses() {
  const reply = await request('/sys/dict/getDictItems/illness', { sign: null }, { method: 'get' }).catch(
    ignoreNetworkError,
  )
  return reply?.success ? (reply.result ?? []) : undefined
}
