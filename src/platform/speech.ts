import { NotAvailableError, provider } from './providers'
import { settings } from './settings'

export interface SpeechListener {
  /** The words being spoken, which a later partial or final result replaces. */
  onPartial(text: string): void
  onResult(text: string): void
  /** Recognition cannot go on: no microphone, no permission or no service. */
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

/** The part of the browser's recognition that is used here, since TypeScript does not declare it. */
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

/** Whether anything here can recognise speech. Where nothing can, screens offer no dictation. */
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
  // Browsers give up after a silence.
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
