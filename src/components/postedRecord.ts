import { isRecord, parseJson } from '@/common/json'

/**
 * The first data object in a message from a framed page, however deep it is nested in lists and in `data`, also as JSON
 * text.
 */
export function postedRecord(message: unknown): Record<string, unknown> | undefined {
  if (typeof message === 'string') return postedRecord(parseJson(message))
  if (Array.isArray(message)) return message.map(postedRecord).find(Boolean)
  if (!isRecord(message)) return undefined
  return 'data' in message ? postedRecord(message.data) : message
}
