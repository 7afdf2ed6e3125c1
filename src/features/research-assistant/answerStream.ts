import { getHost } from '@/common/server/environment'
import { requestHeaders } from '@/common/server/httpClient'
import { abortOnSignOut } from '@/common/server/session'
import { postEventStream, type StreamListener } from '@/platform/eventStream'
import type { Question } from './api'

const END = '[DONE]'
const CALLER_FIELDS = ['X-Access-Token', 'X-Platform', 'X-IsMock', 'X-PagePath']

/**
 * Sends a question to the research assistant and hands on the answer piece by piece, as it is written. Rejects if the
 * answer breaks off. The service lies at the server's root.
 */
export async function streamAnswer(question: Question, signal: AbortSignal, listener: StreamListener) {
  const url = `${getHost()}/llm/chatMsg/baseChat`.replace('/api/tavio/', '/api/')
  const headers = {
    ...Object.fromEntries(
      Object.entries(requestHeaders(url)).filter(([name]) => CALLER_FIELDS.includes(name)),
    ),
    'Content-Type': 'application/json',
    'Cache-Control': 'no-cache, no-store, must-revalidate',
  }
  const stream = new AbortController()
  signal.addEventListener('abort', () => stream.abort(), { once: true })
  const hasEnded = abortOnSignOut(stream)
  const body = JSON.stringify(question)
  let isWhole = false
  function onMessage(data: string) {
    if (data === END) isWhole = true
    else listener.onMessage(data)
  }
  const request = { url, headers, body, signal: stream.signal }
  await postEventStream(request, { ...listener, onMessage }).finally(hasEnded)
  if (!isWhole) throw new Error('The answer ended early')
}
