import { formatDate, serverTime } from '../dates'
import type { RecordLookup } from './create'
import { comparableJson, isRecord } from '../json'

/** A record that this phone has sent and that got no answer. */
export interface Unanswered<Model> {
  model: Model
  /** When the record was sent, by the phone's clock. */
  at: number
  /** Whether the record came from the page that is still open and has not been left since. */
  isFromHere?: boolean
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

type Way = '更正刚才那条' | '合并到已有的那条' | '另存一条'

/**
 * Decides from the list that shows a new record whether the record must still be sent. With `row` the record is in the
 * list already, and only `rest` is still sent. With `ways` the doctor chooses. With `isOwn` the row is corrected
 * without a question, since this phone has sent it.
 */
export function matchInList<Row extends { id: string }, Model extends object>(
  rows: Row[],
  model: Model,
  sent: Unanswered<Model>[],
  { isSame, update, join, beyond, mayBeTwo }: Omit<RecordLookup<Row, Model>, 'rows' | 'textOf'>,
): { row?: Row; rest?: Model; ways?: Way[]; isOwn?: boolean } {
  const arrived = sent.flatMap((each) => {
    const row = rowOf(rows, each, isSame)
    return row ? [{ ...each, row }] : []
  })
  const without = (rest: Model | undefined, { row }: { row: Row }) => rest && beyond?.(rest, row)
  const rest = beyond ? arrived.reduce(without, model) : model
  if (comparableJson(rest) !== comparableJson(model)) return { row: arrived[0]?.row, rest }
  const ofSame = arrived.filter(({ row }) => isSame(row, model))
  const own = ofSame.at(-1)
  // Where the list lacks what a correction changed, a row matches the original and its correction alike.
  if (own && ofSame.every(({ isRepeat }) => isRepeat)) return { row: own.row }
  // Without an `update` nothing can be corrected, so the record goes out and the server may refuse it.
  if (!update) return {}
  if (own) return { row: own.row, ways: ['更正刚才那条'], isOwn: true }
  const same = rows.find((row) => isSame(row, model))
  const joined: Way[] = join ? ['合并到已有的那条'] : []
  if (same) return { row: same, ways: mayBeTwo || !join ? [...joined, '另存一条'] : joined }
  const corrected = arrived.find(({ isFromHere }) => isFromHere)
  return corrected ? { row: corrected.row, ways: ['更正刚才那条', '另存一条'] } : {}
}
