import { isRecord, parseJson } from '@/common/json'

/**
 * The first record that a framed page has told the app, however deep it lies in lists and in `data`, also as JSON text.
 */
export function postedRecord(message: unknown): Record<string, unknown> | undefined {
  if (typeof message === 'string') return postedRecord(parseJson(message))
  if (Array.isArray(message)) return message.map(postedRecord).find(Boolean)
  if (!isRecord(message)) return undefined
  return 'data' in message ? postedRecord(message.data) : message
}
