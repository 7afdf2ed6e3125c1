import { beforeEach, expect, test, vi } from 'vitest'
import { currentDialog } from '@/runtime/dialog'
import { write } from '../server/write'
import { wxPay } from './payment'

vi.mock('../server/write')

const handlers = { success: vi.fn(), fail: vi.fn(), complete: vi.fn() }
beforeEach(() => void vi.resetAllMocks())

test('without an order nothing is sent', async () => {
  await wxPay({ orderNo: '', orderNos: [], ...handlers })
  expect(write).not.toHaveBeenCalled()
})

test("a refused order shows the server's message and fails", async () => {
  const reply = { success: false as const, message: '订单已关闭' }
  vi.mocked(write).mockResolvedValue(reply)
  await wxPay({ orderNo: '1', ...handlers })
  expect(currentDialog.value?.modal).toMatchObject({ content: '订单已关闭', confirmText: '知道了' })
  expect(handlers.fail).toHaveBeenCalledExactlyOnceWith(reply)
})

test('a phone that cannot pay never reports success', async () => {
  vi.mocked(write).mockResolvedValue({ success: true, data: {} })
  await wxPay({ orderNos: ['1', '2'], ...handlers })
  expect(Object.values(handlers).map((handler) => handler.mock.calls.length)).toEqual([0, 1, 1])
})
