import { usePage } from '@/runtime/page'
import type { QueryName, Route } from './pageTable'

/** The fields of the query that a screen receives: decoded texts, any of which a link may have left out. */
export type Query<R extends Route> = Partial<Record<QueryName<R>, string>>

/** The query of the page that this component is in. The route only chooses the type. */
export function useQuery<R extends Route>(_route: R): Query<R> {
  return usePage().query as Query<R>
}
