import { NotAvailableError, provider } from './providers'
import { settings } from './settings'

export interface SpeechListener {
  /** Called with the words that are being spoken. A later partial or final result replaces them. */
  onPartial(text: string): void
  onResult(text: string): void
  /** Called when recognition can't go on: no microphone, no permission or no service. */
  onError(): void
}

interface SpeechProvider {
  start(
    options: { engine: string; lang: string; userInterface: boolean; continue: boolean },
    listener: SpeechListener,
  ): void
  stop(): void
}

declare module '@/platform/providers' {
  interface Providers {
    speech: SpeechProvider
  }
}

/** The part of the browser's speech recognition that is used here, since TypeScript does not declare it. */
interface Recognition {
  lang: string
  continuous: boolean
  interimResults: boolean
  onresult: ((event: { resultIndex: number; results: SpeechRecognitionResultList }) => void) | null
  onerror: ((event: { error: string }) => void) | null
  onend: (() => void) | null
  start(): void
  abort(): void
}

type Recognisers = Partial<Record<'SpeechRecognition' | 'webkitSpeechRecognition', new () => Recognition>>

const recogniser = () => {
  const { SpeechRecognition, webkitSpeechRecognition } = window as Recognisers
  return SpeechRecognition ?? webkitSpeechRecognition
}

/** Whether this device can recognise speech. Where it can't, screens offer no dictation. */
export const canListen = () => !!(provider('speech') ?? recogniser())

function listenInBrowser(listener: SpeechListener) {
  const Recogniser = recogniser()
  if (!Recogniser) throw new NotAvailableError('speech')
  const recognition = Object.assign(new Recogniser(), {
    lang: 'zh-CN',
    continuous: true,
    interimResults: true,
  })

  function stop() {
    recognition.onresult = recognition.onerror = recognition.onend = null
    recognition.abort()
  }

  recognition.onresult = ({ resultIndex, results }) => {
    const fresh = Array.from(results).slice(resultIndex)
    const textOf = (isFinal: boolean) =>
      fresh.map((result) => (result.isFinal === isFinal ? (result[0]?.transcript ?? '') : '')).join('')
    if (textOf(true)) listener.onResult(textOf(true))
    if (textOf(false)) listener.onPartial(textOf(false))
  }
  recognition.onerror = ({ error }) => {
    if (error === 'no-speech') return
    stop()
    listener.onError()
  }
  // Starts again when the browser gives up after a silence.
  recognition.onend = () => recognition.start()
  recognition.start()
  return stop
}

/** Recognises Chinese speech until the returned function is called. Throws `NotAvailableError` where nothing can. */
export function listenToSpeech(listener: SpeechListener): () => void {
  const shell = provider('speech')
  if (!shell) return listenInBrowser(listener)
  shell.start(
    { engine: settings.speechEngine, lang: 'zh-cn', userInterface: false, continue: true },
    listener,
  )
  return () => shell.stop()
}
