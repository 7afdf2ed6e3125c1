import { currentPages, topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { storeDraft } from '../edits/drafts'
import { getGuid } from '../guid'
import { isRecord } from '../json'
import { storage } from '../storage'
import type { BodyOf, Path } from './endpoints'

// What a doctor has made or sent may have arrived though its reply was lost. It is remembered here until the server has
// answered, or for a day, so that it does not go out twice.

declare module '../storage' {
  interface StorageKeys {
    /** Everything that the doctor has made or sent within a day, and the server has not answered. */
    uncertain: SentCall[]
  }
}

export interface SentCall {
  id: string
  path: string
  body: unknown
  /** When the call went out. */
  at: number
  /** The name of this call in a question. */
  what?: string
  /** The server has said yes, but the doctor had typed on in the form by then: its next save corrects this record. */
  isCorrected?: boolean
}

export type ModelOf<P extends Path> = (BodyOf<P> extends { model: infer Model } ? Model : BodyOf<P>) & object
export const modelIn = (body: unknown) =>
  (isRecord(body) && isRecord(body.model) ? body.model : body) as object

const REMEMBERED_MS = 24 * 60 * 60 * 1000

const unanswered = () => (storage.get('uncertain') ?? []).filter(({ at }) => Date.now() - at < REMEMBERED_MS)
const keep = (calls: SentCall[]) => storeDraft('uncertain', calls.length ? calls : undefined)

/** The page from which each of these calls went out, as long as the app runs and that page has made no record since. */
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

/** Pages that have taken over a form which an ended app had submitted, each with the time of that tap. */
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

/** The server has said yes to a record. The page's next one is another, and corrects none of the `earlier` ones. */
export function noteRecordMade(page: Page | undefined, path: Path, body: unknown, earlier: SentCall[]) {
  for (const { id } of earlier) origins.set(id, undefined)
  // A record that was corrected is as old as before.
  const at = earlier.find(({ isCorrected }) => isCorrected)?.at ?? Date.now()
  if (page) newest.set(page, { id: getGuid(), path, body, at })
}

/**
 * Told by each form before it sends. With `correctsLast` more had been typed by the time of its last yes, so that this
 * save corrects the record that it has just made. Another form on the same page makes another record.
 */
export function noteNextSave(page: Page, correctsLast: boolean) {
  const former = newest.get(page)
  if (former) former.isCorrected = correctsLast
}

/** The page that is saving. Its doctor may have opened another one by now. */
export const sendingPage = () => currentPages().findLast(({ runningActions }) => runningActions.size)

/** Calls that got no answer, and the record that the page's form has made itself: both may be in the list already. */
export function earlierCalls(page: Page | undefined, path: Path) {
  const former = page && newest.get(page)
  const all = former?.isCorrected ? [...unanswered(), former] : unanswered()
  return all.filter((each) => each.path === path)
}

/** Whether such a record has gone out within a day and got no answer, or was made by the form that is being saved. */
export const hasGoneOut = <P extends Path>(path: P, isIt: (model: ModelOf<P>) => boolean) =>
  earlierCalls(sendingPage(), path).some(({ body }) => isIt(modelIn(body) as ModelOf<P>))
