import { formatDate } from '../dates'
import type { Listing } from './create'
import { contentOf, isRecord } from '../json'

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

type Way = '更正刚才那条' | '合并到已有的那条' | '另存一条'

/**
 * What becomes of a new record, by what its list holds. With a `row` it is that one, and what is left of it goes out as the
 * `rest`. Or the doctor chooses among `ways`; what was sent from here, and has arrived, is corrected without a question.
 */
export function standingOf<Row extends { id: string }, Model extends object>(
  rows: Row[],
  model: Model,
  sent: Sent<Model>[],
  { isSame, update, join, beyond, mayBeTwo }: Omit<Listing<Row, Model>, 'rows' | 'textOf'>,
): { row?: Row; rest?: Model; ways?: Way[]; isOwn?: boolean } {
  const arrived = sent.flatMap((each) => {
    const row = rowOf(rows, each, isSame)
    return row ? [{ ...each, row }] : []
  })
  const without = (rest: Model | undefined, { row }: { row: Row }) => rest && beyond?.(rest, row)
  const rest = beyond ? arrived.reduce(without, model) : model
  if (contentOf(rest) !== contentOf(model)) return { row: arrived[0]?.row, rest }
  const own = arrived.filter(({ row }) => isSame(row, model)).at(-1)
  if (own && contentOf(own.model) === contentOf(model)) return { row: own.row }
  // What can't be corrected is for the server to refuse.
  if (!update) return {}
  if (own) return { row: own.row, ways: ['更正刚才那条'], isOwn: true }
  const same = rows.find((row) => isSame(row, model))
  const joined: Way[] = join ? ['合并到已有的那条'] : []
  if (same) return { row: same, ways: mayBeTwo || !join ? [...joined, '另存一条'] : joined }
  const corrected = arrived.find(({ isFromHere }) => isFromHere)
  return corrected ? { row: corrected.row, ways: ['更正刚才那条', '另存一条'] } : {}
}
