import { currentPages, topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { storeDraft } from '../edits/drafts'
import { getGuid } from '../guid'
import { isRecord } from '../json'
import { storage } from '../storage'
import type { BodyOf, Path } from './endpoints'

// A new record or message may have arrived although its reply was lost. Each such call is remembered here until the
// server has answered, or for a day, so that nothing is sent twice.

declare module '../storage' {
  interface StorageKeys {
    /** Everything that the doctor has made or sent within a day, and the server has not answered. */
    uncertain: SentCall[]
  }
}

/** A call that has sent a new record or message. */
export interface SentCall {
  id: string
  path: string
  body: unknown
  /** When the call went out. */
  at: number
  /** The name of this call in a question. */
  what?: string
  /** Whether the next save corrects this record: the server has saved it, but the doctor has typed on in the form. */
  isCorrected?: boolean
}

/** The record or message that a call sends, without the `model` field that some calls wrap it in. */
export type ModelOf<P extends Path> = (BodyOf<P> extends { model: infer Model } ? Model : BodyOf<P>) & object
/** The record or message in a call's body. */
export const modelIn = (body: unknown) =>
  (isRecord(body) && isRecord(body.model) ? body.model : body) as object

const REMEMBERED_MS = 24 * 60 * 60 * 1000

const unanswered = () => (storage.get('uncertain') ?? []).filter(({ at }) => Date.now() - at < REMEMBERED_MS)
const keep = (calls: SentCall[]) => storeDraft('uncertain', calls.length ? calls : undefined)

/**
 * The page that sent each remembered call, by the call's id. Undefined once that page has made its next record. Not
 * stored.
 */
const origins = new Map<string, Page | undefined>()

/** Remembers a call right before it goes out, in case the app ends meanwhile, and gives its id. */
export function rememberCall(path: string, body: unknown, what?: string) {
  const id = getGuid()
  origins.set(id, topPage())
  keep([...unanswered(), { id, path, body, at: Date.now(), what }])
  return id
}

export function forgetCall(id: string) {
  origins.delete(id)
  keep(unanswered().filter((each) => each.id !== id))
}

/** Pages that have restored a form which was submitted before the app ended, each with the time of that submission. */
const resumed = new WeakMap<Page, number>()
export const noteResumed = (page: Page, since: number) => void resumed.set(page, since)

/** Whether the page on top has sent this record, so that what it sends now may be a correction. */
export function isFromTop({ id, at, isCorrected }: SentCall) {
  if (isCorrected) return true
  const page = topPage()
  if (origins.has(id)) return origins.get(id) === page
  return !!page && at >= (resumed.get(page) ?? Infinity)
}

/** The last record that each page has made. */
const newest = new WeakMap<Page, SentCall>()

/**
 * Called when the server has saved a record. The next record of the page is a new one, and corrects none of the
 * `earlier` ones.
 */
export function noteRecordMade(page: Page | undefined, path: Path, body: unknown, earlier: SentCall[]) {
  for (const { id } of earlier) origins.set(id, undefined)
  // A corrected record keeps the time at which it was made.
  const at = earlier.find(({ isCorrected }) => isCorrected)?.at ?? Date.now()
  if (page) newest.set(page, { id: getGuid(), path, body, at })
}

/**
 * Notes what a form's next save does; each form calls this before it sends. With `correctsLast`, since the doctor typed
 * on during the last save, it corrects the record that the last save made. Otherwise, as for another form on the same
 * page, it makes a new record.
 */
export function noteNextSave(page: Page, correctsLast: boolean) {
  const former = newest.get(page)
  if (former) former.isCorrected = correctsLast
}

/** The page that is saving. The doctor may have opened another page above it by now. */
export const sendingPage = () => currentPages().findLast(({ runningActions }) => runningActions.size)

/**
 * The earlier calls to a path whose records may be in the list already: those without an answer, and the one that the
 * page's form now corrects.
 */
export function earlierCalls(page: Page | undefined, path: Path) {
  const former = page && newest.get(page)
  const all = former?.isCorrected ? [...unanswered(), former] : unanswered()
  return all.filter((each) => each.path === path)
}

/**
 * Whether a record that matches `isIt` was sent within a day and got no answer, or was made by the form that is being
 * saved. With `fromHere`: only if the page on top has sent it.
 */
export const hasGoneOut = <P extends Path>(
  path: P,
  isIt: (model: ModelOf<P>) => boolean,
  { fromHere = false } = {},
) =>
  earlierCalls(sendingPage(), path).some(
    (call) => isIt(modelIn(call.body) as ModelOf<P>) && (!fromHere || isFromTop(call)),
  )
