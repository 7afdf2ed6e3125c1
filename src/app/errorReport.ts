import type { App } from 'vue'
import { NetworkError } from '@/common/server/httpClient'
import { logger } from '@/platform/logger'

function report(error: unknown, info: string) {
  // A failed call needs no report: `request` has already shown a toast and written a log entry.
  if (error instanceof NetworkError) return
  const { message, stack } = error instanceof Error ? error : { message: String(error), stack: undefined }
  console.error(error)
  logger.error('globalError', { message, stack, info })
}

/** Reports all errors that no code has caught, and lets the app go on. */
export function reportErrors(app: App) {
  app.config.errorHandler = (error, _component, info) => report(error, info)
  addEventListener('error', ({ error }) => error && report(error, 'script'))
  addEventListener('unhandledrejection', (event) => {
    event.preventDefault()
    report(event.reason, 'promise')
  })
}
