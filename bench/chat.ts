import type { Page } from '@playwright/test'
import { PATIENT } from '../sandbox/seed/patients'
import { roomId } from '../sandbox/seed/rooms'
import { TEAM } from '../sandbox/seed/teams'
import { close, open } from './probes'

const ARRIVALS = 60

const message = (index: number) => ({
  id: `bench-${index}`,
  imChatRoomId: roomId(TEAM.main, PATIENT.stomach),
  msgType: 'Text',
  messageScene: 'SendMessage',
  senderRole: 'User',
  senderName: '石决明',
  content: `第${index}条：今天感觉还可以，体温正常。`,
  createTimestamps: index * 60_000,
})

/** Opens a room that has loaded so many messages, and measures something in it. */
async function inRoomOf<Result>(page: Page, loaded: number, measure: () => Promise<Result>) {
  const list = Array.from({ length: loaded }, (_, index) => message(index))
  // Gives the made-up messages to the chat's first load only. The chat that was open before may still ask for new
  // messages.
  await page.route('**/im-message/list', (route) =>
    route.request().postDataJSON().query.direction === 'loe'
      ? route.fulfill({ json: { success: true, list } })
      : route.fallback(),
  )
  await page.evaluate(`localStorage.setItem('search_im_step1-guide', '"true"')`)
  await open(page, `/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.stomach}`)
  await page.getByText(`第${loaded - 1}条`).waitFor()
  // Waits until the list has stopped moving at its end.
  await page.waitForTimeout(1000)
  await page.unroute('**/im-message/list')
  const result = await measure()
  await close(page)
  return result
}

// Hands messages to the app's socket, which shows itself when it sends its next keep-alive. Each message is timed until
// the page has been laid out with it. Waiting for the next frame would only measure the screen's refresh rate.
const deliver = (messages: object[]) => `(async () => {
  const send = WebSocket.prototype.send
  const socket = await new Promise((resolve) => (WebSocket.prototype.send = function () { resolve(this) }))
  WebSocket.prototype.send = send
  const times = []
  for (const data of ${JSON.stringify(messages)}) {
    const started = performance.now()
    socket.onmessage({ data: JSON.stringify({ type: 'MESSAGE_RECEIVED', data }) })
    for (let turn = 0; turn < 10; turn++) await null
    document.getElementById('toBottom' + data.id).offsetHeight
    times.push(performance.now() - started)
    for (let frame = 0; frame < 3; frame++) await new Promise(requestAnimationFrame)
  }
  return times.sort((a, b) => a - b)[times.length >> 1] * 1000
})()`

/** The microseconds that an arriving message takes, among few loaded messages and among many. */
export async function arrivals(page: Page) {
  const among = (loaded: number) =>
    inRoomOf(page, loaded, () =>
      page.evaluate<number>(deliver(Array.from({ length: ARRIVALS }, (_, index) => message(loaded + index)))),
    )
  return { few: await among(50), many: await among(5000) }
}

// Each key press is timed until the page has been laid out with its letter.
const TYPE = `(async () => {
  const times = []
  for (let count = 0; count < 200; count++) {
    const started = performance.now()
    document.execCommand('insertText', false, '好')
    for (let turn = 0; turn < 10; turn++) await null
    document.activeElement.offsetHeight
    times.push(performance.now() - started)
    await new Promise(requestAnimationFrame)
  }
  return times.sort((a, b) => a - b)[times.length >> 1] * 1000
})()`

/** The microseconds that a key press in the input box takes, among few loaded messages and among many. */
export async function keyPresses(page: Page) {
  const among = (loaded: number) =>
    inRoomOf(page, loaded, async () => {
      await page.getByLabel('消息内容').fill('')
      return page.evaluate<number>(TYPE)
    })
  return { few: await among(50), many: await among(5000) }
}
