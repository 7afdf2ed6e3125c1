import { showActionSheet, showModal } from '@/runtime/dialog'
import { topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { runCancellable } from '@/runtime/cancellableSends'
import { imDateFormat } from '../dates'
import type { BodyOf, Path, ReplyOf } from './endpoints'
import { ignoreNetworkError, NetworkError, notSentError, sendWrite, type RequestOptions } from './httpClient'
import { comparableJson, isRecord, parseJson } from '../json'
import { joined } from '../lists'
import { withServerAddresses } from '../pictures/outgoingPictures'
import { rowOf, matchInList, type Unanswered } from './listMatch'
import {
  earlierCalls,
  forgetCall,
  isFromTop,
  modelIn,
  noteRecordMade,
  rememberCall,
  sendingPage,
  type ModelOf,
  type SentCall,
} from './unansweredCalls'

/**
 * For `create`: describes a message, or anything else that no list shows. The same message to any of the same people
 * counts as a repeat, and the doctor is asked first.
 */
export interface UnlistedMessage<Model> {
  /** The name of the message in a question, such as "发给陈广白的群发". */
  what: string
  /** The name of the field with the message's receivers, where there are several. */
  receivers?: keyof Model & string
}

/** For `create`: describes a new record, with the list that shows it, and how to find it there. */
export interface RecordLookup<Row extends { id: string }, Model> {
  /**
   * Reads the list from the server, with the fields of the model; undefined if the list can't be read. Of a list that is
   * sorted by time the newest 20 rows are enough, since only what went out within a day is looked for. `join` needs all
   * rows, or a search.
   */
  rows: (search: string) => Promise<Row[] | undefined>
  /** The text by which the list is searched, such as a name. Absent where the list is read whole. */
  searchOf?: (model: Model) => string | undefined
  /** Whether a row of the list is the same thing as the new record, such as an event of that name and first day. */
  isSame: (row: Row, model: Model) => boolean
  /** Corrects a record that this phone has sent. Absent where nothing in a row could be corrected. */
  update?: (id: string, row: Row) => Promise<{ success: boolean }>
  /**
   * Merges the new record into the same one that somebody else has made; false if the doctor cancels. With `join` the
   * list is read before every call, not only after a lost reply.
   */
  join?: (row: Row) => Promise<boolean>
  /**
   * The part of the new record that the row lacks, such as pages that were added after the row was sent; undefined if
   * the row has everything.
   */
  beyond?: (model: Model, row: Row) => Model | undefined
  /** Whether the list may have two records of the same thing. */
  mayBeTwo?: boolean
  /** How a question names a record, such as "腹泻 2级". */
  textOf: (record: Row | Model) => string
}

/**
 * A call that broke off less than `SETTLING_MS` ago may still arrive. If its record is not in the list, the list is
 * read again after `PATIENCE_MS`.
 */
const SETTLING_MS = 60_000
const PATIENCE_MS = 3000

/**
 * Whether two records are in the same list: one for another patient or team, or of another kind, is in another list.
 * A new patient is known by the ID number.
 */
const isOfSameList = (one: object, other: object) =>
  ['patientId', 'idCard', 'teamId', 'discussMeetingId', 'patientMedicalType'].every(
    (name) => Reflect.get(one, name) === Reflect.get(other, name),
  )

const asServerHasIt = (body: unknown) => parseJson<object>(withServerAddresses(JSON.stringify(body)))

/**
 * A text that is equal for two messages with the same content. It leaves out the receivers and the order in which
 * things were chosen, and has the server's address for each picture.
 */
const messageIn = (body: unknown, receivers?: string) =>
  JSON.stringify(asServerHasIt(body), (name, part: unknown) => {
    if (name === receivers) return undefined
    return Array.isArray(part) ? part.map(comparableJson).sort() : part
  })

/**
 * The ids of the patients or teams to whom a message goes. A patient is the same in every team, and a message without
 * receivers always goes to the same place.
 */
const receiversIn = (body: unknown, receivers = '') =>
  [Reflect.get(modelIn(body), receivers) as unknown]
    .flat()
    .map((receiver) => (isRecord(receiver) ? receiver.patientId : receiver))

/**
 * Reads the list that shows a new record, once for each search text: the record that was sent earlier may have had
 * another name.
 */
async function rowsFor<Row extends { id: string }, Model>(
  { rows, searchOf }: RecordLookup<Row, Model>,
  models: Model[],
) {
  const searches = new Set(models.map((model) => searchOf?.(model) ?? ''))
  return joined(await Promise.all([...searches].map(rows)))
}

async function askToRepeat(content: string, [confirmText, cancelText]: [string, string]) {
  if (!(await showModal({ content, confirmText, cancelText }, { page: topPage() }))) throw notSentError()
}

async function settleMessage<Model>(
  { what, receivers }: UnlistedMessage<Model>,
  body: unknown,
  earlier: SentCall[],
) {
  const now = new Set(receiversIn(body, receivers))
  const goesAgain = (receiver: unknown) => now.has(receiver)
  const message = messageIn(body, receivers)
  const former = earlier.filter(
    (each) =>
      receiversIn(each.body, receivers).some(goesAgain) && messageIn(each.body, receivers) === message,
  )
  if (!former.length) return
  const names = former.map((each) => `${imDateFormat(each.at)}${each.what ?? what}`).join('，')
  await askToRepeat(`${names}可能已经送达，要再发一次吗？`, ['再发一次', '暂不发送'])
  // An earlier call stays remembered if any of its receivers doesn't get the message now.
  for (const { id, body } of former) if (receiversIn(body, receivers).every(goesAgain)) forgetCall(id)
}

/**
 * Reads the list that shows a new record, and a second time if a call of the last minute is not in it. Undefined if the
 * list can't be read. If the doctor leaves the page meanwhile, nothing is sent.
 */
async function readList<Row extends { id: string }, Model extends object>(
  listing: RecordLookup<Row, Model>,
  model: Model,
  sent: Unanswered<Model>[],
  page: Page | undefined,
) {
  const read = () => rowsFor(listing, [model, ...sent.map((each) => each.model)]).catch(ignoreNetworkError)
  const mayStillCome = (rows: Row[]) =>
    sent.some((each) => Date.now() - each.at < SETTLING_MS && !rowOf(rows, each, listing.isSame))
  async function readTwice() {
    const rows = await read()
    if (!rows || !mayStillCome(rows)) return { rows }
    await new Promise((resolve) => setTimeout(resolve, PATIENCE_MS))
    return { rows: await read() }
  }
  const wait = new AbortController()
  const list = await runCancellable(page, readTwice, wait)
  if (list) return list.rows
  // Without an abort, a toast says that nothing was sent. After one, `pauseSends` has asked the doctor whether to
  // leave.
  if (!wait.signal.aborted) msg('尚未提交')
  throw notSentError()
}

/**
 * Finds out whether a new record is in its list already, and asks the doctor where that is unclear. With `row` the
 * record is there, and only `rest` must still be sent. Without `row` the whole record must be sent.
 */
async function settleRecord<Row extends { id: string }, Model extends object>(
  listing: RecordLookup<Row, Model>,
  body: object,
  earlier: SentCall[],
  noteCall: () => unknown,
  page: Page | undefined,
): Promise<{ row?: Row; rest?: Model }> {
  const { update, join, textOf } = listing
  const model = modelIn(body) as Model
  if (!earlier.length && !join) return {}
  const sent = earlier.map((each) => ({
    model: modelIn(each.body) as Model,
    at: each.at,
    isFromHere: isFromTop(each),
    isRepeat: comparableJson(each.body) === comparableJson(body),
  }))
  const rows = await readList(listing, model, sent, page)
  if (!rows) {
    if (!earlier.length) throw notSentError()
    await askToRepeat('刚才可能已经提交成功，要再提交一次吗？', ['再次提交', '暂不提交'])
    return {}
  }
  const { row, rest, ways, isOwn } = matchInList(rows, model, sent, listing)
  if (!row || !ways) return { row, rest }
  const title = `已有：${textOf(row)}\n您填写的：${textOf(model)}`
  const choice = isOwn ? 0 : await showActionSheet({ title, labels: ways }, { page: topPage() })
  const way = ways[choice ?? -1]
  if (way === '另存一条') return {}
  if (way === '更正刚才那条') noteCall()
  const isDone = way === '更正刚才那条' ? (await update?.(row.id, row))?.success : way && (await join?.(row))
  if (!isDone) throw notSentError()
  return { row }
}

/** A call's body with another record in it. */
const withModel = (body: object, model: object) => ('model' in body ? { ...body, model } : model)

/**
 * Makes a new record or sends a message. If the reply to an earlier call was lost, also before a restart of the app,
 * this first looks whether that record has arrived, so that nothing is made twice. The doctor is asked only where the
 * app can't find out. A record that has arrived already comes as the reply's `data`.
 */
export async function create<P extends Path, Row extends { id: string }>(
  path: P,
  body: BodyOf<P>,
  known: UnlistedMessage<ModelOf<P>> | RecordLookup<Row, ModelOf<P>>,
  options: RequestOptions = {},
): Promise<ReplyOf<P>> {
  // The record as the list would have it: the call's body may still hold the phone's own addresses of pictures.
  const stored = asServerHasIt(body) ?? body
  const model = modelIn(stored) as ModelOf<P>
  const page = sendingPage()
  const earlier = earlierCalls(path).filter((each) => isOfSameList(modelIn(each.body), model))
  const message = 'what' in known ? known : undefined
  const list = 'rows' in known ? known : undefined
  /** The id under which the call is remembered; empty until the call goes out. */
  let id = ''
  const noteCall = (sent = body) => (id = rememberCall(path, sent, message?.what))
  const replyWith = (data: Row) => ({ success: true, data }) as unknown as ReplyOf<P>
  const noteYes = () => list && noteRecordMade(earlier)

  if (message) await settleMessage(message, body, earlier)
  const { row, rest } = list ? await settleRecord(list, stored, earlier, noteCall, page) : {}
  if (row && !rest) {
    forgetCall(id)
    noteYes()
    return replyWith(row)
  }

  const missing = rest ?? model
  const out = rest ? (withModel(body, rest) as BodyOf<P>) : body
  let made: Row | undefined
  async function hasArrived() {
    const rows = list && (await rowsFor(list, [missing]))
    made = list && rows && rowOf(rows, { model: missing, at: Date.now() }, list.isSame)
    return !!made
  }
  try {
    const reply = await sendWrite(path, out, options, { hasArrived, noteCall: () => noteCall(out) })
    forgetCall(id)
    if (reply.success) noteYes()
    else if (row) throw notSentError()
    made = row ?? made
    return made ? replyWith(made) : reply
  } catch (error) {
    if (error instanceof NetworkError && error.neverSent) forgetCall(id)
    throw error
  }
}
