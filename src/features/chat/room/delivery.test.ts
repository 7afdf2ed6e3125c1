import { flushPromises } from '@vue/test-utils'
import { beforeEach, expect, test, vi } from 'vitest'
import { effectScope } from 'vue'
import { request } from '@/common/httpClient'
import type { ImMessage, OutgoingMessage } from '../api'
import { useMessageWindow } from './useMessageWindow'
import { useSending } from './useSending'

vi.mock('@/common/httpClient')

let calls: { path: string; body: { messageCode?: string; query?: object }; answer(reply: object): void }[]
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
const text = (content: string): OutgoingMessage => ({ msgType: 'Text', content })

const sendingTo = (onStored = vi.fn()) =>
  useSending(() => ({ id: 'room', teamId: 'team' }), { onStored, catchUp: vi.fn() })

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
  messages.withdraw('2')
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
  expect(calls.at(-1)?.body.query).toMatchObject({ direction: 'gt', lastId: '1' })
  await answer({ ...rows(2, 3), lastSize: 2 })
  await answer(rows(4, 5))
  expect(listed()).toBe('1,2,3,4,5')
})

test('only the same content, until the server has it, is sent under the same code', async () => {
  const { send } = sendingTo()
  void send(text('甲'))
  const results: boolean[] = []
  for (const [content, success] of [
    ['甲', false],
    ['乙', true],
    ['甲', true],
    ['甲', true],
  ] as const) {
    void send(text(content)).then((result) => results.push(result))
    await answer({ success })
  }
  const codes = calls.map(({ body }) => body.messageCode)
  expect(codes.map((code) => codes.indexOf(code))).toEqual([0, 0, 2, 0, 4])
  expect(results).toEqual([false, true, true, true])
})

test('the echo of a send counts when its reply is lost', async () => {
  const { send, confirm, onAccepted } = sendingTo()
  const accepted = vi.fn()
  onAccepted(accepted)
  const sent = send(text('甲'))
  confirm({ id: '1', messageCode: calls[0]?.body.messageCode })
  await answer({ success: false })
  expect(await sent).toBe(true)
  expect(accepted).toHaveBeenCalledOnce()
})

test('a quote takes its own road and waits for the socket', async () => {
  const onStored = vi.fn()
  const { send } = sendingTo(onStored)
  void send({ ...text('甲'), reply: true, replyId: '7', msgExtData: { text: '乙' } })
  await answer({ success: true, data: [at(8)] })
  expect(calls).toMatchObject([
    { path: '/im-message/reference/', body: { messageId: '7', msgExtData: { text: '' } } },
  ])
  expect(onStored).not.toHaveBeenCalled()
})
