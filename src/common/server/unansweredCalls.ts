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

/** Remembers a call right before it goes out, in case the app ends meanwhile, and gives its id. */
export function rememberCall(path: string, body: unknown, what?: string) {
  const id = getGuid()
  keep([...unanswered(), { id, path, body, at: Date.now(), what }])
  return id
}

export const forgetCall = (id: string) => keep(unanswered().filter((each) => each.id !== id))

/** The earlier calls to a path that got no answer: their records may be in the list already. */
export const earlierCalls = (path: Path) => unanswered().filter((each) => each.path === path)

/** Whether a record that matches `isIt` was sent within a day and got no answer. */
export const hasGoneOut = <P extends Path>(path: P, isIt: (model: ModelOf<P>) => boolean) =>
  earlierCalls(path).some((call) => isIt(modelIn(call.body) as ModelOf<P>))
