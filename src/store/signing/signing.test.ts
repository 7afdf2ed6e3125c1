import { createPinia, setActivePinia } from 'pinia'
import { assert, beforeEach, expect, test, vi } from 'vitest'
import { NetworkError, request } from '@/common/server/httpClient'
import { write } from '@/common/server/write'
import { storage } from '@/common/storage'
import { faceVerification } from '@/platform/faceVerification'
import { parseAddress } from '@/runtime/address'
import { showActionSheet, showModal } from '@/runtime/dialog'
import { closePage, currentPages, openPage, refreshTopPage, topPage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import { useStore } from '../central'
import { leadsToFinish, type FaceVerificationAnswer } from './answer'
import { openFaceRecognition } from './faceRecognition'
import { finishSigning, signingFault } from './finish'
import { mayLeaveUnread } from './patientMessages'
import { applyRewrittenPrescription, noteRewrittenPrescription } from './rewrittenPrescription'
import { sendAgain } from './sending'
import { dropSignature, needsNewSignature, unsentSignature, voidSignature } from './signatures'

vi.mock('@/common/server/httpClient', async (load) => ({
  ...(await load<typeof import('@/common/server/httpClient')>()),
  request: vi.fn(),
}))
vi.mock('@/common/server/write')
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
/** The chat, newest first. */
let talk: { id: string }[] = []
let firstUnread: string | undefined

/** Sets the server's answers to the next writes ("nothing" is no answer), and the order that it returns. */
function answerWith(replies: ('yes' | 'no' | 'nothing')[], order?: object) {
  vi.mocked(request).mockImplementation(async (path, body) => {
    if (path === '/trade/get')
      return { success: true, data: { id: 't1', prescription: { id: 'p1' }, ...order } } as never
    if (path === '/prescription/get') return { success: true, data: { ...body, patientId: 'p' } } as never
    if (path === '/patient/get') return { success: true, data: {} } as never
    if (path === '/im/chat-room/get-by-team')
      return { success: true, data: { id: 'room', unreadMsgId: firstUnread } } as never
    if (path === '/im-message/list') {
      const { page = 1, size = 10 } = body as { page?: number; size?: number }
      const total = { total_page: Math.ceil(talk.length / size) }
      return { success: true, list: talk.slice((page - 1) * size, page * size), total } as never
    }
    throw new Error(path)
  })
  vi.mocked(write).mockImplementation(async (path, body) => {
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
  firstUnread = undefined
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

const WAITING = { status: 'Confirm', prescription: { id: 'p1', status: 'Init' } }

test('a signature waits until the server has it, for its own user and for one tap at a time', async () => {
  answerWith(['nothing', 'yes'], WAITING)
  await finishSigning(signed, openPages(CHAT, PRESCRIPTION, SIGNING))
  expect(closePage).toHaveBeenCalled()
  const signature = unsentSignature('t1')
  assert(signature)
  signIn('other')
  expect(unsentSignature('t1')).toBeUndefined()

  signIn('doctor')
  expect(written).toEqual([SUBMIT])
  await Promise.all([sendAgain(signature), sendAgain(signature)])
  expect(written).toEqual([SUBMIT, SUBMIT])
  expect(unsentSignature('t1')).toBeUndefined()
  expect(msg).toHaveBeenCalledExactlyOnceWith('处方已提交，等待药师审核')
})

test('an unsent signature is found by its order, also if the answer had the ids as numbers', async () => {
  answerWith(['nothing'], { id: '1', prescription: { id: '2', status: 'Init' } })
  const answer = { code: 0, tradeId: 1, prescriptionId: 2 } as object
  await finishSigning(answer, undefined, { tradeId: '1', prescriptionId: '2' })
  expect(written).toHaveLength(1)
  expect(unsentSignature('1')).toBeDefined()
})

test.each<[string, FaceVerificationAnswer, object, told?: string]>([
  ['the first try had arrived', signed, { status: 'Confirm', prescription: { id: 'p1', status: 'Submit' } }],
  [
    'there is a newer version',
    signed,
    { status: 'Confirm', prescription: { id: 'p2', status: 'Init' } },
    '处方需要重新签名',
  ],
  ['the inquiry has ended', signedRecord, { status: 'DoctorComplete' }],
  ['it ended without its prescription', signed, { ...WAITING, status: 'Cancel' }, '处方未提交，问诊已结束'],
  [
    'a prescription came after the end',
    signedRecord,
    { status: 'Confirm', prescription: { id: 'p2', status: 'Submit' } },
  ],
])('nothing is sent again if %s', async (_, answer, order, told) => {
  answerWith(['nothing'])
  await finishSigning(answer, undefined)
  answerWith([], order)
  const signature = unsentSignature('t1')
  assert(signature)
  expect(await sendAgain(signature)).toBe(false)
  expect(written).toHaveLength(1)
  expect(unsentSignature('t1')).toBeUndefined()
  expect(vi.mocked(msg).mock.calls).toEqual(told ? [[told]] : [])
})

test('each prescription without an order keeps its own signature, until a new version needs another', async () => {
  answerWith(['nothing', 'nothing'])
  for (const prescriptionId of ['p1', 'p2'])
    await finishSigning({ code: 0, tradeId: '', prescriptionId }, undefined)
  expect(written).toHaveLength(2)
  voidSignature('p1', 'p3')
  expect(['p1', 'p2', 'p3'].map((id) => !!unsentSignature(id))).toEqual([false, true, false])
  expect(needsNewSignature('p3')).toBe(true)
})

test('the newest version counts for an order that names the refused one, also after a second refusal', () => {
  const named = (id: string, status: string) => {
    const order = { id: 't1', prescription: { id, status } } as Parameters<
      typeof applyRewrittenPrescription
    >[0]
    applyRewrittenPrescription(order)
    return order
  }
  noteRewrittenPrescription(named('p1', 'AuditReject'), 'p2')
  expect(named('p1', 'AuditReject').prescription?.id).toBe('p2')
  // The new prescription was submitted on another phone, or the reply was lost here, and then it was refused as well.
  noteRewrittenPrescription(named('p2', 'AuditReject'), 'p3')
  expect(named('p2', 'AuditReject').prescription?.id).toBe('p3')
})

test('what was signed for an inquiry that has ended meanwhile does not go out', async () => {
  answerWith([], { ...WAITING, status: 'Cancel' })
  await finishSigning(signed, undefined)
  expect(written).toEqual([])
  expect(msg).toHaveBeenCalledExactlyOnceWith('处方未提交，问诊已结束')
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

test('the question before a signature shows all that the patient has written unseen, each shortened by itself', async () => {
  const says = (id: number, msgDesc: string, rest?: object) => ({
    id: `m${id}`,
    senderRole: 'User',
    msgDesc,
    ...rest,
  })
  const asked = () => vi.mocked(showActionSheet).mock.calls.at(-1)?.[0].title
  const order = { teamId: 'team', patientId: 'p' }
  vi.mocked(showActionSheet).mockResolvedValue(1)
  talk = [
    ...Array.from({ length: 60 }, (_, at) => says(100 - at, '好的', { senderRole: 'Doctor' })),
    says(5, '今天大便里有血<br/>发烧38度5'),
    says(4, '粥'.repeat(101)),
    says(3, '[问诊]', { msgType: 'Inquiry' }),
    says(2, '以前的'),
  ]
  firstUnread = 'm3'
  expect(await mayLeaveUnread(order, undefined)).toBe(true)
  expect(asked()).toBe(`患者的2条新消息\n\n${'粥'.repeat(100)}...\n\n今天大便里有血\n发烧38度5`)

  talk.unshift(says(101, '我对四环素类过敏'))
  expect(await mayLeaveUnread(order, undefined, true)).toBe(true)
  expect(asked()).toBe('患者的1条新消息\n\n我对四环素类过敏')
  expect(await mayLeaveUnread(order, undefined, true)).toBe(true)
  expect(showActionSheet).toHaveBeenCalledTimes(2)
  expect(await mayLeaveUnread({ patientId: 'p' }, undefined)).toBe(true)

  // A message of the doctor that did not go out is named before the signature, and not again after it.
  const outgoing = { msgType: 'Text', content: '先停药', messageCode: '1' } as const
  const room = { id: 'room', teamId: 'team', patientId: 'p' }
  storage.set('outbox', [{ userId: 'doctor', room, roomName: '', outgoing, sentAt: 0, state: 'waits' }])
  talk = []
  expect(await mayLeaveUnread(order, undefined)).toBe(true)
  expect(asked()).toBe('1条聊天消息还未确认送达')
  expect(await mayLeaveUnread(order, undefined, true)).toBe(true)
  expect(showActionSheet).toHaveBeenCalledTimes(3)

  vi.mocked(request).mockResolvedValue({ success: false })
  expect(await mayLeaveUnread(order, undefined)).toBe(false)
  expect(msg).toHaveBeenCalledExactlyOnceWith('未能读取患者的新消息，尚未提交，请稍后再试')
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

test.each<[FaceVerificationAnswer, boolean]>([
  [signed, true],
  [signedRecord, true],
  [{ navigateBackDelta: 8888 }, true],
  [{ navigateBackDelta: '8888', code: 2 }, false],
  [{ navigateBackDelta: 3 }, false],
  [{ navigateBackDelta: 7777 }, false],
  [{}, false],
  [{ navigateBackDelta: 5555 }, true],
])('the signing page’s answer %j leads on: %s', (answer, does) => {
  expect(leadsToFinish(answer)).toBe(does)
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
