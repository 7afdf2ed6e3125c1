import { postMessage } from '../../sandbox/chat/post'
import { INQUIRY } from '../../sandbox/seed/inquiries'
import { PATIENT } from '../../sandbox/seed/patients'
import { roomOf } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import { userOf } from '../../sandbox/seed/users'
import type { Sandbox } from '../../sandbox/server'
import { connectionsIn, isWatching } from '../../sandbox/socket'
import { unreadIn } from '../../sandbox/unread'
import { endApp, setHidden, type App } from '../support/app'
import { answer, button } from '../support/buttons'
import { openChat, scrollByHand, scrollUntil } from '../support/chat'
import { expect, test } from '../support/journey'

const ROOM = { teamId: TEAM.main, patientId: PATIENT.stomach }
const CHAT = `/pages/inquiry/index?team_id=${ROOM.teamId}&patient_id=${ROOM.patientId}`
const CONTACTS = 'pages/contact'

/** The first message that is unread on the server, and how many more there are. */
function unread({ world }: Sandbox, { teamId, patientId }: { teamId: string; patientId?: string } = ROOM) {
  const left = unreadIn({ world, user: userOf(world, 'doctor') }, roomOf(world, teamId, patientId))
  return left[0] && `${left[0].content?.split('<')[0]} +${left.length - 1}`
}

const isWatched = ({ world }: Sandbox) =>
  isWatching(world, 'doctor', roomOf(world, ROOM.teamId, ROOM.patientId).id)

/** Opens the chat on top of the contacts. The server then marks arriving messages as read. */
async function watchChat(app: App, sandbox: Sandbox) {
  await app.open(`/${CONTACTS}`, { storage: { 'search_im_step1-guide': 'true' } })
  await app.visit(CHAT)
  await expect(app.screen.getByRole('log').getByRole('article').first()).toBeVisible()
  await expect.poll(() => isWatched(sandbox)).toBe(true)
}

/** Reconnects the socket three times. By then, the server has received what the app sent after the first time. */
async function renewLine({ page }: App, { world }: Sandbox) {
  for (let times = 0; times < 3; times++) {
    const [old] = connectionsIn(world)
    await page.evaluate(() => dispatchEvent(new Event('online')))
    const isNew = (each: { keepAlives: number }) => each !== old && each.keepAlives > 0
    await expect.poll(() => connectionsIn(world).some(isNew)).toBe(true)
  }
}

/**
 * Waits until the open chat has polled so often for new messages. Each poll starts some time after the last reply, so
 * all earlier calls have reached the server by the end.
 */
async function letLook({ page }: App, sandbox: Sandbox, times: number) {
  const asked = () => sandbox.received('/im-message/list').length
  const enough = asked() + times
  await expect(async () => {
    await page.clock.fastForward(10_000)
    expect(asked()).toBeGreaterThanOrEqual(enough)
  }).toPass({ intervals: [500] })
}

const patientWrites = ({ world }: Sandbox, ...texts: string[]) =>
  texts.map((content) => postMessage(world, ROOM, { from: 'patient', msgType: 'Text', content }))
const colleagueWrites = ({ world }: Sandbox, content: string) =>
  postMessage(world, ROOM, { from: 'member', msgType: 'Text', content })

function sendPhotos(sandbox: Sandbox, count: number) {
  for (let sent = 0; sent < count; sent++) sandbox.control('patientSendsPicture', { patient: ROOM.patientId })
}

const SIX = [
  '昨天晚上大便里有血',
  '颜色发黑',
  '肚子不疼',
  '体温正常',
  '药还在吃',
  '下周二复查需要空腹吗？',
].map((text) => `${text}<br/>医生您看到了请回我一下，<br/>我一直在等。`)

const UNREAD: [what: string, write: (sandbox: Sandbox) => unknown, left: string][] = [
  ['six texts', (sandbox) => patientWrites(sandbox, ...SIX), '昨天晚上大便里有血 +5'],
  [
    'a text and five photos',
    (sandbox) => {
      patientWrites(sandbox, '吐血了')
      for (let count = 1; count <= 5; count++)
        sandbox.control('patientSendsPicture', { patient: ROOM.patientId })
    },
    '吐血了 +5',
  ],
  [
    "six texts around a colleague's answer",
    (sandbox) => {
      patientWrites(sandbox, ...SIX.slice(0, 3))
      colleagueWrites(sandbox, '我问一下主任')
      patientWrites(sandbox, ...SIX.slice(3))
    },
    '昨天晚上大便里有血 +6',
  ],
]

for (const [what, write, left] of UNREAD) {
  test(`of ${what}, those above the screen stay unread until they have been on it`, async ({
    app,
    screen,
    sandbox,
  }) => {
    write(sandbox)
    const first = left.split(' ')[0] ?? ''
    await app.open(`/${CONTACTS}`, { storage: { 'search_im_step1-guide': 'true' } })
    await app.visit(CHAT)
    const log = screen.getByRole('log')
    const pill = screen.getByRole('button', { name: '查看未读消息' })
    await expect(pill).toBeVisible()
    await expect(log.getByText(first)).not.toBeInViewport()
    await expect.poll(() => unread(sandbox)).toBe(left)

    // The older messages stay unread when new ones arrive, and when the doctor leaves and returns.
    patientWrites(sandbox, '还有点头晕')
    const more = left.replace(/\d+$/, (count) => String(Number(count) + 1))
    await expect.poll(() => unread(sandbox)).toBe(more)
    await app.back()
    await app.expectRoute(CONTACTS)
    await expect.poll(() => unread(sandbox)).toBe(more)

    await app.visit(CHAT)
    await pill.click()
    await expect(log.getByText(first)).toBeInViewport()
    await scrollUntil(log, log.getByText('还有点头晕'), 'down')
    await expect.poll(() => unread(sandbox)).toBeUndefined()
    await expect(pill).toBeHidden()
  })
}

for (const [what, fault] of [
  ['the server refuses', 'failNext'],
  ['never reaches the server', 'holdNext'],
] as const) {
  test(`a count of unread messages that ${what} is sent again after a restart`, async ({ app, sandbox }) => {
    patientWrites(sandbox, ...SIX)
    sandbox.control(fault, { path: '/im/chat-room/updateUnread' })
    await openChat(app, sandbox, { patient: ROOM.patientId })
    await expect.poll(() => sandbox.received('/im/chat-room/updateUnread').length).toBeGreaterThan(0)
    await app.restart()
    await expect.poll(() => unread(sandbox)).toBe('昨天晚上大便里有血 +5')
  })
}

test('what fits on the screen is read at once, also by whoever leaves after half a second', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(`/${CONTACTS}`, { storage: { 'search_im_step1-guide': 'true' } })
  for (const texts of [['明天几点来？'], ['您好', '我是小王', '药吃完了', '还要开吗？']]) {
    patientWrites(sandbox, ...texts)
    await app.visit(CHAT)
    await expect(screen.getByRole('log').getByText(texts.at(-1) ?? '')).toBeInViewport()
    await page.evaluate(() => new Promise((glanced) => setTimeout(glanced, 500)))
    await app.back()
    await app.expectRoute(CONTACTS)
    await expect.poll(() => sandbox.received('/im-message/list').length).toBeGreaterThan(0)
    expect(unread(sandbox)).toBeUndefined()
  }
})

test('the server is told of each reading, also after a refusal, and though only a colleague has written', async ({
  app,
  page,
  sandbox,
}) => {
  const marked = () => sandbox.received('/im-message/mark-read').length
  await page.clock.install()
  sandbox.control('failNext', { path: '/im-message/mark-read' })
  patientWrites(sandbox, '明天几点来？')
  const log = await openChat(app, sandbox, { patient: ROOM.patientId })
  await expect.poll(marked).toBeGreaterThan(0)
  await page.clock.fastForward(10_000)
  await expect.poll(marked).toBeGreaterThan(1)
  await expect.poll(() => isWatched(sandbox)).toBe(true)
  const before = marked()
  colleagueWrites(sandbox, '我来回复')
  await expect(log.getByText('我来回复')).toBeInViewport()
  await expect.poll(marked).toBeGreaterThan(before)
  // The server may count the notice of a withdrawal as unread, so the app marks it as read, too.
  const after = marked()
  sandbox.control('patientWithdraws', { patient: ROOM.patientId })
  await expect.poll(marked).toBeGreaterThan(after)
})

test('what the doctor has read on another phone stays read, though this one shows the chat', async ({
  app,
  page,
  sandbox,
}) => {
  await page.clock.install()
  patientWrites(sandbox, ...SIX)
  await openChat(app, sandbox, { patient: ROOM.patientId })
  await expect.poll(() => unread(sandbox)).toBe('昨天晚上大便里有血 +5')
  sandbox.control('setUnread', { room: roomOf(sandbox.world, ROOM.teamId, ROOM.patientId).id, count: 0 })
  await letLook(app, sandbox, 3)
  expect(unread(sandbox)).toBeUndefined()
})

test('what the doctor marks as unread on another phone stays so, though this one shows the chat', async ({
  app,
  page,
  sandbox,
}) => {
  await page.clock.install()
  await watchChat(app, sandbox)
  // After two polls, the phone has told the server that it shows all messages.
  await letLook(app, sandbox, 2)
  sandbox.control('setUnread', { room: roomOf(sandbox.world, ROOM.teamId, ROOM.patientId).id, count: 1 })
  const marked = unread(sandbox)
  await letLook(app, sandbox, 6)
  expect(unread(sandbox)).toBe(marked)
})

test('what comes just as the doctor goes back stays unread', async ({ app, screen, sandbox }) => {
  await watchChat(app, sandbox)
  const [last] = patientWrites(sandbox, '吐血了')
  await expect(screen.getByRole('log').getByText('吐血了')).toBeInViewport()
  await app.back()
  await app.expectRoute(CONTACTS)
  await expect.poll(() => unread(sandbox)).toBe('吐血了 +0')

  // Messages that are then read on another phone stay read.
  sandbox.control('setUnread', { room: last?.imChatRoomId, count: 0 })
  await renewLine(app, sandbox)
  expect(unread(sandbox)).toBeUndefined()
})

test('a message missed while disconnected is unread, though the chat is closed by then', async ({
  app,
  page,
  sandbox,
}) => {
  await watchChat(app, sandbox)
  sandbox.control('silenceSocket', {})
  const [message] = patientWrites(sandbox, '喘不上气')
  // The server still takes the chat for open, and marks the message as read.
  sandbox.control('setUnread', { room: message?.imChatRoomId, count: 0 })
  await app.back()
  await app.expectRoute(CONTACTS)
  await page.evaluate(() => dispatchEvent(new Event('online')))
  await expect.poll(() => unread(sandbox)).toBe('喘不上气 +0')
})

for (const [how, leave] of [
  ['minutes later', (app) => app.back().then(() => app.page.clock.fastForward('05:00'))],
  ['for the app’s next run', (app) => setHidden(app.page, true).then(() => endApp(app.page))],
] as [string, (app: App) => Promise<unknown>][]) {
  test(`a message missed while offline is unread, though the network is back only ${how}`, async ({
    app,
    page,
    sandbox,
  }) => {
    await page.clock.install()
    await watchChat(app, sandbox)
    await page.context().setOffline(true)
    patientWrites(sandbox, '喘不上气')
    await leave(app)
    // The server has taken the chat for open, and has marked the message as read.
    expect(unread(sandbox)).toBeUndefined()
    await page.context().setOffline(false)
    if (page.url() === 'about:blank') await app.restart()
    await expect.poll(() => unread(sandbox)).toBe('喘不上气 +0')
  })
}

test('a message missed during an unnoticed network failure is unread', async ({ app, page, sandbox }) => {
  await page.clock.install()
  await watchChat(app, sandbox)
  sandbox.control('silenceSocket', {})
  await page.route('**/api/**', (route) => route.abort())
  const [message] = patientWrites(sandbox, '喘不上气')
  // The server takes the chat for open, and marks the message as read.
  sandbox.control('setUnread', { room: message?.imChatRoomId, count: 0 })
  await app.back()
  await app.expectRoute(CONTACTS)
  await page.clock.fastForward('02:00')
  await page.unroute('**/api/**')
  // The phone tries again a minute after its last failure, which may be as late as the first of these jumps.
  await expect(async () => {
    await page.clock.fastForward('01:00')
    await expect.poll(() => unread(sandbox), { timeout: 1000 }).toBe('喘不上气 +0')
  }).toPass()
})

test('a message missed between two connections shows in the chat, though others came after it', async ({
  app,
  page,
  sandbox,
}) => {
  await watchChat(app, sandbox)
  await setHidden(page, true)
  sandbox.control('silenceSocket', {})
  patientWrites(sandbox, '吐血了')
  await renewLine(app, sandbox)
  patientWrites(sandbox, '站不起来了')
  const log = app.screen.getByRole('log')
  await expect(log.getByText('站不起来了')).toBeAttached()
  await renewLine(app, sandbox)
  expect(unread(sandbox)).toBe('吐血了 +1')
  await setHidden(page, false)
  await expect(log.getByText(/^(吐血|站不起来)了$/)).toHaveText(['吐血了', '站不起来了'])
})

test('a message missed between two connections stays unread, though others come after it', async ({
  app,
  sandbox,
}) => {
  await watchChat(app, sandbox)
  await app.back()
  await app.expectRoute(CONTACTS)
  await renewLine(app, sandbox)
  sandbox.control('silenceSocket', {})
  patientWrites(sandbox, '吐血了')
  await renewLine(app, sandbox)
  patientWrites(sandbox, '站不起来了')
  await renewLine(app, sandbox)
  expect(unread(sandbox)).toBe('吐血了 +1')
})

test('after a restart, new messages stay unread in a chat that was open when the app ended', async ({
  app,
  page,
  sandbox,
}) => {
  await app.open(CHAT, { storage: { 'search_im_step1-guide': 'true' } })
  await expect(app.screen.getByRole('log').getByRole('article').first()).toBeVisible()
  await expect.poll(() => isWatched(sandbox)).toBe(true)
  await page.context().setOffline(true)
  await setHidden(page, true)
  await endApp(page)
  await page.context().setOffline(false)
  sandbox.control('holdNext', { path: '/im-message/mark-read' })
  await app.restart()
  await renewLine(app, sandbox)
  patientWrites(sandbox, '晕倒了')
  sandbox.control('release')
  await renewLine(app, sandbox)
  expect(unread(sandbox)).toBe('晕倒了 +0')
})

test('what comes into a chat whose messages did not load is unread', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.clock.install()
  sandbox.control('failNext', { path: '/im-message/list', times: 99 })
  await app.open(CHAT, { storage: { 'search_im_step1-guide': 'true' } })
  await expect(screen.getByText('重新加载')).toBeVisible()
  // The first message doesn't reach the phone.
  sandbox.control('silenceSocket', {})
  patientWrites(sandbox, '喘不上气')
  await letLook(app, sandbox, 2)
  expect(unread(sandbox)).toBe('喘不上气 +0')
  await renewLine(app, sandbox)
  patientWrites(sandbox, '嘴唇发紫')
  await expect.poll(() => unread(sandbox)).toBe('喘不上气 +1')
})

test('what comes while a chat loads is unread, though the doctor goes back first', async ({
  app,
  page,
  sandbox,
}) => {
  await app.open(`/${CONTACTS}`, { storage: { 'search_im_step1-guide': 'true' } })
  // On a slow network, the server also gets a call late that the phone has given up.
  let arrive = () => {}
  const line = new Promise<void>((resolve) => (arrive = resolve))
  await page.route('**/im-message/list', async (call) => {
    await line
    const response = await call.fetch()
    await call.fulfill({ response })
  })
  await Promise.all([page.waitForRequest('**/im-message/list'), app.visit(CHAT)])
  await app.back()
  await app.expectRoute(CONTACTS)
  patientWrites(sandbox, '吐血了')
  arrive()
  await expect.poll(() => sandbox.received('/im/chat-room/updateUnread')).toHaveLength(1)
  expect(unread(sandbox)).toBe('吐血了 +0')
})

test('a refused read receipt is not sent again for messages that came after the chat was closed', async ({
  app,
  page,
  sandbox,
}) => {
  const marked = () => sandbox.received('/im-message/mark-read').length
  await page.clock.install()
  await app.open(`/${CONTACTS}`, { storage: { 'search_im_step1-guide': 'true' } })
  sandbox.control('failNext', { path: '/im-message/mark-read', times: 99 })
  await app.visit(CHAT)
  await expect.poll(marked).toBeGreaterThan(0)
  await app.back()
  await app.expectRoute(CONTACTS)
  await page.clock.fastForward('02:00')
  sandbox.control('clearFaults')
  patientWrites(sandbox, '吐血了')
  const before = marked()
  await renewLine(app, sandbox)
  expect(marked()).toBe(before)
  expect(unread(sandbox)).toBe('吐血了 +0')
})

test('a message stays unread in a chat that the doctor has left for the chat below it', async ({
  app,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  await scrollByHand(log, -400)
  await app.visit(CHAT)
  await expect.poll(() => isWatched(sandbox)).toBe(true)
  await app.back()
  await expect.poll(() => isWatched(sandbox)).toBe(false)
  patientWrites(sandbox, '吐血了')
  expect(unread(sandbox)).toBe('吐血了 +0')
})

test('“查看未读消息” leads to the first of 24 unread texts, and scrolling down reads them all', async ({
  app,
  screen,
  sandbox,
}) => {
  patientWrites(sandbox, ...Array.from({ length: 24 }, (_, index) => `留言${index + 1}。`))
  const log = await openChat(app, sandbox, { patient: ROOM.patientId })
  const pill = screen.getByRole('button', { name: '查看未读消息' })
  await expect.poll(() => unread(sandbox)).toBe('留言1。 +23')
  await pill.click()
  await expect(log.getByText('留言1。')).toBeInViewport()
  await expect.poll(() => unread(sandbox)).toMatch(/^留言([5-9]|1\d)。/)
  await expect(pill).toBeVisible()
  await scrollUntil(log, log.getByText('留言24。'), 'down')
  await expect.poll(() => unread(sandbox)).toBeUndefined()
  await expect(pill).toBeHidden()
})

test('a chat opened at an old message shows that one, and stays unread from the first new one on', async ({
  app,
  screen,
  sandbox,
}) => {
  const [found] = patientWrites(sandbox, '上次的CT报告', ...SIX)
  sandbox.control('setUnread', { room: found?.imChatRoomId, count: 0 })
  patientWrites(sandbox, ...Array.from({ length: 12 }, (_, index) => `第${index + 1}天，一切正常`))
  patientWrites(sandbox, '现在胸闷气短，嘴唇发紫，要不要打120')
  await app.open(`/${CONTACTS}`, { storage: { 'search_im_step1-guide': 'true' } })
  await app.visit(`${CHAT}&lastId=${found?.id}`)
  await expect(screen.getByText('上次的CT报告')).toBeInViewport()
  await expect(screen.getByRole('button', { name: '查看未读消息' })).toBeVisible()
  await app.back()
  await app.expectRoute(CONTACTS)
  await expect.poll(() => unread(sandbox)).toMatch(/^第\d+天，一切正常 \+\d+/)
})

const AROUND: [what: string, write: (sandbox: Sandbox) => unknown][] = [
  ['nothing', () => {}],
  ['five photos', (sandbox) => sendPhotos(sandbox, 5)],
]

for (const [what, write] of AROUND) {
  test(`a message with ${what} behind it is on the screen when the chat opens at it`, async ({
    app,
    sandbox,
  }) => {
    sendPhotos(sandbox, 6)
    const [found] = patientWrites(sandbox, '上次的CT报告')
    write(sandbox)
    const log = await openChat(app, sandbox, { patient: ROOM.patientId, lastId: found?.id })
    const row = log.locator('.located')
    await expect(row).toContainText('上次的CT报告')
    await expect(row).toBeInViewport({ ratio: 1 })
  })
}

test('of ten messages that came while the chat lay below, the first is still asked about before a signature', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const room = { teamId: TEAM.personal, patientId: PATIENT.bowel }
  const log = await openChat(app, sandbox, { team: room.teamId, patient: room.patientId })
  await app.visit(`/pages/patient/detail?patientId=${room.patientId}&teamId=${room.teamId}`)
  await app.expectRoute('pages/patient/detail')
  for (const content of [
    '我对洛哌丁胺过敏',
    ...Array.from({ length: 9 }, (_, index) => `留言${index + 1}。`),
  ])
    postMessage(sandbox.world, room, { from: 'patient', msgType: 'Text', content })
  // By its next keep-alive, the phone has received all ten messages.
  const keepAlives = () => connectionsIn(sandbox.world)[0]?.keepAlives ?? 0
  const before = keepAlives()
  await expect.poll(keepAlives).toBeGreaterThan(before)
  await app.back()
  await expect(log.getByText('留言9。')).toBeInViewport()
  const pill = screen.getByRole('button', { name: '查看未读消息' })
  await expect(pill).toBeVisible()
  await app.visit(`/pages/inquiry/add-prescription?patientId=${room.patientId}&tradeId=${INQUIRY.refused}`)
  await button(screen, '重新提交').click()
  await expect(page.getByRole('dialog', { name: /^患者的10条新消息/ })).toContainText('我对洛哌丁胺过敏')
  await answer(app, '取消')

  await app.back()
  await pill.click()
  // The last messages were on screen before, so all are read now.
  await expect.poll(() => unread(sandbox, room)).toBeUndefined()
  await expect(pill).toBeHidden()
})

test("a colleague's note stays unread until it has been on the screen", async ({ app, screen, sandbox }) => {
  const note = { msgType: 'Transfer', content: '@林知远 先别告诉他' } as const
  postMessage(sandbox.world, ROOM, { ...note, from: 'member', receiveUserList: [{ name: '林知远' }] })
  for (let count = 1; count <= 12; count++) colleagueWrites(sandbox, `记录${count}`)
  await openChat(app, sandbox, { patient: ROOM.patientId })
  await expect(screen.getByRole('button', { name: '查看未读消息' })).toBeVisible()
  await expect.poll(() => unread(sandbox)).toBe('@林知远 先别告诉他 +12')

  const doctors = { teamId: TEAM.caseStudy }
  for (let count = 1; count <= 12; count++)
    postMessage(sandbox.world, doctors, { from: 'member', msgType: 'Text', content: `意见${count}` })
  postMessage(sandbox.world, doctors, { from: 'doctor', msgType: 'Text', content: '同意' })
  const log = await openChat(app, sandbox, { team: doctors.teamId, patient: '' })
  await expect(log.getByText('同意')).toBeInViewport()
  await expect(log).not.toContainText(/未读|已读/)
  await expect.poll(() => sandbox.received('/im-message/list').length).toBeGreaterThan(0)
  expect(unread(sandbox, doctors)).toBeUndefined()
})
