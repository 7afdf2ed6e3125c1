const BASE = '/api/tavio'

/** The paths that other services answer: [the address contains, this part of it, becomes that]. */
const MOVES = [
  ['/im/message/getWebSocketUrl', '/tavio/', '/'],
  ['/parseTemplate/get', '/tavio/', '/mp/'],
  ['/precisePushSetting/popup', '/api/tavio/', '/'],
  ['/sys/dict/getDictItems/illness', '/tavio/', '/mp/'],
  ['/tavio/mp/', '/tavio/mp/', '/mp/'],
  ['/tavio/vevaru/', '/tavio/vevaru/', '/vevaru/'],
  ['/tavio/bi/', '/tavio/bi/', '/bi/'],
  ['/api/tavio/api/', '/api/tavio/api/', '/api/'],
] as const

/** Where the server answers a path. Kept apart from the app's own rules, so that a slip in those shows. */
export const addressOf = (path: string) =>
  MOVES.reduce(
    (address, [sign, from, to]) => (address.includes(sign) ? address.replace(from, to) : address),
    BASE + path,
  )
