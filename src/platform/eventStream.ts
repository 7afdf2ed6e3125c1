import { createParser } from 'eventsource-parser'

interface StreamRequest {
  url: string
  headers: Record<string, string>
  body: string
  signal: AbortSignal
}

export interface StreamListener {
  onOpen(): void
  /** Gets the `data` of each event. */
  onMessage(data: string): void
}

/** Posts and reads the reply as server-sent events. Resolves at its end; rejects if it is refused or breaks. */
export async function postEventStream({ url, ...init }: StreamRequest, listener: StreamListener) {
  const response = await fetch(url, { ...init, method: 'POST' })
  if (!response.ok || !response.body || response.headers.get('Content-Type')?.includes('json')) {
    throw new Error(`No event stream: ${response.status} ${await response.text()}`)
  }
  listener.onOpen()

  const parser = createParser({ onEvent: ({ data }) => listener.onMessage(data) })
  const decoder = new TextDecoder()
  const reader = response.body.getReader()
  for (let chunk = await reader.read(); !chunk.done; chunk = await reader.read()) {
    parser.feed(decoder.decode(chunk.value, { stream: true }))
  }
}
