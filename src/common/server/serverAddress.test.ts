import { expect, it } from 'vitest'
import { serverAddress } from './serverAddress'

it.each([
  ['/team/list', 'https://h/api/tavio/team/list'],
  ['/im/message/getWebSocketUrl', 'https://h/api/im/message/getWebSocketUrl'],
  ['/parseTemplate/get', 'https://h/api/mp/parseTemplate/get'],
  ['/api/message/precisePushSetting/popup', 'https://h/api/message/precisePushSetting/popup'],
  ['/mp/rulingRecord/pc/page', 'https://h/api/mp/rulingRecord/pc/page'],
  ['/api/llm/list', 'https://h/api/llm/list'],
  ['/x?from=http://other', 'https://h/api/tavio/x?from=http://other'],
  ['https://other/api/tavio/bi/x', 'https://other/api/bi/x'],
])('%s goes to %s', (path, address) => {
  expect(serverAddress('https://h/api/tavio', path)).toBe(address)
})
