import { expect, test, vi } from 'vitest'
import { watch } from 'vue'
import {
  currentPages,
  goBack,
  openPage,
  relaunch,
  requestBack,
  startNavigation,
  switchTab,
} from './navigation'
import { toast } from './toast'

const routes = () => currentPages().map(({ route }) => route)

await startNavigation({
  home: '/tab/home',
  settings: (route) => ({ tab: route.startsWith('tab/'), root: route === 'root' }),
  load: (route) => (route === 'hanging' ? new Promise(() => {}) : Promise.resolve({ default: {} })),
  beforeEach({ route }) {
    if (route === 'forbidden') void relaunch('/tab/home')
    return route !== 'forbidden'
  },
  afterEach() {},
})

test('a double tap opens one page', async () => {
  await Promise.all([relaunch('/tab/home'), openPage('/a'), openPage('/a')])
  expect(routes()).toEqual(['tab/home', 'a'])
})

test('of quick changes the last one holds, also when it repeats an earlier one', async () => {
  await Promise.all([switchTab('/tab/a'), switchTab('/tab/b'), switchTab('/tab/a')])
  expect(routes()).toEqual(['tab/a'])
})

test("the guard's detour takes the place of the change that it drops", async () => {
  expect(await relaunch('/forbidden')).toBe(false)
  await vi.waitFor(() => expect(routes()).toEqual(['tab/home']))
})

test('a page that closes on being uncovered is not taken for a double tap', async () => {
  await Promise.all([relaunch('/tab/home'), openPage('/a'), openPage('/b')])
  watch(currentPages, () => goBack(), { once: true })
  await goBack()
  await vi.waitFor(() => expect(routes()).toEqual(['tab/home']))
})

test('a page whose script never comes does not block the way back for good', async () => {
  await relaunch('/tab/home')
  await openPage('/a')
  vi.useFakeTimers()
  const changes = Promise.all([openPage('/hanging'), goBack()])
  await vi.advanceTimersByTimeAsync(20_000)
  expect(await changes).toEqual([false, true])
  expect(toast.value?.text).toContain('页面加载失败')
  vi.useRealTimers()
})

test.each([
  [['/tab/home'], false, ['tab/home']],
  [['/root'], false, ['root']],
  [['/a', '/root'], true, ['a']],
  [['/a'], true, ['tab/home']],
])('the back key on %j stays in the app: %s', async ([first, second], stays, left) => {
  await Promise.all([relaunch(first), openPage(second)])
  expect(requestBack()).toBe(stays)
  await vi.waitFor(() => expect(routes()).toEqual(left))
})
