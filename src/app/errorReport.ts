import type { App } from 'vue'
import { NetworkError } from '@/common/server/httpClient'
import { logger } from '@/platform/logger'

function report(error: unknown, info: string) {
  // The request function has told the person and the logger; the caller simply stopped there.
  if (error instanceof NetworkError) return
  const { message, stack } = error instanceof Error ? error : { message: String(error), stack: undefined }
  console.error(error)
  logger.error('globalError', { message, stack, info })
}

/** Reports whatever escapes a screen, and lets the app carry on. */
export function reportErrors(app: App) {
  app.config.errorHandler = (error, _component, info) => report(error, info)
  addEventListener('error', ({ error }) => error && report(error, 'script'))
  addEventListener('unhandledrejection', (event) => {
    event.preventDefault()
    report(event.reason, 'promise')
  })
}
