import { showActionSheet, showModal } from '@/runtime/dialog'
import { topPage } from '@/runtime/navigation'
import { imDateFormat } from '../dates'
import { comparableJson, isRecord, parseJson } from '../json'
import { withServerAddresses } from '../pictures/outgoingPictures'
import type { BodyOf, Path, ReplyOf } from './endpoints'
import { ignoreNetworkError, NetworkError, notSentError, sendWrite, type RequestOptions } from './httpClient'
import { matchInList, rowOf } from './listMatch'
import {
  earlierCalls,
  forgetCall,
  modelIn,
  rememberCall,
  type ModelOf,
  type SentCall,
} from './unansweredCalls'

/**
 * For `create`: describes a message, or anything else that no list shows. The same message to any of the same people
 * counts as a repeat, and the doctor is asked first.
 */
export interface UnlistedMessage<Model> {
  /** The name of the message in a question, such as "发给陈广白（57岁）的群发". */
  what: string
  /** The name of the field with the message's receivers, where there are several. */
  receivers?: keyof Model & string
}

/** For `create`: describes a new record, with the list that shows it, and how to find it there. */
export interface RecordLookup<Row extends { id: string }, Model> {
  /**
   * Reads the list in which the record would be, with the fields of the record; undefined if the list can't be read. Of
   * a list that is sorted by time the newest 20 rows are enough, since only what went out within a day is looked for.
   * With `shared` all rows are needed, or a search.
   */
  rows: (model: Model) => Promise<Row[] | undefined>
  /** Whether a row of the list is the same thing as the new record, such as an event of that name and first day. */
  isSame: (row: Row, model: Model) => boolean
  /** Corrects a record that this phone has sent. Absent where nothing in a row could be corrected. */
  update?: (id: string, row: Row) => Promise<{ success: boolean }>
  /**
   * For a thing that a colleague may record, too, such as a death. The list is then read before every call, not only
   * after a lost reply.
   */
  shared?: {
    /** Merges the new record into the colleague's; false if the doctor cancels. */
    join: (row: Row) => Promise<boolean>
    /** Whether the list may have two records of the same thing. */
    mayBeTwo?: boolean
    /** How the question names a record, such as "腹泻 2级". */
    textOf: (record: Row | Model) => string
  }
}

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

async function askToRepeat(
  content = '刚才可能已经提交成功，要再提交一次吗？',
  [confirmText, cancelText] = ['再次提交', '暂不提交'],
) {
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
 * Finds out whether a new record is in its list already, and resolves with its row. Without a row the record must be
 * sent. The doctor is asked where that is unclear.
 */
async function settleRecord<Row extends { id: string }, Model extends object>(
  lookup: RecordLookup<Row, Model>,
  body: object,
  earlier: SentCall[],
  noteCall: () => unknown,
): Promise<Row | undefined> {
  const { isSame, update, shared } = lookup
  if (!earlier.length && !shared) return undefined
  const model = modelIn(body) as Model
  const sent = earlier.map((each) => ({
    model: modelIn(each.body) as Model,
    at: each.at,
    isRepeat: comparableJson(each.body) === comparableJson(body),
  }))
  const rows = await lookup.rows(model).catch(ignoreNetworkError)
  if (!rows && !earlier.length) throw notSentError()
  const { row, match } = matchInList(rows ?? [], model, sent, isSame)
  if (match === 'sent') return row
  if (match === 'corrected' && update) {
    noteCall()
    if ((await update(row.id, row)).success) return row
    throw notSentError()
  }
  if (match === 'other' && shared) {
    const { join, mayBeTwo, textOf } = shared
    const title = `已有：${textOf(row)}\n您填写的：${textOf(model)}`
    const labels = ['合并到已有的那条', ...(mayBeTwo ? ['另存一条'] : [])]
    const choice = await showActionSheet({ title, labels }, { page: topPage() })
    if (choice === 1) return undefined
    if (choice === 0 && (await join(row))) return row
    throw notSentError()
  }
  if (!rows || (row && sent.some((each) => isSame(row, each.model)))) await askToRepeat()
  return undefined
}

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
  const earlier = earlierCalls(path).filter((each) => isOfSameList(modelIn(each.body), model))
  const message = 'what' in known ? known : undefined
  const list = 'rows' in known ? known : undefined
  /** The id under which the call is remembered; empty until the call goes out. */
  let id = ''
  const noteCall = () => (id = rememberCall(path, body, message?.what))
  const replyWith = (data: Row) => ({ success: true, data }) as unknown as ReplyOf<P>

  if (message) await settleMessage(message, body, earlier)
  const row = list && (await settleRecord(list, stored, earlier, noteCall))
  if (row) {
    forgetCall(id)
    return replyWith(row)
  }

  let made: Row | undefined
  async function hasArrived() {
    const rows = await list?.rows(model)
    made = list && rows && rowOf(rows, { model, at: Date.now() }, list.isSame)
    return !!made
  }
  try {
    const reply = await sendWrite(path, body, options, { hasArrived, noteCall })
    forgetCall(id)
    return made ? replyWith(made) : reply
  } catch (error) {
    if (error instanceof NetworkError && error.neverSent) forgetCall(id)
    throw error
  }
}
