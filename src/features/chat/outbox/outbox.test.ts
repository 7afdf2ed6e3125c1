import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { uploadPicture } from '@/common/pictures/upload'
import { NetworkError, request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import type { ImMessage } from '../api'
import { confirmArrival, discard, deliveryTextIn, moveUnsent, resend, resume, send, unsentIn } from './outbox'

vi.mock('@/common/pictures/upload', async (original) => ({
  ...(await original<object>()),
  uploadPicture: vi.fn(),
}))
vi.mock('@/common/server/httpClient', async (original) => ({
  ...(await original<object>()),
  request: vi.fn(),
}))
vi.mock('@/common/server/write')

const MINUTE = 60_000
const signIn = (id: string) => {
  storage.set('token', id)
  storage.set('user', { id })
}

/** The texts that the server has received. `taking` says what happens to a text; by default it arrives. */
let received: string[]
let taking: Record<string, 'lost' | 'refused' | 'slow'>

beforeEach(() => {
  vi.useFakeTimers()
  signIn('doctor')
  received = []
  taking = {}
  vi.mocked(request).mockResolvedValue({ success: true, list: [] } as never)
  vi.mocked(write).mockImplementation(async (_path, body) => {
    const { content = '好的' } = body as { content?: string }
    if (taking[content] === 'lost') throw new NetworkError()
    if (taking[content] === 'refused') return { success: false, message: '服务繁忙' } as never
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

const say = (content: string, more = {}) =>
  send({
    room: { id: 'room', teamId: 'team', patientId: 'patient' },
    roomName: '',
    outgoing: { msgType: 'Text', content },
    ...more,
  })
const left = () => unsentIn('room').map(({ outgoing, state }) => `${outgoing.content} ${state}`)
const tapResend = (index: number) => {
  const unsent = unsentIn('room')[index]
  return unsent && resend(unsent)
}

test('messages after a lost reply wait in order, and go out with the next one', async () => {
  taking = { 甲: 'lost' }
  expect(await Promise.all([say('甲'), say('乙')])).toEqual([false, false])
  expect(left()).toEqual(['甲 lost', '乙 lost'])
  taking = {}
  await say('丙')
  expect(received).toEqual(['甲', '乙', '丙'])

  taking = { 丁: 'lost' }
  await say('丁')
  taking = {}
  await vi.advanceTimersByTimeAsync(10_000)
  expect(received.at(-1)).toBe('丁')
})

test('what stands behind a held message waits with it, and what is tapped later does not', async () => {
  taking = { 甲: 'refused' }
  expect(await Promise.all([say('甲'), say('乙'), say('丙')])).toEqual([false, false, false])
  expect(left()).toEqual(['甲 waits', '乙 waits', '丙 waits'])
  expect(await say('丁')).toBe(true)

  taking = {}
  const [first] = unsentIn('room')
  expect(first && (await discard(first))).toBe(true)
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(received).toEqual(['丁'])
  await tapResend(0)
  await tapResend(0)
  expect(received).toEqual(['丁', '乙', '丙'])
})

test('a message that was under way when the app ended shows as “可能已送达” while offline', () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValueOnce(false)
  const outgoing = { msgType: 'Text', content: '甲', messageCode: '1' } as const
  const room = { id: 'room', teamId: 'team' }
  storage.set('outbox', [{ userId: 'doctor', room, roomName: '', outgoing, sentAt: Date.now(), tried: true }])
  resume()
  expect(deliveryTextIn('room')).toBe('可能已送达')
})

test.each([
  [50, ['可以', '多喝水'], []],
  [120, [], ['可以 waits', '多喝水 waits']],
])('what was typed without a line goes by itself for a minute: %i seconds', async (seconds, got, waiting) => {
  taking = { 可以: 'lost' }
  await say('可以')
  void say('多喝水')
  signIn('')
  await vi.advanceTimersByTimeAsync(seconds * 1000)
  signIn('doctor')
  taking = {}
  resume()
  await flushPromises()
  expect([received, left()]).toEqual([got, waiting])
})

test.each([[[]], [['甲']]])(
  'after the clock was set back, an unsent message waits for a tap (sent before: %j)',
  async (before) => {
    taking = { 甲: 'slow', 可以: 'lost' }
    for (const text of before) void say(text)
    await Promise.all([say('可以'), vi.advanceTimersByTimeAsync(6000)])
    taking = {}
    vi.setSystemTime(Date.now() - 10 * MINUTE)
    resume()
    await flushPromises()
    expect([received, left()]).toEqual([before, ['可以 waits']])
    await tapResend(0)
    expect(received).toEqual([...before, '可以'])
  },
)

test.each([
  ['a text without an answer', {}],
  [
    'a recording that is never stored',
    { file: new Blob(['a']), outgoing: { msgType: 'Voice', content: '' } },
  ],
] as const)('%s is held in the end, and lets the next one go', async (_, more) => {
  taking = { 甲: 'lost' }
  void say('甲', more)
  await vi.advanceTimersByTimeAsync(7 * MINUTE)
  expect(unsentIn('room').map(({ state }) => state)).toEqual(['waits'])
  expect(await say('乙')).toBe(true)
})

test('messages that take their time go out in order, whatever is written meanwhile', async () => {
  taking = Object.fromEntries([...'一二三四五六七八九十'].map((text) => [text, 'slow']))
  for (const text of Object.keys(taking)) void say(text)
  void say('（附图）')
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  expect(received.join('')).toBe('一二三四五六七八九十（附图）')
})

test.each([2, 8])(
  'photos that are uploaded for %i minutes go, and the words behind them wait for a tap',
  async (minutes) => {
    vi.mocked(uploadPicture).mockImplementation(async (_file, { onProgress } = {}) => {
      for (let percent = 1; percent < 100; percent++) {
        await new Promise((resolve) => setTimeout(resolve, (minutes * MINUTE) / 100))
        onProgress?.(percent)
      }
      return { url: 'photo' } as never
    })
    const photo = { file: new Blob(['a']), outgoing: { msgType: 'Picture', content: '' } } as const
    void say('', photo)
    void say('', photo)
    void say('可以吃')
    await vi.advanceTimersByTimeAsync((minutes + 1) * MINUTE)
    expect([received, left()]).toEqual([['photo', 'photo'], ['可以吃 waits']])
  },
)

test('a photo whose patient changes the team during its upload goes to the new chat alone', async () => {
  let arrive = (_: never) => {}
  vi.mocked(uploadPicture).mockReturnValue(new Promise((resolve) => (arrive = resolve)))
  void say('', { file: new Blob(['a']), outgoing: { msgType: 'Picture', content: '' } })
  await flushPromises()
  moveUnsent('room', { id: 'new room', teamId: 'new team', patientId: 'patient' })
  for (const unsent of unsentIn('new room')) void resend(unsent)
  await flushPromises()
  vi.mocked(write).mockClear()
  arrive({ url: 'photo' } as never)
  await flushPromises()
  expect(vi.mocked(write).mock.calls.map(([, body]) => (body as { chatroomId?: string }).chatroomId)).toEqual(
    ['new room'],
  )
})

test('nothing goes out in the name of another doctor, who waits for no call of the last one', async () => {
  taking = { 甲: 'slow' }
  void say('甲')
  void say('乙')
  await flushPromises()
  signIn('colleague')
  resume()
  await say('丙')
  expect(received).toEqual(['丙'])
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(received).toEqual(['丙', '甲'])
})

test('what has gone out by itself is not taken back for a change', async () => {
  taking = { 甲: 'lost' }
  await say('甲')
  const [failed] = unsentIn('room')
  taking = {}
  await vi.advanceTimersByTimeAsync(10_000)
  expect(failed && (await discard(failed))).toBe(false)
})

test('what cannot be deleted without a line no longer goes by itself', async () => {
  taking = { 甲: 'lost' }
  await say('甲')
  vi.mocked(request).mockRejectedValue(new NetworkError())
  const [first] = unsentIn('room')
  expect(first && (await discard(first))).toBe(false)
  expect(left()).toEqual(['甲 waits'])
})

test('of two equal answers, the arrival of the first does not count for the second', async () => {
  const answer = { outgoing: { msgType: 'Text', content: '对。', replyId: 'q' } } as const
  taking = { '对。': 'slow' }
  void say('对。', answer)
  void say('对。', answer)
  await flushPromises()
  const echo = { id: '1', content: '对。', referenceMessageId: 'q', senderUserId: 'doctor' } as ImMessage
  // An open chat confirms each message a second time.
  confirmArrival(echo)
  confirmArrival(echo)
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  expect(received).toEqual(['对。', '对。'])
})

test('a quote that the chat holds already has arrived, but an older one of the same words has not', async () => {
  taking = { 好的: 'lost' }
  await say('好的', { outgoing: { msgType: 'Text', content: '好的', replyId: 'q' }, after: 5 })
  const echo = { content: '好的', referenceMessageId: 'q', senderUserId: 'doctor' }
  confirmArrival({ id: '1', createTimestamps: 5, ...echo } as ImMessage)
  expect(left()).toEqual(['好的 lost'])
  confirmArrival({ id: '2', createTimestamps: 6, ...echo } as ImMessage)
  expect(left()).toEqual([])
})
