import type { MetaText } from '@/common/server/metaData'
import { parseAddress } from '@/runtime/address'
import { linkTo } from './links'

/** The web address of a text that the server keeps as a page, such as "AboutUs". The web view fills in "{api}". */
export const serverTextUrl = (code: MetaText) => `{api}/meta-data/value/${code}`

/**
 * The link to a web page or a route whose address the server or a colleague has written. A page of the app then opens
 * as from a link from outside, so that such an address can't decide anything for the doctor. A route to the web page
 * screen stands for the web page that it names.
 */
export function linkToUntrusted(address = '', title?: string) {
  const { route, query } = parseAddress(address)
  const src = route === 'pages/webview' ? query.src : address
  return src && linkTo('pages/webview', { src, title })
}

/** The link that shows a text of the server in the web page screen. */
export const serverTextLink = (code: MetaText) => linkTo('pages/webview', { src: serverTextUrl(code) })
