import { formatDate } from './dates'
import { contentOf, isRecord } from './json'

/** What went out from here and got no answer. */
export interface Sent<Model> {
  model: Model
  /** When it went out. */
  at: number
  /** It came from the page that is open still, and that has not been left since. */
  isFromHere?: boolean
}

/** Clocks differ. */
const LEEWAY_MS = 10 * 60 * 1000

/** A copy may still name those of its original. */
const SERVERS_OWN = ['id', 'createTime']

/** Only what was filled in, and what the list tells, says whether a record is what was sent. The server adds to it. */
function holds(stored: unknown, sent: unknown): boolean {
  if (stored === undefined || (sent ?? '') === '') return true
  if (Array.isArray(sent))
    return (
      Array.isArray(stored) &&
      stored.length === sent.length &&
      sent.every((part, at) => holds(stored[at], part))
    )
  if (!isRecord(sent)) return contentOf(stored) === contentOf(sent)
  return (
    isRecord(stored) &&
    Object.entries(sent).every(([name, part]) => SERVERS_OWN.includes(name) || holds(stored[name], part))
  )
}

function isOlder(row: object, { at }: Sent<object>) {
  const madeOn: unknown = Reflect.get(row, 'createTime')
  return typeof madeOn === 'string' && madeOn < formatDate(at - LEEWAY_MS, 'YYYY-MM-DD HH:mm:ss')
}

/** The row that it has become, if it has arrived. */
export const rowOf = <Row extends object, Model extends object>(
  rows: Row[],
  sent: Sent<Model>,
  isSame: (row: Row, model: Model) => boolean,
) => rows.find((row) => isSame(row, sent.model) && holds(row, sent.model) && !isOlder(row, sent))

/**
 * What a new record meets in its list, if anything. What was sent has `arrived`, though the reply was lost. Or the same
 * thing is there, but not as it was sent: its place is `taken`. Or what went out from this page is there, and may be what is
 * being `corrected`.
 */
export function standingOf<Row extends object, Model extends object>(
  rows: Row[],
  model: Model,
  sent: Sent<Model>[],
  isSame: (row: Row, model: Model) => boolean,
): { row: Row; is: 'arrived' | 'taken' | 'corrected'; isAsSent?: boolean } | undefined {
  const arrived = sent.flatMap((each) => {
    const row = rowOf(rows, each, isSame)
    return row ? [{ ...each, row }] : []
  })
  const own = arrived.filter(({ row }) => isSame(row, model)).at(-1)
  if (own) return { row: own.row, is: 'arrived', isAsSent: contentOf(own.model) === contentOf(model) }
  const same = rows.find((row) => isSame(row, model))
  if (same) return { row: same, is: 'taken' }
  const corrected = arrived.find(({ isFromHere }) => isFromHere)
  return corrected && { row: corrected.row, is: 'corrected' }
}
