const BASE = '/api/tavio'

/**
 * The calls that another service answers, and so at another address: [text that the address contains, part to replace,
 * replacement].
 */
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

/** The server's address for a path. Shares no code with the app's own rules, so that a mistake in those shows. */
export const addressOf = (path: string) =>
  MOVES.reduce(
    (address, [sign, from, to]) => (address.includes(sign) ? address.replace(from, to) : address),
    BASE + path,
  )
