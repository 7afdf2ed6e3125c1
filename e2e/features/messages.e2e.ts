import type { Locator } from '@playwright/test'
import type { Unsent } from '@/features/chat/outbox/api'
import { announceChange } from '../../sandbox/chat/post'
import { DAY, MINUTE } from '../../sandbox/seed/dates'
import { messagesOf } from '../../sandbox/seed/messages'
import { PATIENT, patientOf } from '../../sandbox/seed/patients'
import { roomId, type Room } from '../../sandbox/seed/rooms'
import { raiseMessage } from '../../sandbox/seed/systemMessages'
import { TEAM } from '../../sandbox/seed/teams'
import { userOf } from '../../sandbox/seed/users'
import type { Sandbox } from '../../sandbox/server'
import { connectionsIn } from '../../sandbox/socket'
import { roomsOf } from '../../sandbox/unread'
import { setHidden, type App, type Start } from '../support/app'
import { answer, button, tap } from '../support/buttons'
import { openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { moveServerClock } from '../support/serverClock'
import { pullDown, slide, swipe } from '../support/swipe'

const LIST = '/im/chat-room/listWithMessage'
/** Only the rows in view are drawn. */
const TALL = { width: 375, height: 1400 }
const WITHIN_A_REFRESH = { timeout: 8000 }

const rows = (app: App) => app.screen.getByRole('listitem')
const row = (app: App, text: string) => rows(app).filter({ hasText: text }).first()
const tabCount = async (app: App) =>
  Number(
    (await app.screen.getByRole('navigation').getByRole('button', { name: /消息/ }).innerText()).match(
      /\d+/,
    )?.[0],
  )

async function openTab(app: App, sandbox: Sandbox, storage?: Start['storage']) {
  // If a guide came late, the next step back would only close the guide.
  const guides = { 'search_list_step1-guide': 'true', 'search_im_step1-guide': 'true' } as const
  await app.open('/pages/message/index', { storage: { ...guides, ...storage } })
  await expect(rows(app).first()).toBeVisible()
  await expect.poll(() => connectionsIn(sandbox.world)).toHaveLength(1)
}

test('a new message moves its chat to the top and raises the count, also after a failed refresh @main-road', async ({
  app,
  sandbox,
}) => {
  await openTab(app, sandbox)
  await expect.poll(() => tabCount(app)).toBeGreaterThan(0)
  const before = await tabCount(app)
  sandbox.control('failNext', { path: LIST, message: '服务繁忙' })
  sandbox.control('patientWrites', { team: TEAM.paid, patient: PATIENT.breast, text: '彩超做好了' })

  await expect(rows(app).first()).toContainText(/2\s*白玉竹.*白玉竹：彩超做好了/s, WITHIN_A_REFRESH)
  await expect.poll(() => tabCount(app)).toBe(before + 1)
  await rows(app).first().click()
  await app.expectRoute('pages/inquiry/index')
  await expect(app.screen.getByRole('log')).toContainText('彩超做好了')
  await app.back()
  await expect.poll(() => tabCount(app)).toBe(before - 1)
})

test('the count of unread messages is right in the end, though replies arrive late', async ({
  app,
  sandbox,
  page,
  screen,
}) => {
  await page.clock.install()
  await openTab(app, sandbox)
  await tap(screen.getByRole('navigation'), '我的')
  const chat = `/pages/inquiry/index?team_id=${TEAM.paid}&patient_id=${PATIENT.breast}`
  const counts = () => sandbox.received('/im/get-unread').length
  const before = await tabCount(app)

  await interrupt(sandbox, '/im-message/list', () => app.visit(chat))
  const asked = counts()
  await app.back()
  await expect.poll(counts).toBeGreaterThan(asked)
  sandbox.control('release')
  await page.clock.fastForward(10_000)
  await expect.poll(() => tabCount(app)).toBe(before - 1)

  sandbox.control('patientWrites', { team: TEAM.paid, patient: PATIENT.breast, text: '彩超做好了' })
  sandbox.control('failNext', { path: '/im/get-unread' })
  await tap(screen.getByRole('navigation'), '主页')
  await app.expectRoute('pages/home')
  await page.clock.fastForward(10_000)
  await expect.poll(() => tabCount(app)).toBe(before)
})

test('a message is unread that comes while the chat is open but the phone in the pocket', async ({
  app,
  sandbox,
  page,
}) => {
  await page.clock.install()
  await openChat(app, sandbox, { team: TEAM.paid, patient: PATIENT.breast })
  const write = (text: string) =>
    sandbox.control('patientWrites', { team: TEAM.paid, patient: PATIENT.breast, text })
  const isWatched = () => connectionsIn(sandbox.world).some(({ chatRoomId }) => chatRoomId)
  await expect.poll(isWatched).toBe(true)
  // Opening the chat has already sent one call of `mark-read`.
  await expect.poll(() => sandbox.received('/im-message/mark-read').length).toBeGreaterThan(0)
  // On a slow network, the next `mark-read` can reach the server after a newer message.
  const reading = '**/im-message/mark-read'
  let carry = () => {}
  const carried = new Promise<void>((resolve) => (carry = resolve))
  await page.route(reading, (call) => carried.then(() => call.continue()))
  const told = page.waitForRequest(reading)
  write('彩超做好了')
  await expect(app.screen.getByRole('log')).toContainText('彩超做好了')
  const abandoned = (await told).response()
  // The message shows long enough to count as read.
  await page.clock.fastForward(2000)
  await setHidden(page, true)
  await expect.poll(isWatched).toBe(false)
  write('报告出来了')
  expect(await abandoned).toBeNull()
  carry()

  // The phone has ended the app meanwhile.
  await openTab(app, sandbox)
  await expect(rows(app).first()).toContainText(/天1\s*白玉竹.*报告出来了/s)
})

test('a list and a chat that are left open over midnight name the day rightly', async ({
  app,
  sandbox,
  page,
}) => {
  await page.clock.install()
  await openTab(app, sandbox)
  sandbox.control('patientWrites', { team: TEAM.paid, patient: PATIENT.breast, text: '体温39度' })
  const fever = row(app, '体温39度')
  await expect(fever).toContainText('刚刚', WITHIN_A_REFRESH)
  await fever.click()
  const written = app.screen.getByRole('article').filter({ hasText: '体温39度' }).locator('time')
  await expect(written).toHaveText(/^\d\d:\d\d$/)

  moveServerClock(sandbox, DAY)
  await page.clock.fastForward(DAY)
  // At the turn of the year, the year stands before the day.
  await expect(written).toHaveText(/^(\d{4}-)?\d\d-\d\d \d\d:\d\d$/)
  await app.back()
  // The app learns the server's time from the next reply, and redraws ages each minute.
  await expect(async () => {
    await page.clock.fastForward(MINUTE)
    await expect(fever).toContainText('1天前', { timeout: 500 })
  }).toPass()
})

test('a message that was missed while disconnected still moves its chat to the top', async ({
  app,
  sandbox,
  page,
}) => {
  await page.clock.install()
  await openTab(app, sandbox)
  const write = (text: string) =>
    sandbox.control('patientWrites', { team: TEAM.paid, patient: PATIENT.breast, text })
  sandbox.control('dropSocket')
  write('彩超做好了')
  await expect(rows(app).first()).toContainText('彩超做好了', WITHIN_A_REFRESH)

  sandbox.control('silenceSocket')
  write('报告出来了')
  await page.clock.fastForward(10_000)
  await expect(rows(app).first()).toContainText('报告出来了', WITHIN_A_REFRESH)
})

test('every chat with an unsent message stands on top and says so, until it is dealt with', async ({
  app,
  page,
  sandbox,
  screen,
}) => {
  await page.setViewportSize(TALL)
  const yesterday = Date.now() - 86_400_000
  const unsent = (patientId: string, roomName: string): Unsent => ({
    userId: 'doctor',
    room: { id: roomId(TEAM.main, patientId), teamId: TEAM.main, patientId },
    roomName,
    outgoing: { msgType: 'Text', content: '今晚先停药', messageCode: patientId },
    typed: { text: '今晚先停药', picked: [] },
    sentAt: yesterday,
    after: yesterday,
    state: 'lost',
  })
  // The server's list leaves out the third patient, whom the doctor does not supervise.
  const third = patientOf(sandbox.world, 'patient-4')?.name ?? ''
  await openTab(app, sandbox, {
    outbox: [unsent(PATIENT.lung, '林半夏'), unsent(PATIENT.bowel, '杜远志'), unsent('patient-4', third)],
  })
  const marked = (name: string) => rows(app).filter({ hasText: '[有消息未送达]' }).filter({ hasText: name })
  for (const name of ['林半夏', '杜远志', third]) await expect(marked(name)).toHaveCount(1)
  await expect(rows(app).nth(2)).toContainText('[有消息未送达]')
  await marked(third).click()
  await tap(screen.getByRole('log'), '修改')
  await app.back()
  await expect(marked('杜远志')).toBeVisible()
  await expect(row(app, third)).toBeHidden()
})

test('a message that arrives moves nothing that is on the screen', async ({ app, sandbox }) => {
  await openTab(app, sandbox)
  const seen = row(app, '皮疹退了')
  await seen.evaluate((element) => element.scrollIntoView())
  const before = await seen.boundingBox()
  sandbox.control('patientWrites', { team: TEAM.paid, patient: PATIENT.breast, text: '彩超做好了' })
  await expect(row(app, '彩超做好了')).toBeAttached(WITHIN_A_REFRESH)
  expect(await seen.boundingBox()).toEqual(before)
})

test('whoever scrolls on as a message arrives is not thrown back', async ({ app, sandbox, screen }) => {
  await openTab(app, sandbox)
  const list = screen.getByRole('main')
  await list.evaluate((area) => area.scrollTo({ top: 100 }))
  const steps = list.evaluate(async (area) => {
    const frame = () => new Promise(requestAnimationFrame)
    while (area.scrollTop === 100) await frame()
    const tops = [area.scrollTop]
    for (let count = 0; count < 15; count++) {
      area.scrollTop += 40
      await frame()
      tops.push(area.scrollTop)
    }
    return tops.slice(1).map((top, index) => top - (tops[index] ?? 0))
  })
  sandbox.control('patientWrites', { team: TEAM.paid, patient: PATIENT.breast, text: '彩超做好了' })
  expect(Math.min(...(await steps))).toBeGreaterThan(0)
})

test('a group of system messages that was opened leaves the unread rows', async ({ app, sandbox }) => {
  await openTab(app, sandbox, { imListRangeConfig: '{"imRange":1,"patientRange":1,"version":0}' })
  await row(app, '一周小结').click()
  await expect(app.screen.getByText('您的一周小结已出炉').first()).toBeVisible()
  await app.back()
  await app.expectRoute('pages/message/index')
  await expect(row(app, '一周小结')).toBeHidden()
})

test('a deleted chat stays away, though a reply that still holds it comes late', async ({
  app,
  sandbox,
  screen,
}) => {
  await openTab(app, sandbox)
  await tap(screen.getByRole('navigation'), '我的')
  await app.expectRoute('pages/user')
  await interrupt(sandbox, LIST, () =>
    screen.getByRole('navigation').getByRole('button', { name: /消息/ }).click(),
  )
  await swipe(row(app, '皮疹退了'), '删除')
  await answer(app, '删除')
  await expect(row(app, '皮疹退了')).toBeHidden()
  sandbox.control('release')
  await expect.poll(() => sandbox.received(LIST).length).toBeGreaterThan(2)
  await expect(row(app, '皮疹退了')).toBeHidden()
})

test('under 未读, scrolling on shows every chat that waits, whatever was read meanwhile', async ({
  app,
  sandbox,
  page,
  screen,
}) => {
  await page.setViewportSize(TALL)
  const { world } = sandbox
  const rooms = roomsOf({ world, user: userOf(world, 'doctor') }, true)
  for (const { id } of rooms) sandbox.control('setUnread', { room: id, count: 1 })
  await openTab(app, sandbox, { imListRangeConfig: '{"imRange":1,"patientRange":0,"version":0}' })
  const main = screen.getByRole('main')
  const scroll = (by: number) =>
    main.evaluate(async (area, top) => {
      area.scrollBy({ top })
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
    }, by)
  await scroll(2000)
  await expect.poll(() => sandbox.received(LIST).map(({ page }) => page)).toContain(2)
  const nameOf = ({ patientId }: Room) => patientOf(world, patientId)?.name ?? ''
  const shown = (await rows(app).allInnerTexts()).join()
  for (const room of rooms.filter((room) => shown.includes(nameOf(room))).slice(0, 8)) {
    sandbox.control('setUnread', { room: room.id, count: 0 })
    announceChange(world, 'doctor', room)
  }
  const asked = sandbox.received(LIST).length
  await expect.poll(() => sandbox.received(LIST).length, WITHIN_A_REFRESH).toBeGreaterThan(asked)

  const waiting = rooms.filter(({ id, unread }) => unread.doctor && messagesOf(world, id).length)
  const seen = new Set<string>()
  await expect(async () => {
    for (const text of await rows(app).allInnerTexts()) seen.add(text)
    await scroll(700)
    const texts = [...seen].join()
    expect(waiting.map(nameOf).filter((name) => !texts.includes(name))).toEqual([])
  }).toPass({ intervals: [100], timeout: 20_000 })
})

test('read, unread, pin and hide survive a reload', async ({ app, sandbox, page }) => {
  await page.setViewportSize(TALL)
  await openTab(app, sandbox)
  await swipe(row(app, '一周小结'), '删除')
  await expect(page.getByRole('dialog')).toContainText(/一周小结有\d+条未读消息，确定删除这组消息吗？/)
  await answer(app, '取消')
  await swipe(row(app, '一周小结'), '置顶')
  await expect(rows(app).first()).toContainText('一周小结')
  await swipe(rows(app).first(), '标为已读')
  await swipe(row(app, '换方案需要住院'), '置顶')
  await expect(rows(app).first()).toContainText('杜远志', WITHIN_A_REFRESH)
  await swipe(row(app, '皮疹退了'), '删除')
  await answer(app, '删除')
  await expect(row(app, '皮疹退了')).toBeHidden()

  await page.reload()
  await expect(rows(app).nth(0)).toContainText('杜远志')
  await expect(rows(app).nth(1)).toContainText(/一周小结.*标为未读.*取消置顶/s)
  await expect(row(app, '皮疹退了')).toBeHidden()
  await swipe(rows(app).nth(1), '标为未读')
  // The row disappears only until the list has loaded another row in its place.
  await expect.poll(() => sandbox.received('/im/chat-room/updateUnread')).toHaveLength(2)
  await page.reload()
  await expect(rows(app).nth(1)).toContainText(/1\s*一周小结/)
})

test('a chat can be marked read while its pin is still on the way', async ({ app, sandbox }) => {
  await openTab(app, sandbox)
  await interrupt(sandbox, '/im/chat-room/updateConfigTop', () => swipe(row(app, '皮疹退了'), '置顶'))
  await swipe(row(app, '皮疹退了'), '标为已读')
  await expect.poll(() => sandbox.received('/im/chat-room/updateUnread')).toHaveLength(1)
})

test('a long list is as long on the return to it, and stands where it stood', async ({
  app,
  page,
  sandbox,
  screen,
}) => {
  await openTab(app, sandbox, { imListRangeConfig: '{"imRange":0,"patientRange":0,"version":0}' })
  const list = screen.getByRole('main')
  const place = () => list.evaluate((area) => area.scrollTop)
  const third = page.waitForResponse(
    (reply) => reply.url().endsWith(LIST) && !!reply.request().postData()?.includes('"page":3'),
  )
  await expect(async () => {
    await list.evaluate((area) => area.scrollBy(0, area.clientHeight))
    expect(sandbox.received(LIST).at(-1)?.page).toBe(3)
  }).toPass({ intervals: [50] })
  await third
  const before = await place()
  await tap(screen, '搜索')
  await expect(screen).toHaveAttribute('data-route', 'pages/search/search-list')
  const asked = sandbox.received(LIST).length
  await app.back()
  // The server gives 20 rows at most.
  const pages = () =>
    sandbox
      .received(LIST)
      .slice(asked)
      .map(({ page: each }) => each)
      .join()
  await expect.poll(pages).toContain('1,2,3')
  expect(await place()).toBe(before)
})

test('the rows stay during a pull-down, and scrolling up leaves no gap under them', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  // The rows must arrive while the pulled page is still sliding back.
  await page.emulateMedia({ reducedMotion: 'no-preference' })
  await openTab(app, sandbox)
  const shown = await rows(app).count()
  await interrupt(sandbox, LIST, () => pullDown(page, 200))
  await expect(rows(app)).toHaveCount(shown)
  sandbox.control('release')

  const gaps = await screen.getByRole('main').evaluate(async (main) => {
    const slides = main.getAnimations({ subtree: true }).filter((each) => each instanceof CSSTransition)
    await Promise.allSettled(slides.map((slide) => slide.finished))
    const found = []
    for (let top = 400; top > 300; top -= 10) {
      main.scrollTo({ top })
      await new Promise((drawn) => requestAnimationFrame(() => setTimeout(drawn)))
      const last = [...main.querySelectorAll('[role=listitem]')].at(-1)
      found.push(main.getBoundingClientRect().bottom - (last?.getBoundingClientRect().bottom ?? 0))
    }
    return found
  })
  expect(Math.max(...gaps)).toBeLessThan(1)
})

test.describe('at a desk', () => {
  test.use({ contextOptions: { isMobile: false, hasTouch: false }, viewport: { width: 1280, height: 800 } })

  test('a mouse slides a row out and back, from its picture too, without opening it', async ({
    app,
    page,
    sandbox,
  }) => {
    const room = row(app, '皮疹退了')
    async function drag(from: Locator, offset: number, pixels: number) {
      const { x = 0, y = 0, height = 0 } = (await from.boundingBox()) ?? {}
      await page.mouse.move(x + offset, y + height / 2)
      await page.mouse.down()
      await page.mouse.move(x + offset + pixels, y + height / 2, { steps: 5 })
      await page.mouse.up()
    }
    await openTab(app, sandbox)
    await drag(room, 300, -150)
    await expect(room.getByText('删除')).toBeInViewport()
    await drag(room, 40, 200)
    await expect(room.getByText('删除')).not.toBeInViewport()
    await drag(room.locator('img').first(), 20, -200)
    await expect(room.getByText('删除')).toBeInViewport()

    await room.getByText('删除').click()
    await answer(app, '删除')
    await expect(room).toBeHidden()
    expect(await app.routes()).toEqual(['pages/message/index'])
  })
})

test('the filters of the messages are kept until the server sends new defaults', async ({
  app,
  screen,
  sandbox,
  page,
}) => {
  sandbox.control('holdNext', { path: '/meta-data/list', times: 9 })
  await openTab(app, sandbox, { imListRangeConfig: '{"imRange":1,"patientRange":0,"version":7}' })
  await expect(screen.getByRole('button', { name: '患者范围：全部' })).toBeVisible()
  sandbox.control('clearFaults')
  sandbox.control('release')
  await expect(screen.getByRole('button', { name: '患者范围：我主管的' })).toBeVisible()
  await expect.poll(() => sandbox.received(LIST).at(-1)?.query).toEqual({ allTeam: false })
  await screen.getByRole('main').evaluate((main) => main.scrollTo(0, main.scrollHeight))
  // The list also polls its first page now and then.
  const further = () =>
    sandbox
      .received(LIST)
      .map(({ page: at = 1 }) => at)
      .filter((at) => at > 1)
  await expect.poll(further).toEqual([2])

  await screen.getByRole('button', { name: '消息状态：全部' }).click()
  await screen.getByRole('option', { name: '患者消息未读' }).click()
  await screen.getByRole('button', { name: /患者范围/ }).click()
  await screen.getByRole('option', { name: '全部' }).click()
  await expect(rows(app)).toHaveCount(3)
  await page.reload()
  await expect(rows(app)).toHaveCount(3)
  expect(sandbox.received(LIST).at(-1)?.query).toEqual({
    allTeam: true,
    unRead: true,
    patientMsgUnRead: true,
  })
})

const TARGETS: [kind: string, text: string, address: string | RegExp][] = [
  ['Certification', '邀请患者', 'physician/business-card'],
  ['Certification', '开启问诊', 'team/add?type=Personal'],
  ['Certification', '备案成功', 'team/list'],
  ['SystemPhysician', '靶向药皮疹', 'webview?src=http'],
  ['SystemPhysician', '电子名片已上线', 'physician/business-card'],
  ['TeamPatientTransfer', '患者转移申请', /transfer-request\?current=1&transferId=./],
  ['SharePlan', '来源团队', /management-plan\/edit\?templateId=.+&teamId=team-main&teamName=/],
  ['ProjectAudit', '查看详情', 'home/research-news'],
  ['Transfer', '林半夏', /inquiry\/index\?team_id=team-main&patient_id=patient-lung&lastId=./],
  ['MdtSystem', '待确认', /order\/follow-detail\?id=.+&type=Followup/],
  ['MdtSystem', '订单详情', 'order/detail?id=mdt-booked'],
  ['MdtSystem', '请绑定银行卡', 'user/bankCard?showBtn='],
  ['MdtSystem', '请完善接诊设置', 'user/onlineReceive?current=1'],
]

for (const [kind, text, address] of TARGETS) {
  test(`${kind} “${text}” leads to its screen`, async ({ app, screen, page }) => {
    await app.open(`/pages/message/sys?messageType=${kind}`)
    await screen.getByText(text).first().click()
    await expect(page).toHaveURL(typeof address === 'string' ? ({ hash }) => hash.includes(address) : address)
  })
}

test('the reminder of the bank account lets the doctor complete one with gaps', async ({
  app,
  screen,
  sandbox,
}) => {
  Object.assign(userOf(sandbox.world, 'doctor').userReception ?? {}, { bankName: '中国银行' })
  await app.open('/pages/message/sys?messageType=MdtSystem')
  await screen.getByText('请绑定银行卡').click()
  await expect(button(screen, '保存')).toBeVisible()
})

test('a refused certification leads to the form while it still stands', async ({
  app,
  screen,
  sandbox,
  page,
}) => {
  sandbox.control('refuseCertification', { user: 'waiting', reason: '照片模糊' })
  await app.open('/pages/message/sys?messageType=Certification', { as: 'waiting' })
  await screen.getByText('重新认证').click()
  await expect(page).toHaveURL(/userInfo\?.*from=message/)
  await expect(screen.getByText('原因：照片模糊')).toBeVisible()
})

test('the check-in messages open the requests and are read by that', async ({ app, sandbox, page }) => {
  await page.setViewportSize(TALL)
  await openTab(app, sandbox)
  await row(app, '患者报到').click()
  await app.expectRoute('pages/patient/request-list')
  expect(sandbox.received('/message/read')).toEqual([{ messageType: 'PatientBind' }])
})

test('a transfer into a deleted team only says so', async ({ app, screen }) => {
  await app.open('/pages/message/sys?messageType=TeamPatientTransfer')
  await screen.getByText('拒绝了您的患者转移申请').click()
  await app.expectToast('该条转移记录已失效')
})

test('the weekly summary leads to exactly the patients it counts', async ({ app, screen, sandbox, page }) => {
  await page.setViewportSize(TALL)
  await app.open('/pages/patient/list', {
    storage: { filterMangeId: '2', 'search_list_step1-guide': 'true', 'search_im_step1-guide': 'true' },
  })
  await screen.getByRole('searchbox').fill('查无此人')
  await expect(screen).toContainText('暂无患者')
  await button(screen, /^消息/).click()
  await row(app, '一周小结').click()
  await app.expectRoute('pages/message/sys')
  await screen.getByText('您的一周小结已出炉').first().click()
  await screen.getByRole('button', { name: /\(默认\)/ }).click()
  const line = screen.getByRole('listitem').filter({ hasText: '从未跟团队沟通' })
  const count = Number((await line.innerText()).match(/\d+/)?.[0])
  await line.getByRole('button', { name: '去看看' }).click()

  await app.expectRoute('pages/patient/list')
  await expect(screen.getByRole('article')).toHaveCount(count)
  expect(sandbox.received('/team/patient/list').at(-1)?.query).toMatchObject({
    teamId: TEAM.main,
    skipSource: 'UncommunicatedPatients',
    tagGroups: [{ tagGroupId: 'patientActivity', tagIds: ['noImMessae'] }],
  })

  // The filter drawer shows where the selection comes from, and can remove it.
  await screen.getByRole('button', { name: /更多筛选/ }).click()
  const reason = screen.getByRole('button', { name: '未沟通', exact: true })
  await expect(reason).toHaveAttribute('aria-pressed', 'true')
  await reason.click()
  await screen.getByRole('button', { name: '确认', exact: true }).click()
  await expect
    .poll(() => sandbox.received('/team/patient/list').at(-1)?.query)
    .toMatchObject({ tagGroups: [], skipSource: '' })
  await expect(button(screen, '我主管的')).toBeVisible()
})

test('scripts in a system message do nothing', async ({ app, screen, sandbox, page }) => {
  const attack = "document.title='hacked'"
  const showDesc = `<b>请核对</b><script>${attack}</script><img src="data:," onerror="${attack}"><a href="javascript:${attack}">点我</a>`
  raiseMessage(sandbox.world, 'doctor', { messageType: 'PatientBind', title: '提醒', showDesc })
  await app.open('/pages/message/sys?messageType=PatientBind')
  await screen.getByText('点我').click()
  await expect(screen.locator('b', { hasText: '请核对' })).toBeVisible()
  await expect(page).not.toHaveTitle('hacked')
  await app.expectRoute('pages/message/sys')
})

test('marking a chat as read does not include a message that has just arrived', async ({
  app,
  page,
  sandbox,
}) => {
  await openTab(app, sandbox)
  const chat = row(app, '皮疹退了')
  await slide(chat)
  sandbox.control('silenceSocket', {})
  sandbox.control('patientWrites', { patient: PATIENT.lung, text: '又吐了' })
  await tap(chat, '标为已读')
  await app.expectToast('刚刚有新消息')
  await expect(row(app, '又吐了')).toBeVisible()
  expect(sandbox.received('/im/chat-room/updateUnread')).toEqual([])

  await swipe(row(app, '又吐了'), '删除')
  await expect(page.getByRole('dialog')).toContainText(/^林半夏有\d+条未读消息/)
  await answer(app, '取消')
  expect(sandbox.received('/im/chat-room/updateConfigHide')).toEqual([])
})
