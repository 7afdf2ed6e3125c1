import { linkTo } from '@/urls/links'

/** The web view on one of the server's own texts. It fills in "{api}" itself. */
export const serverTextLink = (code: 'Cancellation' | 'PhysicianUserAgreement' | 'PhysicianPrivacyPolicy') =>
  linkTo('pages/webview', { src: `{api}/meta-data/value/${code}` })
