/** Paths that other services answer. Each row: what the address contains, what is replaced, and by what. */
const REWRITES = [
  ['/im/message/getWebSocketUrl', '/tavio/', '/'],
  ['/parseTemplate/get', '/tavio/', '/mp/'],
  ['/precisePushSetting/popup', '/api/tavio/', '/'],
  ['/sys/dict/getDictItems/illness', '/tavio/', '/mp/'],
  ['/tavio/mp/', '/tavio/mp/', '/mp/'],
  ['/tavio/vevaru/', '/tavio/vevaru/', '/vevaru/'],
  ['/tavio/bi/', '/tavio/bi/', '/bi/'],
  ['/api/tavio/api/', '/api/tavio/api/', '/api/'],
] as const

/** The full address of a call. A path that is a full address does not get the base in front. */
export function serverAddress(base: string, path: string) {
  return REWRITES.reduce(
    (address, [mark, from, to]) => (address.includes(mark) ? address.replace(from, to) : address),
    /^https?:\/\//.test(path) ? path : base + path,
  )
}
