import { formatDate } from './dates'
import { contentOf } from './json'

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

/** Only what was filled in, and what the list tells, says whether a row is what was sent. */
function holds(row: object, { model, at }: Sent<object>) {
  const madeOn: unknown = Reflect.get(row, 'createTime')
  if (typeof madeOn === 'string' && madeOn < formatDate(at - LEEWAY_MS, 'YYYY-MM-DD HH:mm:ss')) return false
  return Object.entries(model).every(
    ([name, value]) =>
      name === 'id' ||
      Reflect.get(row, name) === undefined ||
      (value ?? '') === '' ||
      contentOf(Reflect.get(row, name)) === contentOf(value),
  )
}

/** The row that it has become, if it has arrived. */
export const rowOf = <Row extends object, Model extends object>(
  rows: Row[],
  sent: Sent<Model>,
  isSame: (row: Row, model: Model) => boolean,
) => rows.find((row) => isSame(row, sent.model) && holds(row, sent))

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
