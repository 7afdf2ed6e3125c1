import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { request } from '@/common/server/httpClient'
import type { ImMessage } from '../api'
import { useMessageWindow } from './useMessageWindow'

vi.mock('@/common/server/httpClient')

let calls: { path: string; body: { query?: object }; answer(reply: object): void }[]
beforeEach(() => {
  calls = []
  vi.mocked(request).mockImplementation(
    (path, body) =>
      new Promise((answer) => calls.push({ path, body: body as object, answer: answer as never })) as never,
  )
})

async function answer(reply: object) {
  calls.at(-1)?.answer(reply)
  await flushPromises()
}

const at = (time: number): ImMessage => ({
  id: String(time),
  createTimestamps: time,
  messageScene: 'SendMessage',
})
const rows = (...times: number[]) => ({ success: true, list: times.map(at), lastSize: 0 })

function openWindow() {
  const messages = effectScope().run(() => useMessageWindow(() => 'room')) as ReturnType<
    typeof useMessageWindow
  >
  void messages.open()
  return { messages, listed: () => messages.rows.map(({ id }) => id).join() }
}

test('a late list neither drops what arrived meanwhile nor brings back what was withdrawn', async () => {
  const { messages, listed } = openWindow()
  messages.receive(at(3), 'socket')
  messages.remove(['2'])
  await answer(rows(1, 2))
  expect(listed()).toBe('1,3')
})

test('an own message sent while the socket was down does not hide the gap before it', async () => {
  const { messages, listed } = openWindow()
  await answer(rows(1))
  messages.receive(at(3), 'reply')
  void messages.catchUp()
  await answer({ success: false })
  messages.receive(at(5), 'socket')
  await answer({ ...rows(5, 4, 3), total: { total_page: 2 } })
  await answer(rows(5, 4, 3, 2, 1))
  expect(listed()).toBe('1,2,3,4,5')
})
