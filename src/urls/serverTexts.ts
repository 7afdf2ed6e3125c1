import type { MetaText } from '@/common/server/metaData'
import { linkTo } from './links'

/** The web address of one of the server's own texts. The web view fills in "{api}". */
export const serverTextUrl = (code: MetaText) => `{api}/meta-data/value/${code}`

export const serverTextLink = (code: MetaText) => linkTo('pages/webview', { src: serverTextUrl(code) })
