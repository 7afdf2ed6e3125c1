import { isRecord, parseJson } from '@/common/json'

/**
 * A text that could break a page: markup, a script, characters that break addresses and patterns, right-to-left text,
 * emoji, and an endless word.
 */
export const HOSTILE = [
  `"'><script>reportError('a script ran')</script><img src=x onerror="reportError('a handler ran')">`,
  '100% %E4 &a=1&amp; #? $& \\ ([*',
  '\u202Eمرحبا بالعالم\u202C 👩‍⚕️🫁',
  'W'.repeat(120),
].join('')

/** Whether a value is a name or a text. Only those contain Chinese; ids, codes, dates and addresses don't. */
const isText = (value: string) => /\p{Script=Han}/u.test(value) && !/^(https?|data):/.test(value)

/** Adds the hostile string to every name and text, also inside of JSON that is sent as text. */
export function withHostileTexts(value: unknown): unknown {
  if (Array.isArray(value)) return value.map(withHostileTexts)
  if (isRecord(value))
    return Object.fromEntries(Object.entries(value).map(([name, field]) => [name, withHostileTexts(field)]))
  if (typeof value !== 'string' || !isText(value)) return value
  const inner = parseJson(value)
  return typeof inner === 'object' ? JSON.stringify(withHostileTexts(inner)) : value + HOSTILE
}
