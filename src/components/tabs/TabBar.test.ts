import { mount } from '@vue/test-utils'
import { createPinia, setActivePinia } from 'pinia'
import { beforeEach, expect, test, vi } from 'vitest'
import { request } from '@/common/server/httpClient'
import { setBadgeNumber } from '@/platform/push'
import { switchTab } from '@/runtime/navigation'
import { useStore } from '@/store/central'
import { useTabBadges } from '@/store/tabBadges'
import DataTabBar from './DataTabBar.vue'
import TabBar from './TabBar.vue'

vi.mock('@/common/server/httpClient')
vi.mock('@/platform/push')
vi.mock('@/runtime/navigation')

let replies: Record<string, object>

beforeEach(() => {
  vi.clearAllMocks()
  setActivePinia(createPinia())
  useStore().setToken('token')
  replies = {
    '/im/get-unread': { success: true, unReadTotal: 3, unReadMessageTotal: 5 },
    '/team/stats': { success: true, transferApply: 2 },
    '/user/current-get': { success: true, data: { userReception: { showHpoct: true } } },
  }
  vi.mocked(request).mockImplementation(async (path) => replies[path] as never)
})

test('shows the badge and the dots; after failures only the patient dot goes out', async () => {
  const bar = mount(TabBar)
  const signals = () =>
    bar.findAll('button').map((tab) => tab.text() + (tab.find('.dot').exists() ? '•' : ''))
  await expect.poll(signals).toEqual(['主页•', '患者•', '消息8', '我的•'])
  expect(setBadgeNumber).toHaveBeenCalledWith(8)

  replies = { '/im/get-unread': { success: false }, '/team/stats': { success: false } }
  await Promise.all([useTabBadges().getUnRead(), useTabBadges().getStats()])
  expect(signals()).toEqual(['主页•', '患者', '消息8', '我的•'])
})

test('asks for the chosen range, and drops the reply that a newer one overtook', async () => {
  useStore().SET_IM_LIST_RANGE_CONFIG({ imRange: 2, patientRange: 1, version: 0 })
  let answer = (_reply: never) => {}
  vi.mocked(request).mockReturnValueOnce(new Promise((resolve) => (answer = resolve)))
  const signals = useTabBadges()
  const first = signals.getUnRead()
  await signals.getUnRead()
  answer({ success: true, unReadTotal: 99 } as never)
  await first
  expect(signals.unReadCount).toBe(8)
  // This call is repeated every few seconds, so no other call goes with it.
  const call = ['/im/get-unread', { allTeam: false, patientMsgUnRead: true }, { showError: false }]
  expect(vi.mocked(request).mock.calls).toEqual([call, call])
})

test('a reply counts although a newer one is still out', async () => {
  const signals = useTabBadges()
  const first = signals.getUnRead()
  vi.mocked(request).mockReturnValueOnce(new Promise(() => {}))
  void signals.getUnRead()
  await first
  expect(signals.unReadCount).toBe(8)
})

test('a sign-out takes the number off the app’s icon', () => {
  const store = useStore()
  store.login({ data: { id: 'doctor' }, token: 'token' })
  useTabBadges()
  store.logout()
  expect(setBadgeNumber).toHaveBeenLastCalledWith(0)
})

test('every tap switches tab, and only "消息" is reported', async () => {
  const bar = mount(TabBar)
  for (const tab of bar.findAll('button')) await tab.trigger('click')
  expect(switchTab).toHaveBeenCalledTimes(4)
  expect(bar.emitted('getChange')).toEqual([[2]])

  await mount(DataTabBar).findAll('button')[1]?.trigger('click')
  expect(switchTab).toHaveBeenLastCalledWith('/pages/dataManage/user')
})
