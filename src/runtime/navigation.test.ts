import { expect, test, vi } from 'vitest'
import {
  closePage,
  currentPages,
  goBack,
  mayLeaveAll,
  openPage,
  relaunch,
  requestBack,
  startNavigation,
  topPage,
} from './navigation'

const routes = () => currentPages().map(({ route }) => route)

await startNavigation({
  home: '/tab/home',
  firstScreen: () => '/tab/home',
  owner: () => undefined,
  settings: (route) => ({ tab: route.startsWith('tab/'), root: route === 'root' }),
  load: (route) => (route === 'hanging' ? new Promise(() => {}) : Promise.resolve({ default: {} })),
  refusesLink: () => false,
  resolveLink: (to) => to,
  beforeEach({ route }) {
    if (route === 'forbidden') void relaunch('/tab/home')
    return route !== 'forbidden'
  },
  afterEach() {},
  isBarrier: ({ route }) => route === 'barrier',
  pending: {},
})

test('a redirect by the guard replaces the change of page that it refuses', () => {
  expect(relaunch('/forbidden')).toBe(false)
  expect(routes()).toEqual(['tab/home'])
})

test('a page whose script does not come says so after a while, and holds up no other', async () => {
  vi.useFakeTimers()
  openPage('/hanging')
  const hanging = topPage()
  openPage('/a')
  expect(routes()).toEqual(['tab/home', 'hanging', 'a'])
  expect(hanging?.failed).toBe(false)
  await vi.advanceTimersByTimeAsync(20_000)
  expect(hanging?.failed).toBe(true)
  vi.useRealTimers()
})

test('a value that an address gives as "null" or "undefined" is absent', () => {
  openPage('/a?id=1&teamId=null&source=undefined&name=')
  expect(topPage()?.query).toEqual({ id: '1', name: '' })
})

test('a page closes wherever it lies, with those that it names below it', () => {
  relaunch('/tab/home')
  for (const address of ['/a', '/b', '/c', '/d']) openPage(address)
  closePage(currentPages()[3], 2)
  expect(routes()).toEqual(['tab/home', 'a', 'd'])
  goBack(7)
  expect(routes()).toEqual(['tab/home'])
})

test('before a link takes the pages away, each with edits is shown and asks', async () => {
  relaunch('/tab/home')
  for (const address of ['/a', '/b', '/c']) openPage(address)
  const asked: string[] = []
  const answers = { a: true, b: false }
  for (const page of currentPages().slice(1, 3)) {
    const ask = async () => {
      asked.push(topPage()?.route ?? '')
      return answers[page.route as 'a' | 'b']
    }
    page.guards.push({ isEdited: () => true, ask })
  }
  expect(await mayLeaveAll()).toBe(false)
  answers.b = true
  expect(await mayLeaveAll()).toBe(true)
  expect(asked).toEqual(['b', 'b', 'a'])
})

test.each([
  [['/tab/home'], false, ['tab/home']],
  [['/root'], false, ['root']],
  [['/a', '/root'], true, ['a']],
  [['/a'], true, ['tab/home']],
])('the back key on %j stays in the app: %s', ([first, second], stays, left) => {
  relaunch(first)
  openPage(second)
  expect(requestBack()).toBe(stays)
  expect(routes()).toEqual(left)
})
