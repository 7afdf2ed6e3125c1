import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { logger } from '@/platform/logger'
import { bus } from '../events'
import { storage } from '../storage'
import { request } from './httpClient'
import { ensureSocket, renewSocket, reportVisibleChat } from './webSocket'

vi.mock('./httpClient')

let sockets: FakeSocket[] = []

class FakeSocket {
  static OPEN = 1
  readyState = 0
  sent: string[] = []
  onopen?: (event: object) => void
  onerror?: (event: object) => void
  onclose?: (event: object) => void
  onmessage?: (event: object) => void
  constructor(readonly url: string) {
    sockets.push(this)
  }
  send = (text: string) => this.sent.push(text)
  receive = (message: object) => this.onmessage?.({ data: JSON.stringify(message) })
  close() {
    if (this.readyState === 3) return
    this.readyState = 3
    this.onclose?.({ type: 'close', code: 1006, target: this })
  }
}

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms)

async function connect() {
  await ensureSocket()
  const socket = sockets.at(-1)!
  socket.readyState = FakeSocket.OPEN
  socket.onopen?.({ type: 'open' })
  return socket
}

beforeEach(() => {
  vi.useFakeTimers()
  vi.stubGlobal('WebSocket', FakeSocket)
  const data = { websocketUrl: 'wss://im/{platform}/{token}' }
  vi.mocked(request).mockReset().mockResolvedValue({ success: true, data })
  sockets = []
  storage.set('token', 'secret')
})

afterEach(async () => {
  localStorage.clear()
  await pass(10_000)
  vi.useRealTimers()
})

test('holds one socket, and tells the server which room is on screen, at once and every 2 s', async () => {
  reportVisibleChat('room-1')
  const socket = await connect()
  await ensureSocket()
  expect(socket.sent).toHaveLength(1)
  reportVisibleChat('')
  expect(socket.sent).toHaveLength(2)
  await pass(2000)

  expect(sockets.map(({ url }) => url)).toEqual(['wss://im/APP/secret'])
  expect(socket.sent).toEqual([
    '{"chatRoomId":"room-1","content":"ping","receiveUserId":""}',
    '{"chatRoomId":"","content":"ping","receiveUserId":""}',
    '{"chatRoomId":"","content":"ping","receiveUserId":""}',
  ])
})

test('an error and a close together reopen once, and neither tracks the address', async () => {
  const track = vi.spyOn(logger, 'track')
  const socket = await connect()
  socket.onerror?.({ type: 'error', target: socket })
  socket.close()
  await pass(2000)

  expect(sockets).toHaveLength(2)
  expect(request).toHaveBeenCalledTimes(2)
  expect(JSON.stringify(track.mock.calls)).not.toContain('secret')
})

test('gives up on a socket that does not open within 5 s', async () => {
  await ensureSocket()
  await pass(7000)
  expect(sockets.map(({ readyState }) => readyState)).toEqual([3, 0])
})

test.each([
  [undefined, []],
  ['another', ['wss://im/APP/another']],
])('closes when the token becomes %s', async (token, reopened) => {
  const socket = await connect()
  socket.sent = []
  storage.set('token', token)
  await pass(4000)
  expect(socket).toMatchObject({ readyState: 3, sent: [] })
  expect(sockets.slice(1).map(({ url }) => url)).toEqual(reopened)
})

test('a renewed socket takes the place of one that died without a word', async () => {
  const old = await connect()
  old.sent = []
  await renewSocket()
  await pass(4000)

  expect(sockets.map(({ readyState }) => readyState)).toEqual([3, 0])
  expect(request).toHaveBeenCalledTimes(2)
  expect(old.sent).toEqual([])
})

test('after "Quit", the old socket falls silent and its close leaves the new one alone', async () => {
  const old = await connect()
  old.receive({ type: 'Quit' })
  const fresh = await connect()
  old.close()
  await pass(4000)
  await ensureSocket()

  expect(sockets).toHaveLength(2)
  expect([old.sent.length, fresh.sent.length]).toEqual([1, 3])
})

test('hands each kind of message to its channel and ignores what does not parse', async () => {
  const heard = vi.fn()
  bus('MESSAGE_RECEIVED').on(heard)
  bus('DiagnosisReport').on(heard)
  bus('DiscussMeetingNotice').on(heard)
  const socket = await connect()

  socket.receive({ type: 'MESSAGE_RECEIVED', data: { id: 'm1', receiveUserList: null } })
  socket.receive({ type: 'DiagnosisReport', data: '{"tradeId":"t1","teamId":null}' })
  socket.receive({ type: 'DiscussMeetingNotice', data: '{"commandId":"c1"}' })
  socket.receive({ type: 'DiscussMeetingNotice', data: '{' })
  socket.receive({ type: 'Other', data: {} })
  socket.onmessage?.({ data: 'pong' })

  expect(heard.mock.calls.map(([payload]) => payload)).toEqual([
    { id: 'm1', createTimestamps: Date.now() },
    { tradeId: 't1' },
    { commandId: 'c1' },
  ])
})
