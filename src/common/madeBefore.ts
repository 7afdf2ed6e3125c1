import { contentOf, parseJson } from './json'
import { withServerAddresses } from './outgoingPictures'

interface Making<Row, Model> {
  /** What the server holds by now; undefined if it doesn't say. */
  rows: () => Promise<Row[] | undefined>
  model: Model
  /** What went out before, and got no answer. */
  unanswered?: Model
  /** Puts the model into a record that is there. Without this, a correction is asked about. */
  update?: (id: string) => Promise<{ success: boolean }>
}

/** Only what was filled in tells records apart, since the server may leave out the rest. */
function holds(row: object, sent: object) {
  const stored = parseJson<object>(withServerAddresses(JSON.stringify(sent))) ?? sent
  return Object.entries(stored).every(
    ([name, value]) =>
      name === 'id' || (value ?? '') === '' || contentOf(Reflect.get(row, name)) === contentOf(value),
  )
}

/**
 * `hasArrived` for a call that makes something new. If its reply was lost, exactly what was sent may stand at the server,
 * once: then it has arrived, and what was corrected since goes into that record, not into a second one.
 */
export const madeBefore =
  <Row extends { id: string }, Model extends object>({
    rows,
    model,
    unanswered = model,
    update,
  }: Making<Row, Model>) =>
  async () => {
    const [made, ...others] = ((await rows()) ?? []).filter((row) => holds(row, unanswered))
    if (!made || others.length) return undefined
    if (contentOf(unanswered) === contentOf(model)) return true
    return (await update?.(made.id))?.success || undefined
  }
