import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import { request } from '@/common/server/httpClient'
import { download } from '@/platform/download'
import { openPage } from '@/runtime/navigation'
import { onTestPage } from '@/runtime/testPage'
import { msg } from '@/runtime/toast'
import { usePatientsStore } from '@/store/patients'
import { rotated } from './rotation'
import { usePreviewImage } from './usePreviewImage'
import './PreviewImage.vue'

vi.mock('@/common/server/httpClient')
vi.mock('@/platform/download')
vi.mock('@/runtime/navigation')
vi.mock('@/runtime/toast')

const TURN = 'x-oss-process=image/resize,w_1000/rotate,'
const pictures = (count: number) => Array.from({ length: count }, (_, at) => `https://oss.test/${at}.jpg`)
const button = (name: string) => document.querySelector<HTMLElement>(`[aria-label="${name}"]`)
const codes = (...texts: string[]) =>
  ({ success: true, data: { codeResults: texts.map((data) => ({ data })) } }) as never

async function settle() {
  await vi.dynamicImportSettled()
  await flushPromises()
  // The carousel moves two frames after it is told to.
  for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
}

async function tap(name: string) {
  button(name)?.click()
  await settle()
}

let unmount = () => {}
afterEach(() => {
  unmount()
  vi.resetAllMocks()
})

async function opened(
  list: string[],
  target: string | number,
  options?: Parameters<typeof usePreviewImage>[0],
) {
  const { result: preview, ...page } = onTestPage(() => usePreviewImage(options))
  unmount = page.unmount
  preview.open(list, target)
  await settle()
  return preview
}

it.each([
  ['a.jpg', 'right', `a.jpg?${TURN}90`],
  ['a.jpg', 'left', `a.jpg?${TURN}270`],
  [`a.jpg?${TURN}270`, 'right', `a.jpg?${TURN}0`],
  ['a.jpg?sign=1&x-oss-process=image/resize,w_300', 'right', `a.jpg?sign=1&${TURN}90`],
] as const)('turns %s to the %s', (address, direction, expected) => {
  expect(rotated(address, direction)).toBe(expected)
})

it('steps without wrapping, and asks for more five before the end', async () => {
  vi.mocked(request).mockResolvedValue(codes())
  const onNext = vi.fn()
  await opened(pictures(7), 1, { next_page: true, onNext })
  expect(usePatientsStore().imageShow).toBe(true)
  expect(request).not.toHaveBeenCalled()
  for (let step = 0; step < 6; step++) await tap('下一张')
  expect(document.body.textContent).toContain('7/7')
  expect(onNext).toHaveBeenCalledOnce()
  await tap('关闭预览')
  expect(button('图片预览')).toBeNull()
  expect(usePatientsStore().imageShow).toBe(false)
})

it('shows an unlisted address alone', async () => {
  vi.spyOn(console, 'warn').mockReturnValue()
  await opened(pictures(3), 'https://oss.test/other.jpg')
  expect([button('上一张'), button('下一张')]).toEqual([null, null])
  expect(document.querySelector('img')?.src).toBe('https://oss.test/other.jpg')
})

it('offers only the link of the picture that is shown', async () => {
  let answerLate!: (reply: never) => void
  vi.mocked(request)
    .mockReturnValueOnce(new Promise((resolve) => (answerLate = resolve)))
    .mockResolvedValueOnce(codes('https://b.test/?a=1&b=2'))
  const preview = await opened(pictures(3), 0)
  await tap('下一张')
  await tap('下一张')
  answerLate(codes('https://late.test'))
  await settle()
  await tap('二维码')
  expect(openPage).toHaveBeenCalledWith(`/pages/webview?src=${encodeURIComponent('https://b.test/?a=1&b=2')}`)

  preview.open(pictures(3), 0)
  await settle()
  expect(button('二维码')).toBeNull()
})

it('saves the picture as it was turned, also after reopening', async () => {
  vi.mocked(download).mockRejectedValue(new Error())
  const list = pictures(1)
  const preview = await opened(list, 0)
  await tap('向右旋转')
  preview.close()
  preview.open(list, 0)
  await settle()
  await tap('保存')
  expect(download).toHaveBeenCalledWith(`${list[0]}?${TURN}90`, expect.anything())
  expect(msg).toHaveBeenCalledWith('图片下载失败', 1000)
})

it.each([true, false])('offers to save a picture, also by a long press: %s', async (saveBtn) => {
  await opened(pictures(1), 0, { saveBtn })
  vi.useFakeTimers()
  document
    .querySelector('img')
    ?.dispatchEvent(new PointerEvent('pointerdown', { isPrimary: true, bubbles: true }))
  vi.advanceTimersByTime(1000)
  vi.useRealTimers()
  await settle()
  expect([!!button('保存'), document.body.textContent.includes('保存图片')]).toEqual([saveBtn, saveBtn])
})
