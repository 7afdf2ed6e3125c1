import { afterEach, beforeEach, describe, expect, test, vi } from 'vitest'
import { globalEvents } from '@/common/events'
import { request } from '@/common/httpClient'
import { faceVerification } from '@/platform/faceVerification'
import { parseAddress } from '@/runtime/address'
import { currentPages, goBack, openPage, replacePage } from '@/runtime/navigation'
import type { Page } from '@/runtime/page'
import { msg } from '@/runtime/toast'
import type { FaceVerificationAnswer } from './answer'
import { openFaceRecognition } from './faceRecognition'
import { handleSigningResult } from './signingPage'

vi.mock('@/common/httpClient')
vi.mock('@/platform/faceVerification')
vi.mock('@/runtime/navigation')
vi.mock('@/runtime/toast')

const CHAT = '/pages/inquiry/index'
const PRESCRIPTION = '/pages/inquiry/add-prescription'
const END = '/trade/inquiry/end'
const SUBMIT = '/prescription/submit'
const FAILED = '刷脸失败，请重试'
const signed = { code: '0', tradeId: 't1', prescriptionId: 'p1' }

const onTop = async <Result>(step: () => Result) => step()

/** Requests, events, toasts and steps back, in their order. */
let happened: unknown[] = []
const note = (what: unknown) => void happened.push(what)

beforeEach(() => {
  vi.useFakeTimers()
  vi.resetAllMocks()
  happened = []
  const stack = [CHAT, `${PRESCRIPTION}?patientId=a%26b`, '/pages/signView']
  vi.mocked(currentPages).mockReturnValue(stack.map(parseAddress) as Page[])
  vi.mocked(request).mockImplementation(async (path) => note(path) ?? ({ success: true } as never))
  vi.mocked(goBack).mockImplementation((count = 1) => note(count) ?? true)
  vi.mocked(msg).mockImplementation(note)
  vi.spyOn(globalEvents, 'emit').mockImplementation((name, ..._payload) => note(name))
})

afterEach(() => vi.useRealTimers())

describe('on the signing page', () => {
  // prettier-ignore
  test.each<[FaceVerificationAnswer, unknown[]]>([
    [{ navigateBackDelta: 3, redirectUrl: CHAT }, [SUBMIT, 'backFaceData', 2]],
    [{ navigateBackDelta: 7777, redirectUrl: PRESCRIPTION, source: 'orderDetail' }, [SUBMIT, 'auditBackFaceData', 1]],
    [{ navigateBackDelta: 8888, redirectUrl: CHAT, sendType: 'imInput' }, [END, 'inquiryEnd', 2]],
    [{ navigateBackDelta: 8888, source: 'orderDetail' }, [END, 2]],
    [{ redirectUrl: '/pages/order/list' }, [SUBMIT, 'backFaceData']],
    [{ code: 1, navigateBackDelta: 8888, redirectUrl: CHAT }, ['backFaceData', 1, FAILED]],
    [{ code: 1, h5faceId: 'f' }, ['backFaceData', 1, FAILED]],
    [{ code: 1, navigateBackDelta: 7777, redirectUrl: PRESCRIPTION }, ['backFaceData', 1, FAILED]],
    [{ code: 1, navigateBackDelta: 5555, redirectUrl: CHAT }, ['backFaceData', 1, FAILED]],
    [{ navigateBackDelta: 7777 }, [SUBMIT, 'auditBackFaceData', 1]],
    [{ navigateBackDelta: 8888 }, [END, 2]],
    [{ code: undefined }, [1]],
  ])('%j', async (result, expected) => {
    await handleSigningResult({ ...signed, ...result }, onTop)
    await vi.runAllTimersAsync()
    expect(happened).toEqual(expected)
  })

  test('a result posted twice is submitted once', async () => {
    await Promise.all([handleSigningResult(signed, onTop), handleSigningResult(signed, onTop)])
    await vi.runAllTimersAsync()
    expect(happened).toEqual([SUBMIT, 'backFaceData', 1])
  })

  test('the page stays when the inquiry cannot be ended, and the result can be posted again', async () => {
    const result = { ...signed, navigateBackDelta: 8888, redirectUrl: CHAT }
    vi.mocked(request).mockResolvedValueOnce({ success: false })
    await handleSigningResult(result, onTop)
    await handleSigningResult(result, onTop)
    await vi.runAllTimersAsync()
    expect(happened).toEqual([END, 2])
  })

  test('5555 reopens the prescription and closes its older copy', async () => {
    await handleSigningResult({ ...signed, navigateBackDelta: 5555, redirectUrl: PRESCRIPTION }, onTop)
    await vi.runAllTimersAsync()
    expect(replacePage).toHaveBeenCalledWith(`${PRESCRIPTION}?patientId=a%26b&isCheck=2&hasAdd=1`)
    expect(globalEvents.emit).toHaveBeenCalledExactlyOnceWith('closePage', {
      delta: 2,
      type: 'add',
      source: '',
    })
  })
})

describe('with the native verification', () => {
  const shortUrl = 'https://sign/x?url=https%3A%2F%2Fback'

  function answerWith(text: string) {
    vi.mocked(faceVerification).mockReturnValue({
      startH5FaceVerify({ h5thirdurl }, _onReturnPage, onAnswer) {
        expect(h5thirdurl).toBe('https://back')
        onAnswer(text)
      },
      destroyH5Activity: () => note('closed'),
    })
  }

  test.each<[FaceVerificationAnswer, unknown[]]>([
    [{ code: 0, navigateBackDelta: 3 }, [SUBMIT, 'backFaceData', 3, 'closed']],
    [{ navigateBackDelta: 7777 }, [SUBMIT, 'auditBackFaceData', 'closed']],
    [{ navigateBackDelta: 8888, sendType: 'imInput' }, [END, 'inquiryEnd', 'closed']],
    [{ code: 1, navigateBackDelta: 8888 }, [FAILED, 'closed']],
  ])('%j', async (answer, expected) => {
    answerWith(JSON.stringify({ ...signed, ...answer }))
    await openFaceRecognition({ shortUrl }, onTop)
    await vi.runAllTimersAsync()
    expect(happened).toEqual(expected)
  })

  test('type 1 opens the signing page all the same; without an address nothing opens', async () => {
    answerWith('')
    vi.mocked(openPage).mockReturnValue(true)
    expect(await openFaceRecognition({ type: '1', shortUrl, tradeId: 't&1' }, onTop)).toBe(true)
    expect(await openFaceRecognition({ type: 1 }, onTop)).toBe(false)
    expect(vi.mocked(openPage).mock.calls.map(([address = '']) => parseAddress(address).query)).toEqual([
      { url: shortUrl, prescriptionId: '', tradeId: 't&1', sendType: '', source: '' },
    ])
  })
})
