import { flushPromises } from '@vue/test-utils'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { uploadPicture } from '@/common/pictures/upload'
import { NetworkError, request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import type { ImMessage, RoomReply } from '../api'
import {
  confirmArrival,
  discard,
  deliveryTextIn,
  moveUnsent,
  retryText,
  resend,
  resume,
  send,
  unsentIn,
} from './outbox'
import { sentTogether } from './waiting'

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
/** The messages that the server lists for the chat. `replies` has its other replies, by path. */
let listed: Partial<ImMessage>[]
let replies: Record<string, object>

beforeEach(() => {
  vi.useFakeTimers()
  signIn('doctor')
  received = []
  taking = {}
  listed = []
  replies = {}
  vi.mocked(request).mockImplementation(async (path) => {
    const reply = path === '/im-message/list' ? { list: listed } : replies[path]
    return { success: true, ...reply } as never
  })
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
  return unsent && resend(new Map(sentTogether(unsentIn('room'), unsent).map((each) => [each, {}])))
}

test('without an answer all wait in order, and the next tap or moment sends them', async () => {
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

test('what stood behind a held message goes with it, and what is tapped later does not wait', async () => {
  taking = { 甲: 'refused' }
  expect(await Promise.all([say('甲'), say('乙'), say('丙')])).toEqual([false, false, false])
  expect(left()).toEqual(['甲 waits', '乙 waits', '丙 waits'])
  expect(await say('丁')).toBe(true)

  taking = {}
  const [first] = unsentIn('room')
  expect(first && (await discard(first))).toBe(true)
  await vi.advanceTimersByTimeAsync(MINUTE)
  expect(received).toEqual(['丁'])
  await tapResend(1)
  expect(received).toEqual(['丁', '乙', '丙'])
})

test('an answer to a withdrawn question holds back nothing', async () => {
  taking = { 可以: 'refused' }
  listed = [{ id: 'w', withdrawMessageId: 'q' }]
  const answer = say('可以', { outgoing: { msgType: 'Text', content: '可以', replyId: 'q' } })
  expect(await Promise.all([answer, say('马上来急诊')])).toEqual([false, true])
  expect(left()).toEqual(['可以 waits'])
})

test('what was on its way when the app ended counts as unsent before there is a line again', () => {
  vi.spyOn(navigator, 'onLine', 'get').mockReturnValueOnce(false)
  const outgoing = { msgType: 'Text', content: '甲', messageCode: '1' } as const
  const room = { id: 'room', teamId: 'team' }
  storage.set('outbox', [{ userId: 'doctor', room, roomName: '', outgoing, sentAt: Date.now(), tried: true }])
  resume()
  expect(deliveryTextIn('room')).toBe('可能已送达')
})

const others = { senderRole: 'User', senderUserId: 'patient', messageScene: 'SendMessage' } as const
const own = { ...others, senderRole: 'Doctor', senderUserId: 'doctor' } as const
const team = { teamType: 'PatientManager', adminUserId: 'a' }
const room = (more: Partial<RoomReply>, data = {}) => ({
  '/im/chat-room/get-by-team': { currentBindTeam: true, ...more, data: { teamId: 'team', team, ...data } },
})
const moved = { bindTeamId: 'b', bindTeamName: '肺癌二组' }

interface Case {
  /** How long the message waits, in ms. */
  idle?: number
  /** A message that has come since, and the server's replies about the chat by then. */
  news?: Partial<ImMessage>
  stands?: Record<string, object>
  /** More fields of the waiting message. */
  with?: object
}

test.each<[string, Case, string?]>([
  ['nobody has written', {}],
  ['the patient writes within a minute', { idle: 50_000, news: others }],
  ['the patient writes', { news: others }, '聊天里有了新消息，请确认后重发'],
  ['a colleague writes', { news: { ...others, senderRole: 'Doctor' } }, '聊天里有了新消息，请确认后重发'],
  [
    'the patient writes, though it quotes its question',
    { news: others, with: { replyId: 'q' } },
    '聊天里有了新消息，请确认后重发',
  ],
  ['the doctor had seen all of it', { news: { ...others, createTimestamps: 5 } }],
  ['the system writes', { news: { messageScene: 'SystemMessage' } }],
  [
    'the doctor writes on another phone',
    { news: { ...own, messageCode: 'b' } },
    '您在别处又发了消息，请确认后重发',
  ],
  [
    'the doctor quotes on another phone',
    { news: { ...own, referenceMessageId: 'q' } },
    '您在别处又发了消息，请确认后重发',
  ],
  ['the server writes in his name', { news: own }],
  ['the patient dies', { stands: { '/patient/get': { data: { isDeath: true } } } }, '患者已去世'],
  ['the patient moves', { stands: room(moved) }, '患者已转到肺癌二组团队'],
  ['the patient moves, but a temporary chat runs', { stands: room(moved, { temporaryExpireTime: 60 }) }],
  ['the patient leaves', { stands: room({ currentBindTeam: false }) }, '患者已离开团队'],
  [
    'the patient leaves, but a temporary chat runs',
    { stands: room({ currentBindTeam: false }, { temporaryExpireTime: 60 }) },
  ],
  [
    'the next inquiry begins',
    { stands: { '/trade/get-by-patient': { data: { id: 'new' } } } },
    '情况可能有变，请确认后重发',
  ],
  ...['DoctorComplete', 'Cancel', 'AutoCancel', 'InquiryEnd'].map((status): [string, Case, string] => [
    `the inquiry ends as ${status}`,
    { stands: { '/trade/get-by-patient': { data: { id: 'old', status } } } },
    '情况可能有变，请确认后重发',
  ]),
  ['the night passes', { idle: 9 * 60 * MINUTE }, '情况可能有变，请确认后重发'],
])(
  'when %s, an answer without a line goes or says why not',
  async (_, { idle, news, stands, ...more }, reason) => {
    taking = { 可以: 'lost' }
    replies = { '/trade/get-by-patient': { data: { id: 'old' } } }
    const outgoing = { msgType: 'Text', content: '可以', ...more.with }
    await say('可以', { after: 5, tradeId: 'old', outgoing })
    void say('多喝水', { after: 5, outgoing: { ...outgoing, content: '多喝水' } })
    signIn('')
    await vi.advanceTimersByTimeAsync(idle ?? 2 * MINUTE)
    signIn('doctor')
    taking = {}
    if (news) listed = [{ id: 'n', createTimestamps: 6, ...news }]
    Object.assign(replies, stands)
    resume()
    await flushPromises()
    expect(received).toEqual(reason ? [] : ['可以', '多喝水'])
    expect(unsentIn('room').map((unsent) => unsent.reason)).toEqual(reason ? [reason, reason] : [])
  },
)

test.each([[[]], [['甲']]])(
  'once the clock was set back, what waits goes by a tap, though %j went out just before',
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

test('what is typed behind an old message that may have arrived says that it can go by itself', async () => {
  taking = { 甲: 'lost' }
  await say('甲')
  vi.setSystemTime(Date.now() + 6 * MINUTE)
  vi.mocked(request).mockRejectedValue(new NetworkError())
  await say('乙')
  expect(unsentIn('room').map(retryText)).toEqual([undefined, '5分钟内恢复网络会自动发送'])
})

test('a note that has waited does not go to a colleague who has left the team', async () => {
  taking = { '@王明 先别说': 'lost' }
  const [outgoing, picked] = [
    { msgType: 'Transfer', content: '@王明 先别说', receiveUserId: ['a'] },
    [{ value: 'a', name: '王明' }],
  ] as const
  await say(outgoing.content, { outgoing, typed: { text: outgoing.content, picked } })
  taking = {}
  vi.setSystemTime(Date.now() + 2 * MINUTE)
  replies = { '/team/user/list': { list: [] } }
  resume()
  await flushPromises()
  expect(received).toEqual([])
  expect(unsentIn('room').map(({ reason }) => reason)).toEqual(['王明不在团队，请确认后重发'])
})

test('what the chat cannot be asked about is neither sent nor held', async () => {
  taking = { 可以: 'lost' }
  await say('可以')
  taking = {}
  vi.setSystemTime(Date.now() + 2 * MINUTE)
  replies = { '/patient/get': { success: false } }
  resume()
  await flushPromises()
  expect([received, left()]).toEqual([[], ['可以 lost']])
})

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
  listed = [{ ...others, id: 'n', createTimestamps: 6 }]
  for (const text of Object.keys(taking).concat(Object.keys(taking))) void say(text, { after: 5 })
  void say('（附图）', { after: 5, fromPicker: true })
  await vi.advanceTimersByTimeAsync(2 * MINUTE)
  expect(received.join('')).toBe('一二三四五六七八九十一二三四五六七八九十（附图）')
})

test.each([
  ['the patient writes', 2, [others], ['photo', 'photo']],
  ['nobody writes', 2, [], ['photo', 'photo', '可以吃']],
  ['nobody writes', 8, [], ['photo', 'photo', '可以吃']],
])(
  'if %s in %i minutes while photos are uploaded, they go, and the words behind them are looked at first',
  async (_, minutes, news, got) => {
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
    void say('可以吃', { after: 5 })
    listed = news.map((message) => ({ ...message, id: 'n', createTimestamps: 6 }))
    await vi.advanceTimersByTimeAsync((minutes + 1) * MINUTE)
    expect(received).toEqual(got)
  },
)

test('a photo whose patient changes the team during its upload goes to the new chat alone', async () => {
  let arrive = (_: never) => {}
  vi.mocked(uploadPicture).mockReturnValue(new Promise((resolve) => (arrive = resolve)))
  void say('', { file: new Blob(['a']), outgoing: { msgType: 'Picture', content: '' } })
  await flushPromises()
  moveUnsent('room', { id: 'new room', teamId: 'new team', patientId: 'patient' })
  void resend(new Map(unsentIn('new room').map((unsent) => [unsent, {}])))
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

test('what cannot be deleted without a line holds back nothing', async () => {
  taking = { 甲: 'lost', 乙: 'lost' }
  await Promise.all([say('甲'), say('乙')])
  vi.mocked(request).mockRejectedValue(new NetworkError())
  const [first] = unsentIn('room')
  expect(first && (await discard(first))).toBe(false)
  expect(left()).toEqual(['甲 waits', '乙 lost'])
})

test('the echo of an answer does not stand for the same answer that waits behind it', async () => {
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
