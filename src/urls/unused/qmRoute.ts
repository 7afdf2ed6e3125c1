import { withQuery } from '@/runtime/address'
import { goBack, openPage, switchTab } from '@/runtime/navigation'

export type RouteRequest =
  | { type: 'back'; delta?: number }
  | { type: 'tab'; url: string }
  | { type?: undefined; url: string; params?: Record<string, string | number | boolean | object | undefined> }

/** Follows a route that arrives as data. A screen that knows its destination uses `linkTo`. */
export function qmRoute(request: RouteRequest): void {
  if (request.type === 'back') return void goBack(request.delta)
  const address = request.url.replace(/^\/?/, '/')
  void (request.type === 'tab' ? switchTab(address) : openPage(withQuery(address, request.params ?? {})))
}
