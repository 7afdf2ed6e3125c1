const TIMEOUT = 20_000

/**
 * Thrown when no reply arrived: no network, a time-out or an abort. The user has been told, if the caller wanted that.
 */
export class NetworkError extends Error {
  override name = 'NetworkError'
  /**
   * Whether the call has surely not reached the server: the phone was offline, or the call was given up before it was
   * sent. After any other failure it may have arrived, however quickly it failed.
   */
  neverSent = false
}

/** One call to a server. */
export interface Exchange {
  url: string
  method: string
  headers: Record<string, string>
  body?: string
  /**
   * Set to "manual", which follows no redirect, for a call with a session's token: a redirect would send it to another
   * host.
   */
  redirect?: 'manual'
  abort: AbortController
}

/** Sends one call to a server and gives its reply. Resolves for any HTTP status. */
export async function exchange({ url, abort, ...init }: Exchange) {
  const isOffline = !navigator.onLine
  const timer = setTimeout(() => abort.abort(), TIMEOUT)
  try {
    const response = await fetch(url, { ...init, signal: abort.signal })
    return {
      /** Whether the server has answered with a redirect, which was not followed. */
      isRedirect: response.type === 'opaqueredirect',
      status: response.status,
      traceId: response.headers.get('X-Trace-Id'),
      text: await response.text(),
    }
  } catch (cause) {
    throw Object.assign(new NetworkError('网络不稳定', { cause }), { neverSent: isOffline })
  } finally {
    clearTimeout(timer)
  }
}
