import { withQuery } from '@/runtime/address'
import { topPage } from '@/runtime/navigation'
import { storage } from './storage'

/** The address by which the top page is shared. It contains the key of the user's own last share. */
export function getCurrentPath(): string {
  const shareKey = storage.get('addShareKey') ?? ''
  const page = topPage()
  if (!page) return withQuery('/pages/home', { shareKey })
  const address = withQuery(`/${page.route}`, shareKey ? { ...page.query, shareKey } : page.query)
  return address.includes('?') ? address : `${address}?`
}
