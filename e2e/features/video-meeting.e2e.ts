import { MEETING, MEETING_PASSWORD, meetingsIn } from '../../sandbox/seed/meetings'
import { requireRow } from '../../sandbox/serve'
import { devicesIn } from '../../sandbox/videoMeeting/channels'
import { expect } from '../support/journey'
import { IPHONE } from '../support/phone'
import { signIn } from '../support/signIn'
import { enter, expectMovingVideo, frameIn, openRoom, test, type Room } from '../support/videoMeeting'

const IDLE = { live: [], connections: 0, playing: 0 }

async function switchOn(room: Room) {
  await expect(room.main).toBeVisible()
  await room.flip('解除静音', '静音')
  await room.flip('开摄像头', '关摄像头')
}

async function expectLive(tile: ReturnType<Room['tile']>) {
  await expectMovingVideo(tile)
  await tile.getByRole('img', { name: '正在发言' }).waitFor()
}

test('three doctors see and hear each other, until the sponsor ends it for all @main-road', async ({
  app,
  anotherPhone,
  sandbox,
}) => {
  test.slow()
  const lin = await openRoom(app)
  const su = await openRoom(await anotherPhone(IPHONE), 'member')
  await expect(lin.button('管理成员(2)')).toBeVisible()
  expect(await lin.media()).toMatchObject({ captured: 0 })
  await switchOn(lin)
  await switchOn(su)
  const chen = await openRoom(await anotherPhone(), 'colleague-1')
  await switchOn(chen)

  const rooms = { 林知远: lin, 苏婉清: su, 陈景行: chen }
  for (const room of Object.values(rooms)) {
    for (const [name, other] of Object.entries(rooms)) if (other !== room) await expectLive(room.tile(name))
    expect(await room.media()).toMatchObject({ live: ['audio', 'video'], connections: 2, playing: 2 })
  }

  await test.step('only the main view gets the large picture', async () => {
    const small = (await frameIn(lin.tile('苏婉清'))).width
    expect(small).toBeLessThan(240)
    await lin.tile('苏婉清').click()
    await expect.poll(async () => (await frameIn(lin.main)).width, { timeout: 30_000 }).toBeGreaterThan(small)
    expect((await frameIn(chen.tile('苏婉清'))).width).toBeLessThan(240)
  })

  await test.step('mute and camera off reach the others and free the devices', async () => {
    await su.flip('静音', '解除静音')
    await su.flip('关摄像头', '开摄像头')
    await expect(lin.main.getByRole('img', { name: '已静音' })).toBeVisible()
    await expect(chen.tile('苏婉清').locator('video')).toHaveCount(0)
    expect(await su.media()).toMatchObject({ live: [] })
  })

  await test.step('an attendee can only leave', async () => {
    await su.button('离开').click()
    await expect(su.button('结束会议')).toBeHidden()
    await su.button('取消').click()
    await su.leave('离开会议')
    await su.expectRoute('pages/contact')
    await expect(lin.tile('林知远(我)')).toHaveAttribute('aria-pressed', 'true')
    await lin.button('管理成员(2)').click()
    await lin.screen.getByRole('tab', { name: '未入会(4)' }).click()
    await expect(lin.screen.getByRole('dialog')).toContainText('苏婉清')
    await lin.button('关闭').click()
  })

  await lin.leave('结束会议')
  await expect(chen.screen.getByRole('dialog')).toContainText('该会议已被结束')
  for (const room of Object.values(rooms)) await expect.poll(room.media).toMatchObject(IDLE)
  await chen.button('知道了').click()
  await chen.expectRoute('pages/contact')
  expect(requireRow(meetingsIn(sandbox.world), MEETING.running).meetingState).toBe('Finished')
})

test('the meeting moves to another device, and the first stays out', async ({
  app,
  anotherPhone,
  sandbox,
}) => {
  const first = await openRoom(app)
  await switchOn(first)
  const second = await openRoom(await anotherPhone(IPHONE))
  await expect(second.screen.getByRole('dialog')).toContainText('您已在其他设备登录，确定要用此设备登录吗？')
  await second.button('确定').click()

  await expect(first.screen.getByRole('dialog')).toContainText('您已使用其他设备加入该会议')
  await expect.poll(() => devicesIn(sandbox.world).map(({ platform }) => platform)).toEqual(['ios'])
  await second.button('更多').click()
  await expect(second.button('关闭美颜')).toBeVisible()
  await expect(second.button('虚拟背景')).toBeHidden()
  await second.button('取消').click()

  await second.leave('离开会议')
  const notices = () => first.tracked('develop_discuss_meeting_notice_on')
  await expect
    .poll(notices)
    .toContainEqual(expect.objectContaining({ meetingCommand: 'MemberLeave', clientPlatform: 2 }))
  await expect(first.button('知道了')).toBeVisible()
  expect(await first.media()).toMatchObject(IDLE)
  expect(JSON.stringify(notices())).not.toMatch(/appId|token/)
})

test('a device that has broken down does not keep its doctor out on another', async ({
  app,
  anotherPhone,
  sandbox,
}) => {
  await expect((await openRoom(app)).main).toBeVisible()
  const second = await openRoom(await anotherPhone(IPHONE))
  // The first device never gets the command to leave.
  await second.page.route('**/discuss-meeting/command', (route) => route.fulfill({ json: { success: true } }))
  await second.button('确定').click()
  await expect(second.screen.getByText('正在等待其他设备退出')).toBeVisible()
  await expect(second.main).toBeVisible()
  await expect.poll(() => devicesIn(sandbox.world).map(({ platform }) => platform)).toEqual(['ios'])
})

test('in the background the camera and microphone are off, and on again afterwards', async ({
  app,
  anotherPhone,
  sandbox,
}) => {
  // Without a graphics card, the first frames of the virtual background block the page for many seconds.
  const timeout = 60_000
  const patiently = expect.configure({ timeout })
  test.setTimeout(4 * timeout)
  app.page.setDefaultTimeout(timeout)
  const lin = await openRoom(app)
  const su = await openRoom(await anotherPhone(), 'member')
  const chen = await openRoom(await anotherPhone(), 'colleague-1')
  await expect(lin.button('管理成员(3)')).toBeVisible()
  await switchOn(lin)
  await lin.button('更多').click()
  await lin.button('虚拟背景').click()
  await lin.button('取消').click()
  const isRoomHidden = async () => {
    const [red = 0, green = 0, blue = 0] = (await frameIn(su.tile('林知远'))).corner
    return red > 220 && blue > 220 && green < 150
  }
  await patiently.poll(isRoomHidden).toBe(true)

  await lin.setHidden(true)
  await patiently(su.tile('林知远')).toBeHidden()
  expect(await lin.media()).toMatchObject(IDLE)
  await chen.leave('离开会议')
  await patiently(su.button('管理成员(1)')).toBeVisible()

  await lin.setHidden(false)
  await patiently.poll(async () => (await frameIn(su.tile('林知远'))).width).toBeGreaterThan(0)
  expect(await isRoomHidden()).toBe(true)
  await patiently(lin.button('静音')).toBeVisible()
  await patiently(lin.button('管理成员(2)')).toBeVisible()
  await lin.button('更多').click()
  await patiently(lin.button('关闭美颜')).toBeVisible()
  expect(devicesIn(sandbox.world)).toHaveLength(2)
})

test('whoever has to sign in again is neither seen nor heard meanwhile', async ({
  app,
  anotherPhone,
  sandbox,
}) => {
  test.slow()
  const lin = await openRoom(app)
  const su = await openRoom(await anotherPhone(), 'member')
  const chen = await openRoom(await anotherPhone(), 'colleague-1')
  await switchOn(lin)
  for (const room of [su, chen]) await expectLive(room.tile('林知远'))

  sandbox.control('endSignIn')
  await lin.page.evaluate(() => dispatchEvent(new Event('online')))
  await lin.expectRoute('pages/login')
  for (const room of [su, chen]) await expect(room.tile('林知远')).toBeHidden()
  expect(await lin.media()).toMatchObject(IDLE)

  await signIn(app)
  for (const room of [su, chen]) await expectLive(room.tile('林知远'))
})

test('a doctor is back in the meeting after a short absence or a lost connection', async ({
  app,
  anotherPhone,
  sandbox,
}) => {
  const lin = await openRoom(app)
  const su = await openRoom(await anotherPhone(), 'member')
  await switchOn(lin)
  await lin.setHidden(true)
  await lin.setHidden(false)
  await expectLive(su.tile('林知远'))

  await lin.screen.getByRole('button', { name: '录制中' }).click()
  await expect(lin.screen.getByRole('dialog')).toContainText('林知远（主任医师）')
  await lin.screen.getByRole('tab', { name: '网络状态' }).click()
  sandbox.control('dropMeetingSocket')
  await lin.screen.getByRole('status').getByText('网络已断开，正在重连').waitFor()
  await expect(lin.screen.getByText('网络连接正常')).toBeVisible()
  await expectLive(su.tile('林知远'))
})

test('whoever missed the end of a meeting is told, and nothing stays on', async ({
  app,
  anotherPhone,
  sandbox,
}) => {
  const lin = await openRoom(app)
  const su = await openRoom(await anotherPhone(), 'member')
  await switchOn(su)
  sandbox.control('silenceSocket', { user: 'member' })
  await lin.leave('结束会议')
  await lin.expectRoute('pages/contact')
  sandbox.control('dropSocket', { user: 'member' })
  // On a slow phone the socket may be late. Then the app finds out with its regular check, every ten seconds.
  await expect(su.screen.getByRole('dialog')).toContainText('该会议已被结束', { timeout: 30_000 })
  await expect.poll(su.media).toMatchObject(IDLE)
})

test('two absences in quick succession leave the camera and the microphone as they were', async ({ app }) => {
  const lin = await openRoom(app)
  await switchOn(lin)
  // Delays the camera by a second, as on a phone.
  await lin.page.evaluate(() => {
    const capture = navigator.mediaDevices.getUserMedia.bind(navigator.mediaDevices)
    navigator.mediaDevices.getUserMedia = async (constraints) => {
      document.body.dataset.starting = 'yes'
      await new Promise((resolve) => setTimeout(resolve, 1000))
      return capture(constraints)
    }
  })
  await lin.setHidden(true)
  await lin.setHidden(false)
  await lin.page.locator('[data-starting]').waitFor()
  await lin.setHidden(true)
  await lin.setHidden(false)
  await expect(lin.button('关摄像头')).toBeVisible()
  await expect(lin.button('静音')).toBeVisible()
  await expect.poll(lin.media).toMatchObject({ live: ['audio', 'video'] })
})

test('a shared screen fills the main view while it lasts', async ({ app, context, sandbox }) => {
  const lin = await openRoom(app)
  const computer = await context.newPage()
  await computer.goto(sandbox.control('meetingShare'))
  await computer.getByRole('button', { name: '开始共享' }).click()

  await expect(lin.main).toContainText('陈景行正在共享')
  await expectMovingVideo(lin.main)
  await expect(lin.button('管理成员(1)')).toBeVisible()
  await computer.getByRole('button', { name: '停止共享' }).click()
  await expect(lin.tile('陈景行')).toBeHidden()
  await expect(lin.main).toHaveText('林知远')
})

test('the switches show what is really on, and obey the host', async ({ app, page, sandbox }) => {
  const lin = await openRoom(app)
  await switchOn(lin)
  await lin.button('翻转摄像头').click()
  await expect.poll(lin.media).toMatchObject({ captured: 3, live: ['audio', 'video'] })
  await expectMovingVideo(lin.main)
  await lin.button('改用听筒').click()
  await lin.expectToast('当前设备不支持此功能')
  await expect(lin.button('改用听筒')).toBeVisible()
  await lin.back()

  sandbox.control('meetingCommand', { command: 'DisableAudio' })
  await expect.poll(lin.media).toMatchObject({ live: ['video'] })
  sandbox.control('meetingCommand', { command: 'DisableCamera' })
  await expect(lin.button('开摄像头')).toBeVisible()

  await page.evaluate(() => {
    navigator.mediaDevices.getUserMedia = () => Promise.reject(new Error('refused'))
  })
  await lin.button('解除静音').click()
  await expect.poll(() => lin.tracked('develop_change_audio_error')).toHaveLength(1)
  await expect(lin.button('解除静音')).toBeVisible()
})

test('a wrong password is refused and the right one lets the doctor in', async ({ app, sandbox }) => {
  const lin = await openRoom(app, 'doctor', MEETING.guarded)
  const field = lin.screen.getByPlaceholder('请输入密码')
  await lin.button('加入会议').click()
  await lin.expectToast('请输入会议密码')
  sandbox.control('dropNext', { path: '/discuss-meeting/getToken' })
  await field.fill('1111')
  await lin.button('加入会议').click()
  await lin.expectToast('网络不稳定')
  await lin.button('加入会议').click()
  await lin.expectToast('会议密码错误')
  const [toast, input] = await Promise.all([app.toast.boundingBox(), field.boundingBox()])
  expect(toast && toast.y + toast.height).toBeLessThan(input?.y ?? 0)
  await field.fill(MEETING_PASSWORD)
  await field.press('Enter')

  await expect(lin.main).toBeVisible()
  await expect(field).toBeHidden()
  const passwords = sandbox.received('/discuss-meeting/getToken').map(({ password }) => password)
  expect(passwords).toEqual(['', '', '1111', '1111', MEETING_PASSWORD])
})

test('the channel refuses a token that was not issued for this member', async ({ app, page, sandbox }) => {
  await page.route('**/getToken', async (route) => {
    const reply = await (await route.fetch()).json()
    await route.fulfill({ json: { ...reply, data: { ...reply.data, uid: reply.data.uid + 1 } } })
  })
  const lin = await openRoom(app)
  await expect(lin.screen.getByRole('dialog')).toContainText('无法加入会议')
  expect(devicesIn(sandbox.world)).toEqual([])
})

test('whoever joins without an answer has accepted, and sees the files afterwards', async ({
  app,
  sandbox,
}) => {
  const meetingId = MEETING.invited
  sandbox.control('setMeetingState', { meetingId, state: 'InProgress' })
  const room = await openRoom(app, 'doctor', meetingId)
  await expect(room.main).toBeVisible()
  const { members } = requireRow(meetingsIn(sandbox.world), meetingId)
  await expect.poll(() => members.find(({ userId }) => userId === 'doctor')?.status).toBe('Agree')
  await room.leave('离开会议')
  sandbox.control('setMeetingState', { meetingId, state: 'Finished' })
  await app.visit(`/pages/medical/medical-detail?id=${meetingId}&source=caseFile`)
  await expect(app.screen.getByText('暂无系统生成文件')).toBeVisible()
})

test('a doctor who cannot enter a meeting can go back', async ({ app, sandbox }) => {
  const lin = await openRoom(app, 'doctor', MEETING.finished)
  await expect(lin.screen.getByRole('dialog')).toContainText('该会议已结束')
  await lin.button('知道了').click()
  await lin.expectRoute('pages/contact')

  await enter(lin.page, MEETING.refused)
  await lin.expectToast('您不是本次会议的成员')
  await lin.expectRoute('pages/contact')

  sandbox.control('failNext', { path: '/discuss-meeting/member' })
  await enter(lin.page, MEETING.running)
  await expect(lin.screen.getByText('未能加入会议')).toBeVisible()
  await lin.back()
  await lin.expectRoute('pages/contact')
})

test('a doctor who is invited to the running meeting shows as absent', async ({ app, anotherPhone }) => {
  const su = await openRoom(app, 'member')
  await su.button('管理成员(1)').click()
  await su.screen.getByRole('tab', { name: '未入会(5)' }).click()

  const lin = await anotherPhone()
  const tap = (name: string) => lin.screen.getByRole('button', { name, exact: true }).click()
  await lin.open(`/pages/medical/medical-initiate?id=${MEETING.running}`)
  await tap('添加参会人')
  await lin.screen.getByRole('searchbox').fill('韩立秋')
  await lin.screen.getByRole('checkbox', { name: '韩立秋' }).click()
  await tap('添加')
  await tap('提交')
  await expect(su.screen.getByRole('dialog')).toContainText('韩立秋')
})

test('without a network a doctor can leave, but neither end the meeting nor come back', async ({
  app,
  context,
}) => {
  const lin = await openRoom(app)
  await switchOn(lin)
  await context.route('**/discuss-meeting/{leave,getToken}', (route) => route.abort())
  await lin.leave('结束会议')
  await lin.expectToast('网络不稳定')
  await lin.button('取消').click()
  await lin.leave('离开会议')
  await lin.expectRoute('pages/contact')
  await expect.poll(lin.media).toMatchObject(IDLE)

  await context.unrouteAll()
  await enter(lin.page, MEETING.running)
  await expect(lin.main).toBeVisible()
  await lin.setHidden(true)
  await context.route('**/getToken', (route) => route.abort())
  await lin.setHidden(false)
  await expect(lin.screen.getByText('未能加入会议')).toBeVisible()
})

test('an Android shell explains both permissions on the way in', async ({ app }) => {
  await app.provide('permissions', () => ({
    check: async () => false,
    request: async () => 'granted',
    openSettings: async () => {},
  }))
  const lin = await openRoom(app)
  await expect(lin.main).toBeVisible()
  await expect.poll(() => app.provided('permissions.request')).toEqual([['CAMERA'], ['RECORD_AUDIO']])
})
