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
export function isFromTop({ id, at }: SentCall) {
  const page = topPage()
  if (origins.has(id)) return origins.get(id) === page
  return !!page && at >= (resumed.get(page) ?? Infinity)
}

/**
 * Called when the server has saved a record. The next record of the page is a new one, and corrects none of the
 * `earlier` ones.
 */
export function noteRecordMade(earlier: SentCall[]) {
  for (const { id } of earlier) origins.set(id, undefined)
}

/** The page that is saving. The doctor may have opened another page above it by now. */
export const sendingPage = () => currentPages().findLast(({ runningActions }) => runningActions.size)

/** The earlier calls to a path that got no answer: their records may be in the list already. */
export const earlierCalls = (path: Path) => unanswered().filter((each) => each.path === path)

/**
 * Whether a record that matches `isIt` was sent within a day and got no answer. With `fromHere`: only if the page on
 * top has sent it.
 */
export const hasGoneOut = <P extends Path>(
  path: P,
  isIt: (model: ModelOf<P>) => boolean,
  { fromHere = false } = {},
) =>
  earlierCalls(path).some((call) => isIt(modelIn(call.body) as ModelOf<P>) && (!fromHere || isFromTop(call)))
