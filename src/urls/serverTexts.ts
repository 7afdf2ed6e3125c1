import type { MetaText } from '@/common/server/metaData'
import { linkTo } from './links'

/** The web address of one of the server's own texts. The web view fills in "{api}". */
export const serverTextUrl = (code: MetaText) => `{api}/meta-data/value/${code}`

/**
 * The way to an address that the server or a colleague has written, be it a web page or a route. A page of the app then
 * opens as from a link, so that nobody else's address decides anything for the doctor.
 */
export const givenLink = (src: string | undefined, title?: string) =>
  src && linkTo('pages/webview', { src, title })

export const serverTextLink = (code: MetaText) => linkTo('pages/webview', { src: serverTextUrl(code) })
