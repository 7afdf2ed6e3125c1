import { formatDate, serverTime } from '../dates'
import { comparableJson, isRecord } from '../json'

/** A record that this phone has sent and that got no answer. */
export interface Unanswered<Model> {
  model: Model
  /** When the record was sent, by the phone's clock. */
  at: number
  /**
   * Whether the same call goes out again. Beside the record it may hold more, such as the patients to whom a warning
   * limit applies.
   */
  isRepeat?: boolean
}

/**
 * How much older than the sent record a row may seem and still be that record: the phone's clock may have been set
 * since.
 */
const LEEWAY_MS = 10 * 60 * 1000

/** Fields that the server sets. A copied record may still have the values of its original. */
const SERVERS_OWN = ['id', 'createTime']

/**
 * Whether a record in a list may be the one that was sent. Only fields that both of them have are compared: the list
 * may leave out some, and the server adds others.
 */
function mayBe(stored: unknown, sent: unknown): boolean {
  if (stored === undefined || (sent ?? '') === '') return true
  if (Array.isArray(sent))
    return (
      Array.isArray(stored) &&
      stored.length === sent.length &&
      sent.every((part, at) => mayBe(stored[at], part))
    )
  if (!isRecord(sent)) return comparableJson(stored) === comparableJson(sent)
  return (
    isRecord(stored) &&
    Object.entries(sent).every(([name, part]) => SERVERS_OWN.includes(name) || mayBe(stored[name], part))
  )
}

function isOlder(row: object, { at }: Unanswered<object>) {
  const madeOn: unknown = Reflect.get(row, 'createTime')
  return typeof madeOn === 'string' && madeOn < formatDate(serverTime(at) - LEEWAY_MS, 'YYYY-MM-DD HH:mm:ss')
}

/** The row of a list that a sent record has become, if the record has arrived. */
export const rowOf = <Row extends object, Model extends object>(
  rows: Row[],
  sent: Unanswered<Model>,
  isSame: (row: Row, model: Model) => boolean,
) => rows.find((row) => isSame(row, sent.model) && mayBe(row, sent.model) && !isOlder(row, sent))

/**
 * Looks for a new record in the list that shows it, after earlier calls that got no answer. The match is "sent" if the
 * row is the record as it would go out now, "corrected" if this phone has sent the record with other content, and
 * "other" if the row may come from somebody else.
 */
export function matchInList<Row extends object, Model extends object>(
  rows: Row[],
  model: Model,
  sent: Unanswered<Model>[],
  isSame: (row: Row, model: Model) => boolean,
): { row: Row; match: 'sent' | 'corrected' | 'other' } | { row?: undefined; match?: undefined } {
  const same = rows.filter((row) => isSame(row, model))
  const arrived = sent.flatMap((each) => {
    const row = rowOf(same, each, isSame)
    return row ? [{ ...each, row }] : []
  })
  const own = arrived.at(-1)
  // Where the list lacks what a correction changed, a row matches the original and its correction alike.
  if (own) return { row: own.row, match: arrived.every(({ isRepeat }) => isRepeat) ? 'sent' : 'corrected' }
  return same[0] ? { row: same[0], match: 'other' } : {}
}
