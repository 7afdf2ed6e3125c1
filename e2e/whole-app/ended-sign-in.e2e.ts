import { sessionsIn } from '../../sandbox/engine/sessions'
import { ACCOUNTS } from '../../sandbox/seed/accounts'
import { INQUIRY } from '../../sandbox/seed/inquiries'
import { MEETING } from '../../sandbox/seed/meetings'
import { messagesOf } from '../../sandbox/seed/messages'
import { PATIENT } from '../../sandbox/seed/patients'
import { roomId } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import type { Sandbox } from '../../sandbox/server'
import { driveApp, type App } from '../support/app'
import { answer, button } from '../support/buttons'
import { openChat, speak } from '../support/chat'
import { field } from '../support/fields'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { providePush, tapNotice } from '../support/notices'
import { patientPage } from '../support/patientPage'
import { endSignInAt, signIn } from '../support/signIn'

const WHY = '登录已失效'
const HOSPITALS = '/pages/physician/hospital'

/** Makes the app call the server, which then reports that the session has ended. */
const callServer = ({ page }: App) => page.evaluate(() => dispatchEvent(new Event('online')))

async function signOut(app: App) {
  await app.visit('/pages/user/setting/index')
  await button(app.screen, '退出登录').click()
  await answer(app, '确定')
  await app.expectRoute('pages/login')
}

/** Sends a recording whose upload hangs, and a text that waits for it. */
async function sendSlowly(app: App, sandbox: Sandbox) {
  const { screen } = app
  const log = await openChat(app, sandbox)
  await button(screen, '切换到语音').click()
  await interrupt(sandbox, '/oss', () => speak(app))
  await expect(log.getByText('发送中')).toBeVisible()
  await button(screen, '切换到键盘').click()
  await screen.getByLabel('消息内容').fill('先停药。')
  await button(screen, '发送').click()
  await expect(log.getByText('先停药。')).toBeVisible()
}

const stored = ({ world }: Sandbox) => messagesOf(world, roomId(TEAM.main, PATIENT.lung))

test('messages under way when the sign-in ended are sent after the same doctor signs in again', async ({
  app,
  sandbox,
}) => {
  await sendSlowly(app, sandbox)
  const before = stored(sandbox).length
  sandbox.control('endSignIn')
  await callServer(app)
  await app.expectRoute('pages/login')
  sandbox.control('clearFaults')
  await signIn(app)
  await app.expectRoute('pages/inquiry/index')
  const sent = () => stored(sandbox).slice(before)
  await expect.poll(() => sent().map(({ msgType }) => msgType)).toEqual(['Voice', 'Text'])
  expect(sent().map(({ senderUserId }) => senderUserId)).toEqual(['doctor', 'doctor'])
})

test('a link to a page with an unsent text leads to the sign-in screen first', async ({
  app,
  screen,
  sandbox,
}) => {
  const written = screen.getByLabel('反馈意见')
  await app.open('/pages/user/feedback')
  await written.fill('林半夏的家属还不知情')
  await expect.poll(() => app.stored('form-feedback')).toBeTruthy()
  sandbox.control('endSignIn')
  await callServer(app)
  await app.expectRoute('pages/login')

  await app.open('/pages/user/feedback', { as: null })
  await app.expectRoute('pages/login')
  await signIn(app)
  await app.expectRoute('pages/user/feedback')
  await app.expectToast('未保存的内容')
  await expect(written).toHaveValue('林半夏的家属还不知情')
})

test('a stored research message names no patient while nobody is signed in', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/message/sys?messageType=ProjectAudit')
  await screen.getByText('查看详情').first().click()
  await expect(screen.getByRole('table')).toBeVisible()
  sandbox.control('endSignIn')
  await app.open('/pages/home/research-news', { as: null })
  await app.expectRoute('pages/login')
  await expect(page.locator('table')).toHaveCount(0)
  await signIn(app)
  await expect(screen.getByRole('table')).toBeVisible()
})

test('nothing of one doctor goes out in the name of the next', async ({ app, screen, sandbox }) => {
  await providePush(app)
  await sendSlowly(app, sandbox)
  const before = stored(sandbox).length
  const brokenOff: string[] = []
  app.page.on('requestfailed', (call) => brokenOff.push(new URL(call.url()).pathname))
  await app.visit('/pages/user/feedback')
  await screen.getByLabel('反馈意见').fill('希望支持夜间模式')
  await interrupt(sandbox, '/feedback/add', () => button(screen, '发送').click())
  await app.visit('/pages/user/orvena/template/index')
  await screen.getByRole('radio', { name: '语音' }).click()
  await interrupt(sandbox, '/oss', () => speak(app))
  await expect(app.page.getByText('正在上传')).toBeVisible()
  await signOut(app)
  await expect.poll(() => brokenOff).toContain('/api/tavio/feedback/add')
  // This notification was meant for the first doctor.
  await tapNotice(app, { payload: { pagePath: patientPage(PATIENT.lung) } })
  await signIn(app, ACCOUNTS.member.phoneNo)
  await app.expectRoute('pages/home')
  const token = String(await app.stored('token'))
  const calls: string[] = []
  app.page.on('request', (call) => {
    if (call.headers()['x-access-token'] === token) calls.push(call.url())
  })
  sandbox.control('release')
  await app.visit(HOSPITALS)
  await expect(screen.getByRole('option').first()).toBeVisible()
  expect(calls.filter((url) => /getVoiceText|im-message|upload/.test(url))).toEqual([])
  expect(stored(sandbox)).toHaveLength(before)
  expect(await app.routes()).toEqual(['pages/home', 'pages/physician/hospital'])
})

test('a notice that is tapped on the sign-in screen opens on top of what was left there', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await providePush(app)
  await app.open('/pages/contact')
  await app.visit(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await button(screen, '重新开具').click()
  await field(screen, '用药天数').fill('5')
  endSignInAt(sandbox, '/trade/get')
  await page.clock.install()
  await button(screen, '重新提交').click()
  await expect(screen).toContainText(WHY)
  await page.clock.runFor(1000)
  // The screen says that everything is kept, so no toast may say that something was deleted.
  await expect(page.locator('html')).not.toHaveAttribute('data-toasts', /删除/)
  await tapNotice(app, { payload: { pagePath: patientPage(PATIENT.lung) } })
  await app.visit('/pages/user/feedback')
  await app.expectRoute('pages/login')

  await signIn(app)
  await app.expectRoute('pages/user/feedback')
  await app.back()
  await app.expectRoute('pages/patient/detail')
  await expect(screen).toContainText('林半夏')
  await app.back()
  await expect(field(screen, '用药天数')).toHaveValue('5')
})

for (const [what, address, shown] of [
  ['the code on a meeting’s poster', `/pages/invitation/index?id=${MEETING.invited}`, '接受会议'],
  ['a link to a patient', patientPage(PATIENT.lung), '林半夏'],
]) {
  test(`${what} opens its page after the sign-in`, async ({ app, screen }) => {
    await app.open(address, { as: null })
    await app.expectRoute('pages/login')
    await signIn(app)
    await expect(screen).toContainText(shown ?? '')
    expect(await app.routes()).toHaveLength(1)
  })
}

test('the back button uncovers no patient behind the sign-in screen', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(patientPage(PATIENT.lung))
  await expect(screen).toContainText('林半夏')
  endSignInAt(sandbox, '/careSite/list')
  await app.visit(HOSPITALS)
  await app.expectRoute('pages/login')
  await screen.getByRole('link', { name: '《隐私政策》' }).click()
  await app.expectRoute('pages/webview')
  await page.evaluate(() => history.go(-3))
  await app.expectRoute('pages/login')
  await page.evaluate(() => history.go(-2))
  await app.expectRoute('pages/login')

  await signIn(app)
  await expect(screen.getByRole('option').first()).toBeVisible()
  // The forward button does not lead to the sign-in screen again.
  await page.goForward()
  await expect(page).toHaveURL(/hospital/)
  await app.back()
  await expect(screen).toContainText('林半夏')
})

test('the forward button leads the next doctor to no page of the one before', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/contact')
  await app.visit(HOSPITALS)
  await app.visit(patientPage(PATIENT.lung))
  await expect(screen).toContainText('林半夏')
  sandbox.control('endSignIn')
  await callServer(app)
  await app.expectRoute('pages/login')
  await signIn(app, ACCOUNTS.manyTeams.phoneNo)
  await app.expectRoute('pages/home')
  await app.forward(2)
  await expect(page).toHaveURL(/home/)
  await app.expectRoute('pages/home')
})

test('a sign-out reaches the server later if the network or the reply is lost', async ({
  app,
  page,
  sandbox,
}) => {
  const tokens = () => [...sessionsIn(sandbox.world).keys()]
  await app.open('/pages/contact')
  for (const network of ['off', 'breaks']) {
    const token = String(await app.stored('token'))
    await app.visit('/pages/user/setting/index')
    await expect(button(app.screen, '退出登录')).toBeVisible()
    if (network === 'off') {
      await page.context().setOffline(true)
      await signOut(app)
    } else await interrupt(sandbox, '/user/logout', () => signOut(app), 'dropNext')
    expect(tokens()).toContain(token)
    await page.context().setOffline(false)
    await callServer(app)
    await expect.poll(tokens).not.toContain(token)
    await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).not.toContain(token)
    await signIn(app)
    await app.expectRoute('pages/home')
  }
})

test('a sign-out in one tab closes the pages of the others, and nothing of them is left', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/team/edit?id=${TEAM.main}`)
  await expect(screen.getByLabel('团队名称')).not.toBeEmpty()
  // After a click, a browser asks before it closes a page with unsaved text, which would stay visible meanwhile.
  await screen.getByLabel('团队名称').click()
  await screen.getByLabel('团队名称').fill('只给我看')
  const other = await driveApp(await page.context().newPage(), sandbox)
  await other.page.goto(sandbox.url)
  await signOut(other)
  await app.expectRoute('pages/login')
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('只给我看')
  // A sign-in in one tab counts for the other tabs, too.
  await signIn(other, ACCOUNTS.member.phoneNo)
  await app.expectRoute('pages/home')
})
