import { withQuery } from '@/runtime/address'
import type { LinkedRoute, QueryName, Route } from './pageTable'

/**
 * The value of one field in a link's query. A record or list travels as JSON text; `undefined` and `null` are left out.
 */
type QueryValue = string | number | boolean | object | null | undefined

export type LinkQuery<R extends Route> = Partial<Record<QueryName<R>, QueryValue>>

/**
 * The address of a screen: `screen.open(linkTo('pages/patient/remark', { patientId }))`. If the type check refuses the
 * route, the page table marks it as `onlyByLink`: remove that mark, since the app now opens the page itself.
 */
export function linkTo<R extends LinkedRoute>(route: R, query: LinkQuery<R> = {}): string {
  return withQuery(`/${route}`, query)
}
