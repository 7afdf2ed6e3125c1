import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { exchange } from '@/platform/http'
import { showModal } from '@/runtime/dialog'
import { hideToast, toast } from '@/runtime/toast'
import { dateDiff, serverTime } from '../dates'
import { storage } from '../storage'
import {
  ignoreNetworkError,
  NetworkError,
  onSignInEnded,
  quietly,
  request,
  sendWrite,
  type RequestOptions,
} from './httpClient'
import { write } from './write'

vi.mock('@/platform/http', async (original) => ({ ...(await original<object>()), exchange: vi.fn() }))
vi.mock('@/runtime/dialog')

/** What the server answers, or how the call fails. */
type Fate = Partial<Awaited<ReturnType<typeof exchange>>> | 'gets lost' | 'never leaves'

const replyOf = (body: unknown): Fate => ({ text: JSON.stringify(body) })
const YES = replyOf({ success: true })
const refusal = (fields: object) => replyOf({ success: false, message: '服务繁忙', ...fields })

let fate: Fate
/** What went out, was looked up and was asked, in this order. */
let steps: string[]

beforeEach(() => {
  vi.useFakeTimers()
  steps = []
  vi.mocked(exchange).mockImplementation(async () => {
    steps.push('send')
    if (typeof fate === 'object') return { status: 200, traceId: null, text: '', isRedirect: false, ...fate }
    throw Object.assign(new NetworkError('网络不稳定'), { neverSent: fate === 'never leaves' })
  })
  vi.mocked(showModal).mockImplementation(async ({ content }) => !steps.push(`ask ${content}`))
  onSignInEnded(() => steps.push('sign in'))
})
afterEach(() => void vi.useRealTimers())

type Call = () => Promise<{ success: boolean }>

/** The result that the caller gets. */
async function resultOf(call: Call) {
  const reply = await call().catch(ignoreNetworkError)
  if (!reply) return 'no reply'
  return reply.success ? 'yes' : 'no'
}

const ask: Call = () => request('/user/current-get')
const change: Call = () => write('/team/update', { model: { id: '1' } })
const askWith =
  (options: RequestOptions): Call =>
  () =>
    request('/user/current-get', {}, options)

test.each<[what: string, comes: Fate, gets: string, reads?: string, call?: Call]>([
  ['a yes', YES, 'yes'],
  ['a no', refusal({}), 'no', '服务繁忙'],
  ['a long no', refusal({ message: '字'.repeat(20) }), 'no', `${'字'.repeat(18)}\n字字`],
  ['a no without a reason', refusal({ message: null }), 'no'],
  ['a no without a reason to a change', refusal({ message: null }), 'no', '未能完成，请稍后再试', change],
  ['a no that the caller explains', refusal({}), 'no', undefined, askWith({ showError: 'network' })],
  ['the end of the sign-in', refusal({ code: -1 }), 'no', 'sign in'],
  ['the offer of an update', refusal({ code: 1001 }), 'no', 'ask 服务繁忙'],
  [
    'that offer to the check for it',
    refusal({ code: 1001 }),
    'no',
    '服务繁忙',
    askWith({ offerUpdate: false }),
  ],
  ['a redirect', { isRedirect: true }, 'no', '服务器地址已变更，请联系客服'],
  ['a page that is no reply', { text: '<h1>Not Found</h1>', status: 404 }, 'no'],
  ['the page of a gateway', { text: '<h1>Bad Gateway</h1>', status: 502 }, 'no reply', '网络不稳定'],
  ['the JSON of a gateway', { text: '{"status":504}', status: 504 }, 'no reply', '网络不稳定'],
  ['nothing', 'gets lost', 'no reply', '网络不稳定'],
  ['nothing, when nobody waits for it', 'gets lost', 'no reply', undefined, () => quietly(ask)],
  ['nothing after a change', 'gets lost', 'no reply', '网络不稳定，可能已提交成功', change],
  ['nothing after a change that stayed here', 'never leaves', 'no reply', '网络不稳定', change],
])('what comes back is %s', async (_, comes, gets, reads, call = ask) => {
  fate = comes
  hideToast()
  expect(await resultOf(call)).toBe(gets)
  vi.advanceTimersByTime(200)
  expect([...steps.slice(1), toast.value?.text].filter(Boolean)).toEqual(reads ? [reads] : [])
})

test.each([
  ['{"success":true,"data":{"a":null,"b":[{"c":null}]}}', { success: true, data: { b: [{}] }, list: [] }],
  ['{"data":{}}', { success: false, data: {} }],
  ['true', { success: true, bare: true }],
  [
    '{"success":true,"page":0,"page_total":5,"size":10,"total":43}',
    {
      ...{ success: true, page: 0, page_total: 5, size: 10, list: [] },
      total: { page: 0, total_page: 5, size: 10, total: 43 },
    },
  ],
])('%s is read', async (text, reply) => {
  fate = { text }
  expect(await request('/team/list', { page: 0 })).toEqual(reply)
})

test.each<[what: string, fate: Fate, isFound: boolean, end: string, steps: string[]]>([
  ['has arrived', 'gets lost', true, 'yes', ['send', 'look']],
  ['has not arrived', 'gets lost', false, 'no reply', ['send', 'look']],
  ['has never left', 'never leaves', true, 'no reply', ['send']],
])('a new record without a reply that %s', async (_, comes, isFound, end, taken) => {
  async function hasArrived() {
    steps.push('look')
    return isFound
  }
  fate = comes
  expect(await resultOf(() => sendWrite('/aeRecord/create', undefined, {}, { hasArrived }))).toBe(end)
  expect(steps).toEqual(taken)
})

test.each<[what: string, duration: number, reply: object, sinceRead?: number, call?: Call]>([
  ['a quick reply', 0, { success: true, timestamp: 1000 }, 0],
  ['a slow reply', 4000, { success: true, timestamp: 1000 }, 2000],
  ['a reply to a phone that may have slept', 10_000, { success: true, timestamp: 1000 }],
  ['a gateway', 0, { timestamp: '2026-12-30T03:20:00.000+00:00', status: 404 }],
  [
    'a reply that may be a cached one',
    0,
    { success: true, timestamp: 1000 },
    undefined,
    askWith({ method: 'get' }),
  ],
])('the clock after %s', async (_, duration, reply, sinceRead, call = ask) => {
  dateDiff(Date.now())
  const before = Date.now()
  vi.mocked(exchange).mockImplementation(async () => {
    vi.advanceTimersByTime(duration)
    return { status: 200, traceId: null, text: JSON.stringify(reply), isRedirect: false }
  })
  await call()
  expect(serverTime()).toBe(sinceRead === undefined ? before + duration : 1_000_000 + sinceRead)
})

test.each([
  ['the same doctor', 'a', 'a', true],
  ['the next one, as from another tab', 'a', 'b', false],
  ['nobody, once the doctor has signed out', 'a', undefined, false],
  ['whoever has just signed in', undefined, 'a', true],
])('a reply reaches %s', async (_, before, after, isHeard) => {
  storage.set('token', before)
  vi.mocked(exchange).mockImplementation(async () => {
    storage.set('token', after)
    return { status: 200, traceId: null, text: '{"success":true}', isRedirect: false }
  })
  const reply = await request('/user/current-get').catch(() => undefined)
  expect(!!reply).toBe(isHeard)
})
