import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { NetworkError, request } from '@/common/httpClient'
import { storage } from '@/common/storage'
import { toast } from '@/runtime/toast'
import type { ImMessage } from '../api'
import { confirm, discard, fateIn, resend, resume, send, unsentIn } from './outbox'

vi.mock('@/common/httpClient', async (original) => ({
  ...(await original<object>()),
  request: vi.fn(),
}))

const MINUTE = 60_000
const signIn = (id: string) => {
  storage.set('token', id)
  storage.set('user', { id })
}

/** What the server has, and how it takes each text: by default it does. */
let received: string[]
let taking: Record<string, 'lost' | 'refused' | 'slow'>
/** What it lists of the chat. */
let listed: Partial<ImMessage>[]

beforeEach(() => {
  vi.useFakeTimers()
  signIn('doctor')
  received = []
  taking = {}
  listed = []
  vi.mocked(request).mockImplementation(async (path, body) => {
    if (path === '/trade/get-by-patient') return { success: true, data: { id: 'new' } } as never
    if (path === '/im-message/list') return { success: true, list: listed } as never
    const { content = '好的' } = body as { content?: string }
    if (taking[content] === 'lost') throw new NetworkError()
    if (taking[content] === 'refused') return { success: false, message: '记录不存在' } as never
    if (taking[content] === 'slow') await new Promise((resolve) => setTimeout(resolve, 5000))
    received.push(content)
    return { success: true, data: [] } as never
  })
})
afterEach(() => {
  localStorage.clear()
  resume()
  vi.useRealTimers()
})

const write = (content: string, more = {}) =>
  send({
    room: { id: 'room', teamId: 'team' },
    roomName: '',
    outgoing: { msgType: 'Text', content },
    ...more,
  })
const left = () => unsentIn('room').map(({ outgoing, state }) => `${outgoing.content} ${state}`)

test('a message that fails holds back none, and one that was overtaken waits for a tap', async () => {
  taking = { 甲: 'lost', 乙: 'refused' }
  const outcomes = [write('甲'), write('乙'), write('丙')]
  expect(await Promise.all(outcomes)).toEqual([false, false, true])
  expect(received).toEqual(['丙'])
  expect(left()).toEqual(['甲 waits', '乙 waits'])

  taking = {}
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(received).toEqual(['丙'])
  for (const unsent of unsentIn('room')) await resend(unsent)
  expect(received).toEqual(['丙', '甲', '乙'])
  expect(left()).toEqual([])
})

test('without a network all wait in order, and the next tap or moment sends them', async () => {
  taking = { 甲: 'lost', 乙: 'lost' }
  await Promise.all([write('甲'), write('乙')])
  expect(left()).toEqual(['甲 lost', '乙 lost'])
  taking = {}
  await write('丙')
  expect(received).toEqual(['甲', '乙', '丙'])

  taking = { 丁: 'lost' }
  await write('丁')
  taking = {}
  await vi.advanceTimersByTimeAsync(10_000)
  expect(received.at(-1)).toBe('丁')
})

test('what was on its way when the app ended counts as unsent before there is a line again', () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValueOnce(false)
  const outgoing = { msgType: 'Text', content: '甲', messageCode: '1' } as const
  const room = { id: 'room', teamId: 'team' }
  storage.set('outbox', [{ userId: 'doctor', room, roomName: '', outgoing, sentAt: Date.now(), tried: true }])
  resume()
  expect(fateIn('room')).toBe('可能已送达')
})

test.each([
  ['is some minutes old', 6 * MINUTE, {}],
  ['belongs to an earlier inquiry', MINUTE, { tradeId: 'old' }],
])('a message that %s waits for a tap', async (_, age, more) => {
  taking = { 甲: 'lost' }
  await write('甲', more)
  signIn('')
  await vi.advanceTimersByTimeAsync(age)
  signIn('doctor')
  taking = {}
  resume()
  await flushPromises()
  expect(received).toEqual([])
  expect(left()).toEqual(['甲 waits'])
  expect(toast.value?.text).toContain('请确认后重发')
})

const other = { senderRole: 'User', senderUserId: 'patient', messageScene: 'SendMessage' } as const
test.each<[string, 'waits' | 'goes', Partial<ImMessage>, object?]>([
  ['the patient writes', 'waits', other],
  ['a colleague writes', 'waits', { ...other, senderRole: 'Doctor', senderUserId: 'colleague' }],
  ['the doctor writes on another phone', 'goes', { ...other, senderRole: 'Doctor', senderUserId: 'doctor' }],
  ['the system writes', 'goes', { messageScene: 'SystemMessage' }],
  ['nothing comes that it had not seen', 'goes', { ...other, createTimestamps: 5 }],
  ['the patient writes, but it quotes its question', 'goes', other, { replyId: 'q' }],
])('after a lost try, when %s, an answer %s', async (_, outcome, message, quote) => {
  taking = { 可以: 'lost' }
  await write('可以', { after: 5, outgoing: { msgType: 'Text', content: '可以', ...quote } })
  taking = {}
  listed = [{ createTimestamps: 6, ...message }]
  await vi.advanceTimersByTimeAsync(10_000)
  expect(received).toEqual(outcome === 'goes' ? ['可以'] : [])
  expect(left()).toEqual(outcome === 'goes' ? [] : ['可以 waits'])
})

test('an answer that still queues when a question comes waits for a tap', async () => {
  taking = { 甲: 'slow' }
  void write('甲')
  void write('可以', { after: 5 })
  await vi.advanceTimersByTimeAsync(10)
  const question = { ...other, id: 'q', imChatRoomId: 'room', createTimestamps: 6 }
  listed = [question]
  confirm(question)
  taking = {}
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(left()).toEqual(['可以 waits'])
})

test('nothing goes out in the name of another doctor, who waits for no call of the last one', async () => {
  taking = { 甲: 'slow' }
  void write('甲')
  void write('乙')
  await flushPromises()
  signIn('colleague')
  resume()
  await write('丙')
  expect(received).toEqual(['丙'])
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(received).toEqual(['丙', '甲'])
})

test('what has gone out by itself is not taken back for a change', async () => {
  taking = { 甲: 'lost' }
  await write('甲')
  const [failed] = unsentIn('room')
  taking = {}
  await vi.advanceTimersByTimeAsync(10_000)
  expect(failed && (await discard(failed))).toBe(false)
})

test('the echo of an answer does not stand for the same answer that waits behind it', async () => {
  const answer = { outgoing: { msgType: 'Text', content: '对。', replyId: 'q' } } as const
  taking = { '对。': 'slow' }
  void write('对。', answer)
  void write('对。', answer)
  await flushPromises()
  const echo = { id: '1', content: '对。', referenceMessageId: 'q', senderUserId: 'doctor' } as ImMessage
  // The chat on screen hears it too.
  confirm(echo)
  confirm(echo)
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  expect(received).toEqual(['对。', '对。'])
})

test('a quote that the chat holds already has arrived, but an older one of the same words has not', async () => {
  taking = { 好的: 'lost' }
  await write('好的', { outgoing: { msgType: 'Text', content: '好的', replyId: 'q' }, after: 5 })
  const echo = { content: '好的', referenceMessageId: 'q', senderUserId: 'doctor' }
  confirm({ id: '1', createTimestamps: 5, ...echo } as ImMessage)
  expect(left()).toEqual(['好的 lost'])
  confirm({ id: '2', createTimestamps: 6, ...echo } as ImMessage)
  expect(left()).toEqual([])
})
