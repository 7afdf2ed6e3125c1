import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { showActionSheet, showModal } from '@/runtime/dialog'
import { pictures, type OutgoingPicture } from '../pictures/outgoingPictures'
import { storage } from '../storage'
import { create, type RecordLookup } from './create'
import { ignoreNetworkError, NetworkError, notSentError, sendWrite } from './httpClient'

const newPage = vi.hoisted(() => () => ({ runningActions: new Set(['save']) }))
const navigation = vi.hoisted(() => ({ page: newPage() }))

vi.mock('@/runtime/dialog')
vi.mock('@/runtime/navigation', async (original) => ({
  ...(await original<object>()),
  topPage: () => navigation.page,
  currentPages: () => [navigation.page],
}))
vi.mock('./httpClient', async (original) => ({ ...(await original<object>()), sendWrite: vi.fn() }))

/** A record, in the list too. */
interface Thing {
  id?: string
  name: string
  grade?: number
  patientId?: string
  teamId?: string
  discussMeetingId?: string
  patientMedicalType?: string
}
type Row = Thing & { id: string }

const textOf = ({ name, grade }: Thing) => `${name}${grade ?? ''}`

let rows: Row[] | undefined
let fate: 'arrives' | 'is refused' | 'gets lost' | 'never leaves'
/** What the doctor taps in each question. */
let answer: string | undefined
/** What went out, was corrected and was asked. */
let log: string[]

async function carryOut(step: string) {
  log.push(step)
  if (fate === 'gets lost') throw new NetworkError()
  if (fate === 'never leaves') throw notSentError()
  return { success: fate === 'arrives' }
}

const LISTING: RecordLookup<Row, Thing> = {
  rows: async () => rows,
  isSame: (row, other) => row.name === other.name,
  update: (id) => carryOut(`correct ${id}`),
}
const SHARED = { join: async ({ id }: Row) => (await carryOut(`join ${id}`)).success, textOf }

/** Sends a record, and says how that has ended, such as "is new", "refused" or "lost". */
async function enter(thing: Thing, listing: Partial<RecordLookup<Row, Thing>> = {}) {
  try {
    const reply = await create('/aeRecord/create', thing as never, { ...LISTING, ...listing } as never)
    const { id = 'new' } = (reply as { data?: Row }).data ?? {}
    return reply.success ? `is ${id}` : 'refused'
  } catch (error) {
    if (!(error instanceof NetworkError)) throw error
    return error.neverSent ? 'held back' : 'lost'
  }
}

/** Sends a record that gets no answer. */
async function lose(thing: Thing) {
  fate = 'gets lost'
  await enter(thing)
  fate = 'arrives'
  log = []
}

beforeEach(() => {
  vi.useFakeTimers({ now: new Date('2024-01-13T12:00') })
  vi.mocked(showModal).mockImplementation(async ({ content, confirmText }) => {
    log.push(`ask ${content}`)
    return confirmText === answer
  })
  vi.mocked(showActionSheet).mockImplementation(async ({ title, labels }) => {
    log.push(`ask ${title?.replace('\n', '，')}：${labels.join('、')}`)
    return answer ? labels.indexOf(answer) : undefined
  })
  vi.mocked(sendWrite).mockImplementation((_path, body, _options, looking) => {
    looking?.noteCall?.()
    return carryOut(`send ${textOf(body as Thing)}`) as Promise<never>
  })
  navigation.page = newPage()
  answer = undefined
  rows = []
  log = []
})
afterEach(() => {
  storage.remove('uncertain')
  vi.useRealTimers()
})

const LOST: Thing = { name: '腹泻', grade: 2 }
const THERE: Row = { ...LOST, id: '1' }
const WORSE: Thing = { ...LOST, grade: 3 }
const OTHER: Thing = { name: '便秘', grade: 2 }
const UNSEEN = 'ask 刚才可能已经提交成功，要再提交一次吗？'

interface Case {
  /** What went out and got no answer. */
  lost?: Thing[]
  /** What the list holds by now; null if it can't be read. */
  rows?: Row[] | null
  /** `LOST` again, unless given. */
  entered?: Thing
  listing?: Partial<RecordLookup<Row, Thing>>
  fate?: typeof fate
  answer?: string
}

test.each<[what: string, given: Case, steps: string[], end: string]>([
  ['nothing was lost', { lost: [], rows: [THERE] }, ['send 腹泻2'], 'is new'],
  ['it has arrived', { rows: [THERE] }, [], 'is 1'],
  ['it is corrected here', { rows: [THERE], entered: WORSE }, ['correct 1'], 'is 1'],
  ['that is refused', { rows: [THERE], entered: WORSE, fate: 'is refused' }, ['correct 1'], 'held back'],
  ['it is not there', { rows: [{ ...OTHER, id: '2' }] }, ['send 腹泻2'], 'is new'],
  ['nobody can look', { rows: null, answer: '再次提交' }, [UNSEEN, 'send 腹泻2'], 'is new'],
  ['nobody can look, and it waits', { rows: null }, [UNSEEN], 'held back'],

  [
    'a colleague has corrected it, or made the same',
    { rows: [{ ...THERE, grade: 4 }], answer: '再次提交' },
    [UNSEEN, 'send 腹泻2'],
    'is new',
  ],
  ['no other is wanted beside it', { rows: [{ ...THERE, grade: 4 }] }, [UNSEEN], 'held back'],
  [
    'a colleague has made the same, and one may be put into the other',
    { lost: [], rows: [THERE], entered: WORSE, listing: { shared: SHARED }, answer: '合并到已有的那条' },
    ['ask 已有：腹泻2，您填写的：腹泻3：合并到已有的那条', 'join 1'],
    'is 1',
  ],
  [
    'there may be two of them',
    { lost: [], rows: [THERE], listing: { shared: { ...SHARED, mayBeTwo: true } }, answer: '另存一条' },
    ['ask 已有：腹泻2，您填写的：腹泻2：合并到已有的那条、另存一条', 'send 腹泻2'],
    'is new',
  ],
  ['a colleague may have made it', { lost: [], rows: null, listing: { shared: SHARED } }, [], 'held back'],

  ['it is another one', { rows: [THERE], entered: OTHER }, ['send 便秘2'], 'is new'],
  [
    'nothing of it can be corrected',
    { rows: [THERE], entered: WORSE, listing: { update: undefined }, answer: '再次提交' },
    [UNSEEN, 'send 腹泻3'],
    'is new',
  ],

  // The list names nobody, so what went out for somebody else looks like this one.
  ...(['patientId', 'teamId', 'discussMeetingId', 'patientMedicalType'] as const).map(
    (name): [string, Case, string[], string] => [
      `it was lost for another ${name}`,
      { lost: [{ ...LOST, [name]: 'a' }], rows: [THERE], entered: { ...WORSE, [name]: 'b' } },
      ['send 腹泻3'],
      'is new',
    ],
  ),
])('sending a record that may already be on the server: %s', async (_, given, steps, end) => {
  for (const thing of given.lost ?? [LOST]) await lose(thing)
  rows = given.rows === undefined ? [] : (given.rows ?? undefined)
  fate = given.fate ?? 'arrives'
  answer = given.answer
  expect([await enter(given.entered ?? LOST, given.listing), ...log]).toEqual([end, ...steps])
})

test('after a lost record was found, the next one from the same page is sent as a new one', async () => {
  await lose(LOST)
  rows = [THERE]
  expect(await enter(LOST)).toBe('is 1')
  expect(await enter(OTHER)).toBe('is new')
  expect(log).toEqual(['send 便秘2'])
})

test('a correction whose reply was lost too is found', async () => {
  await lose(LOST)
  rows = [THERE]
  fate = 'gets lost'
  expect(await enter(WORSE)).toBe('lost')
  rows = [{ ...THERE, grade: 3 }]
  fate = 'arrives'
  expect(await enter(WORSE)).toBe('is 1')
  expect(log).toEqual(['correct 1'])
})

/** Nobody can look up a message. */
async function tell(name: string, ...patients: string[]) {
  const imMessageBatchList = patients.map((patientId) => ({ patientId }))
  const known = { what: `发给${patients.join('、')}的群发`, receivers: 'imMessageBatchList' } as const
  const message = { name, imMessageBatchList, pictureUrl: [...pictures.keys()] }
  await create('/im-message/batch-send', message as never, known).catch(ignoreNetworkError)
}
const REPEATED = 'ask 12:00发给陈、林的群发可能已经送达，要再发一次吗？'

test.each<[what: string, message: [string, ...string[]], answer: string | undefined, steps: string[]]>([
  ['the same goes out again', ['复诊', '林', '陈'], '再发一次', [REPEATED, 'send 复诊']],
  ['the same waits', ['复诊', '林', '陈'], undefined, [REPEATED]],
  ['one more would get it', ['复诊', '陈', '林', '孟'], undefined, [REPEATED]],
  ['only others get it', ['复诊', '孟'], undefined, ['send 复诊']],
  ['another one goes out', ['停药', '陈', '林'], undefined, ['send 停药']],
])('after the lost reply of a message, %s', async (_, message, tapped, steps) => {
  fate = 'gets lost'
  await tell('复诊', '陈', '林')
  log = []
  fate = 'arrives'
  answer = tapped
  await tell(...message)
  expect(log).toEqual(steps)
})

test('a message is known again by its pictures, whatever they are called on this phone', async () => {
  for (const [place, digit] of ['b', 'a'].entries()) {
    const ticket = { url: `https://files/${place}.jpg` }
    pictures.set(`blob:${digit.repeat(36)}`, { ticket } as OutgoingPicture)
  }
  fate = 'gets lost'
  await tell('复诊', '陈', '林')
  log = []
  await tell('复诊', '陈', '林')
  pictures.clear()
  expect(log).toEqual([REPEATED])
})

test('repeating a message to some receivers leaves open whether the others have got it', async () => {
  fate = 'gets lost'
  await tell('复诊', '陈', '林')
  fate = 'arrives'
  answer = '再发一次'
  await tell('复诊', '陈', '孟')
  log = []
  await tell('复诊', '林')
  expect(log[0]).toBe(REPEATED)
})

test('a message that went to some and then to others names them all before it goes to everybody', async () => {
  fate = 'gets lost'
  await tell('复诊', '陈')
  await tell('复诊', '林')
  log = []
  await tell('复诊', '陈', '林')
  expect(log).toEqual(['ask 12:00发给陈的群发，12:00发给林的群发可能已经送达，要再发一次吗？'])
})

test.each(['arrives', 'is refused', 'never leaves'] as const)(
  'nobody is asked about a message that %s',
  async (first) => {
    fate = first
    await tell('复诊', '陈')
    await tell('复诊', '陈')
    expect(log).toEqual(['send 复诊', 'send 复诊'])
  },
)
