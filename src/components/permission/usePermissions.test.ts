import { flushPromises } from '@vue/test-utils'
import { afterEach, expect, it, vi } from 'vitest'
import type { PermissionAnswer, PermissionKey } from '@/platform/permissions'
import { supplyProvider } from '@/platform/providers'
import { showModal } from '@/runtime/dialog'
import { goBack } from '@/runtime/navigation'
import { onTestPage } from '@/runtime/testPage'
import { msg } from '@/runtime/toast'
import { usePermissions } from './usePermissions'
import './OxAuthpup.vue'

vi.mock('@/runtime/dialog')
vi.mock('@/runtime/navigation')
vi.mock('@/runtime/toast')

let unmount = () => {}
afterEach(() => {
  unmount()
  vi.resetAllMocks()
  vi.useRealTimers()
})

function phone(answer: PermissionAnswer, userAgent = 'Android 14; Pixel)') {
  vi.spyOn(navigator, 'userAgent', 'get').mockReturnValue(userAgent)
  const held = new Set<PermissionKey>()
  const cards: (string | null | undefined)[] = []
  const openSettings = vi.fn(async () => {})
  supplyProvider('permissions', {
    check: async (key) => held.has(key),
    async request(key) {
      cards.push(document.querySelector('h2')?.textContent)
      if (answer === 'granted') held.add(key)
      return answer
    },
    openSettings,
  })
  const { result: permissions, ...page } = onTestPage(usePermissions)
  unmount = page.unmount
  return { cards, openSettings, permissions }
}

it('explains camera, then storage, while the system asks; the next tap goes on', async () => {
  const { permissions, cards } = phone('granted')
  expect(await permissions.forPictures()).toBe(false)
  expect(cards).toEqual(['TAVIO对相机/摄像头权限申请说明', 'TAVIO对存储空间/照片权限申请说明'])
  expect(document.body.textContent).toBe('')
  expect(await permissions.forPictures()).toBe(true)
})

it('stops at a refusal and leaves the card until it is tapped', async () => {
  const { permissions, cards } = phone('denied')
  await permissions.forPictures()
  expect(cards).toHaveLength(1)
  document.querySelector('h2')?.click()
  await flushPromises()
  expect(document.body.textContent).toBe('')
})

it('points to the settings centre on every third 取消', async () => {
  const { permissions } = phone('blocked')
  vi.mocked(showModal).mockResolvedValue(false)
  const toasts = []
  for (let turn = 0; turn < 6; turn++) {
    await permissions.ask('CAMERA')
    toasts.push(vi.mocked(msg).mock.calls.length)
  }
  expect(toasts).toEqual([0, 0, 1, 1, 1, 2])
})

it('leaves the page 800 ms after 去设置 when asked to', async () => {
  vi.useFakeTimers()
  const { permissions, openSettings } = phone('blocked')
  vi.mocked(showModal).mockResolvedValue(true)
  await permissions.ask('RECORD_AUDIO', { back: true })
  expect(openSettings).toHaveBeenCalledOnce()
  expect(goBack).not.toHaveBeenCalled()
  vi.advanceTimersByTime(800)
  expect(goBack).toHaveBeenCalledOnce()
})

it('on iOS only offers the settings', async () => {
  const { permissions, cards } = phone('granted', 'iPhone; CPU iPhone OS 17_0')
  expect(await permissions.ask('RECORD_AUDIO', { back: true })).toBe(false)
  expect(showModal).toHaveBeenCalledOnce()
  expect(cards).toEqual([])
  expect(await permissions.forPictures()).toBe(true)
})
