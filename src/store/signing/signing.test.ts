import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { NetworkError, request } from '@/common/httpClient'
import { faceVerification } from '@/platform/faceVerification'
import { parseAddress } from '@/runtime/address'
import { showModal } from '@/runtime/dialog'
import { closePage, currentPages, openPage, refreshTopPage, topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '../central'
import type { FaceVerificationAnswer } from './answer'
import { openFaceRecognition } from './faceRecognition'
import { finishSigning, signingFault } from './finish'
import { sendAgain, sendAllAgain } from './sending'
import { dropSignature, unsentSignature } from './signatures'

vi.mock('@/common/httpClient', async (load) => ({
  ...(await load<typeof import('@/common/httpClient')>()),
  request: vi.fn(),
}))
vi.mock('@/platform/faceVerification')
vi.mock('@/runtime/dialog')
vi.mock('@/runtime/navigation')
vi.mock('@/runtime/toast')

const CHAT = 'pages/inquiry/index'
const ORDER = 'pages/order/personal-detail'
const LIST = 'pages/inquiry/prescription'
const RECORD = 'pages/inquiry/finish-inquiry'
const PRESCRIPTION = 'pages/inquiry/add-prescription'
const SIGNING = 'pages/signView'

const signed: FaceVerificationAnswer = { code: '0', tradeId: 't1', prescriptionId: 'p1', orderNo: 'n1' }
const signedRecord = { ...signed, navigateBackDelta: 8888 }
const SUBMIT = ['/prescription/submit', { tradeId: 't1', prescriptionId: 'p1', orderNo: 'n1' }]
const END = ['/trade/inquiry/end', { tradeId: 't1', tradeStatus: 'DoctorComplete', sendType: 'medicalInput' }]

let written: unknown[] = []
/** Who has written in the chat, by the server's clock. */
let talk: object[] = []
const serverTime = () => Date.now() - 3_600_000

/** The server answers each write in turn, or not at all, and says how the order stands by now. */
function answerWith(replies: ('yes' | 'no' | 'nothing')[], order?: object) {
  vi.mocked(request).mockImplementation(async (path, body) => {
    if (path === '/trade/get') return { success: true, data: { id: 't1', ...order } } as never
    if (path === '/im/chat-room/get-by-team') return { success: true, data: { id: 'room' } } as never
    if (path === '/im-message/list')
      return { success: true, list: talk, timestamp: Math.floor(serverTime() / 1000) } as never
    written.push([path, body])
    const reply = replies.shift()
    if (reply === 'nothing') throw new NetworkError()
    return { success: reply === 'yes' } as never
  })
}

function openPages(...routes: string[]) {
  const pages = routes.map((route) => parseAddress(`/${route}`) as Page)
  vi.mocked(currentPages).mockReturnValue(pages)
  vi.mocked(topPage).mockReturnValue(pages.at(-1))
  return pages.at(-1)
}

function signIn(id: string, role?: 'Pharmacist') {
  useStore().setUser({ id })
  useStore().SET_USERINFO({ id, role })
}

beforeEach(() => {
  vi.resetAllMocks()
  written = []
  talk = []
  answerWith(['yes'])
  setActivePinia(createPinia())
  signIn('doctor')
  dropSignature('t1')
  openPages(CHAT)
})

test.each<[FaceVerificationAnswer, string[], unknown[], closed: number]>([
  [{ ...signed, navigateBackDelta: 3 }, [CHAT, PRESCRIPTION, SIGNING], [SUBMIT], 2],
  [signed, [CHAT, CHAT, RECORD, PRESCRIPTION, SIGNING], [SUBMIT], 3],
  [signed, [ORDER, RECORD, PRESCRIPTION], [SUBMIT], 2],
  [signed, [PRESCRIPTION, SIGNING], [SUBMIT], 1],
  [signedRecord, [ORDER, RECORD, SIGNING], [END], 2],
  [{ ...signed, navigateBackDelta: 5555 }, [CHAT, PRESCRIPTION, SIGNING], [], 2],
  [{ navigateBackDelta: '6666' }, [ORDER, RECORD, SIGNING], [], 2],
  [{ code: 0 }, [CHAT, SIGNING], [], 1],
])('after %j on %j', async (answer, routes, sent, closed) => {
  const last = openPages(...routes)
  await finishSigning(answer, last)
  expect(written).toEqual(sent)
  expect(closePage).toHaveBeenCalledExactlyOnceWith(last, closed)
  expect(refreshTopPage).toHaveBeenCalled()
})

test('a reviewer returns to the prescription', async () => {
  signIn('pharmacist', 'Pharmacist')
  const last = openPages(LIST, PRESCRIPTION, SIGNING)
  await finishSigning({ ...signed, navigateBackDelta: 7777 }, last)
  expect(closePage).toHaveBeenCalledExactlyOnceWith(last, 1)
  expect(msg).toHaveBeenCalledExactlyOnceWith('初审已通过，等待复审')
})

test('a signature is kept until the server has it, and only its own user sends it again', async () => {
  answerWith(['nothing', 'yes'], { status: 'Confirm', prescription: { id: 'p1', status: 'Init' } })
  await finishSigning(signed, openPages(CHAT, PRESCRIPTION, SIGNING))
  expect(closePage).toHaveBeenCalled()
  expect(unsentSignature('t1')).toMatchObject(signed)

  signIn('other')
  await sendAllAgain()
  expect(unsentSignature('t1')).toBeUndefined()
  expect(written).toEqual([SUBMIT])

  signIn('doctor')
  await Promise.all([sendAllAgain(), sendAllAgain()])
  expect(written).toEqual([SUBMIT, SUBMIT])
  expect(unsentSignature('t1')).toBeUndefined()
  expect(msg).toHaveBeenCalledExactlyOnceWith('处方已提交，等待药师审核')
})

test.each([
  [signed, 'User', 1],
  [signed, 'Doctor', 2],
  [signedRecord, 'User', 1],
  [signedRecord, 'Doctor', 1],
])('after %j, a message of the %s leaves %d tries', async (answer, senderRole, tries) => {
  answerWith(['nothing', 'yes'], { status: 'Confirm', prescription: { id: 'p1', status: 'Init' } })
  talk = [{ senderRole, createTimestamps: serverTime() - 2000 }]
  await finishSigning(answer, undefined)
  talk.unshift({ senderRole, createTimestamps: serverTime() + 1000 })
  await sendAllAgain()
  expect(written).toHaveLength(tries)
})

test.each([
  ['the first try had arrived', signed, { status: 'Confirm', prescription: { id: 'p1', status: 'Submit' } }],
  ['there is a newer version', signed, { status: 'Confirm', prescription: { id: 'p2', status: 'Init' } }],
  ['the inquiry has ended', signedRecord, { status: 'DoctorComplete' }],
  [
    'it ended without its prescription',
    signed,
    { status: 'DoctorComplete', prescription: { id: 'p1', status: 'Init' } },
  ],
  [
    'a prescription came after the end',
    signedRecord,
    { status: 'Confirm', prescription: { id: 'p2', status: 'Submit' } },
  ],
])('nothing is sent again if %s', async (_, answer, order) => {
  answerWith(['nothing'], order)
  await finishSigning(answer, undefined)
  await sendAllAgain()
  expect(written).toHaveLength(1)
  expect(unsentSignature('t1')).toBeUndefined()
})

test('a signature that the server refuses stays, unless the user wants to sign anew', async () => {
  answerWith(['no', 'no', 'no'], { status: 'Confirm', prescription: { id: 'p1', status: 'AuditReject' } })
  await finishSigning(signedRecord, undefined)
  for (const again of [false, true]) {
    const signature = unsentSignature('t1')
    vi.mocked(showModal).mockResolvedValueOnce(again)
    expect(signature && (await sendAgain(signature))).toBe(false)
  }
  expect(unsentSignature('t1')).toBeUndefined()
})

test.each<[FaceVerificationAnswer, string | undefined]>([
  [signed, undefined],
  [{}, undefined],
  [{ code: 1, h5faceId: 'f' }, '刷脸失败，请重试'],
  [{ code: 2 }, undefined],
  [{ ...signed, prescriptionId: 'p2' }, '签署的不是当前文件，请重新签署'],
  [{ ...signedRecord, prescriptionId: 'p2' }, undefined],
  [{ ...signedRecord, tradeId: 't2' }, '签署的不是当前文件，请重新签署'],
])('the fault of %j', (answer, fault) => {
  expect(signingFault(answer, { tradeId: 't1', prescriptionId: 'p1' })).toBe(fault)
})

const onTop = async <Result>(step: () => Result) => step()
const shortUrl = 'https://sign/x?url=https%3A%2F%2Fback'

test.each<[object, boolean]>([
  [signed, true],
  [{ ...signed, code: 1 }, false],
  [{ ...signed, prescriptionId: 'p2' }, false],
])('the native verification answers %j', async (answer, isTaken) => {
  vi.useFakeTimers()
  const destroyH5Activity = vi.fn()
  vi.mocked(faceVerification).mockReturnValue({
    startH5FaceVerify({ h5thirdurl }, _onReturnPage, onAnswer) {
      expect(h5thirdurl).toBe('https://back')
      onAnswer(JSON.stringify(answer))
    },
    destroyH5Activity,
  })
  openPages(CHAT, PRESCRIPTION)
  await openFaceRecognition({ shortUrl, tradeId: 't1', prescriptionId: 'p1' }, onTop)
  await vi.runAllTimersAsync()
  vi.useRealTimers()
  expect(written).toEqual(isTaken ? [SUBMIT] : [])
  expect(closePage).toHaveBeenCalledTimes(isTaken ? 1 : 0)
  expect(destroyH5Activity).toHaveBeenCalledOnce()
})

test('type 1 opens the signing page all the same; without an address nothing opens', async () => {
  vi.mocked(openPage).mockReturnValue(true)
  expect(await openFaceRecognition({ type: '1', shortUrl, tradeId: 't&1' }, onTop)).toBe(true)
  expect(await openFaceRecognition({ type: 1 }, onTop)).toBe(false)
  expect(vi.mocked(openPage).mock.calls.map(([address = '']) => parseAddress(address).query)).toEqual([
    { url: shortUrl, prescriptionId: '', tradeId: 't&1', sendType: '', source: '' },
  ])
})
