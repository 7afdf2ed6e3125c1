import { withQuery } from '@/runtime/address'
import type { Route } from './pageTable'
import type { QueryName } from './queries'

/** A record or list travels as JSON text; `undefined` and `null` are left out. */
type QueryValue = string | number | boolean | object | null | undefined

export type LinkQuery<R extends Route> = Partial<Record<QueryName<R>, QueryValue>>

/** The address of a screen: `openPage(linkTo('pages/patient/remark', { patientId }))`. */
export function linkTo<R extends Route>(route: R, query: LinkQuery<R> = {}): string {
  return withQuery(`/${route}`, query)
}
