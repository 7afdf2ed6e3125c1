import { getEnv } from '@/common/server/environment'
import { withQuery } from '@/runtime/address'
import { linkTo } from './links'

/** The link to the AI assistant, a web page that must know who asks: undefined without a user. */
export function goGpt({
  address,
  userId,
  title = '',
}: {
  address?: string
  userId?: string
  title?: string
}) {
  if (!address || !userId) return undefined
  return linkTo('pages/webview', { title, src: withQuery(address, { userId, env: getEnv() }) })
}
