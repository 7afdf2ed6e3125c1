import { createParser } from 'eventsource-parser'

interface StreamRequest {
  url: string
  headers: Record<string, string>
  body: string
  signal: AbortSignal
}

export interface StreamListener {
  onOpen(): void
  /** Called with the `data` of each event. */
  onMessage(data: string): void
}

/** How long the reply may pause while the server thinks, in ms. */
const SILENCE_MS = 300_000

/**
 * Reads the next part of an event stream. Rejects when nothing comes for too long, as on a connection that has died
 * unnoticed.
 */
async function nextChunk(reader: ReadableStreamDefaultReader<Uint8Array<ArrayBuffer>>) {
  let timer: ReturnType<typeof setTimeout> | undefined
  const silence = new Promise<never>((_, reject) => {
    timer = setTimeout(() => reject(new Error('The event stream fell silent')), SILENCE_MS)
  })
  try {
    return await Promise.race([reader.read(), silence])
  } catch (error) {
    void reader.cancel().catch(() => {})
    throw error
  } finally {
    clearTimeout(timer)
  }
}

/**
 * Sends a POST request and reads its reply as server-sent events. Resolves at the end of the reply; rejects if the
 * request is refused or the connection breaks.
 */
export async function postEventStream({ url, ...init }: StreamRequest, listener: StreamListener) {
  const response = await fetch(url, { ...init, method: 'POST' })
  if (!response.ok || !response.body || response.headers.get('Content-Type')?.includes('json')) {
    throw new Error(`No event stream: ${response.status} ${await response.text()}`)
  }
  listener.onOpen()

  const parser = createParser({ onEvent: ({ data }) => listener.onMessage(data) })
  const decoder = new TextDecoder()
  const reader = response.body.getReader()
  for (let chunk = await nextChunk(reader); !chunk.done; chunk = await nextChunk(reader)) {
    parser.feed(decoder.decode(chunk.value, { stream: true }))
  }
}
