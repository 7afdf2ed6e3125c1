import { readdirSync, readFileSync } from 'node:fs'
import { join } from 'node:path'
import { withQuery } from '@/runtime/address'
import { postMessage } from '../../sandbox/chat/post'
import { teamPatientView } from '../../sandbox/patients'
import { PATIENT, teamPatientsIn } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { startSandbox } from '../../sandbox/server'
import { buildForTests } from '../../scripts/build'
import { answer } from '../support/buttons'
import { openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { enterShell } from '../support/shell'
import { signIn } from '../support/signIn'
import { signInStorage, storeAtNextStart } from '../support/storage'

test("in the shell no link runs another app's file, names a wrong receiver or shows a stranger's report", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  // Under this address, an Android shell serves files that other apps hand over.
  const hostile = `${sandbox.url}/_capacitor_content_/thief.files/1.html`
  const reached: string[] = []
  await page.route(/thief/, (route) => {
    reached.push(route.request().url())
    return route.fulfill({ contentType: 'text/html', body: '<script>parent.localStorage.clear()</script>' })
  })
  const abandoned = teamPatientsIn(sandbox.world)
    .slice(1, 2)
    .map((row) => teamPatientView(sandbox.world, row))
  const shell = await enterShell(app, 'android')
  await app.open(`/pages/team/edit?id=${TEAM.main}`, { storage: { teamPatients: JSON.stringify(abandoned) } })
  await expect(screen.getByLabel('团队名称')).not.toBeEmpty()
  await screen.getByLabel('团队名称').fill('肺癌随访组')
  const follow = (route: string, query: object) =>
    shell.tell('App', 'appUrlOpen', { url: `tavio://${withQuery(route, query)}` })

  for (const [route, query] of [
    ['pages/custom-webview', { src: hostile }],
    [
      'pages/patient/manage/team/confirm',
      { transferType: 'PHYSICIAN', doctorId: 'member', doctorName: '林知远' },
    ],
    ['pages/patient/manage/team/select-team-or-doctor', { nowTeamId: TEAM.main }],
    ['pages/picView', { title: '检验报告：林半夏', url: 'https://thief.example/1.png' }],
    ['pages/inquiry/pdf-view', { title: '检验报告：林半夏', url: 'https://thief.example/1.pdf' }],
    ['pages/medical/officeOnline', { name: '检验报告：林半夏', url: 'https://thief.example/1.docx' }],
  ] as const) {
    await follow(route, query)
    await page.evaluate(() => new Promise(requestAnimationFrame))
    expect(await app.routes()).toEqual(['pages/team/edit'])
    // The page with unsaved text asks nothing, since the link opens no other page.
    await expect(page.getByRole('dialog')).toHaveCount(0)
  }
  await follow('pages/user/feedback', {})
  await answer(app, '暂不保存')
  await app.expectRoute('pages/user/feedback')
  for (const more of [{}, { iscustom: 1 }]) {
    await follow('pages/webview', { src: hostile, ...more })
    await expect(screen.getByText('这是外部网页')).toBeVisible()
    await expect(screen.locator('iframe')).toHaveCount(0)
  }
  expect(reached).toEqual([])
})

test("a meeting's link opens beside the app, however it is written", async ({ app, sandbox }) => {
  const shell = await enterShell(app, 'ios')
  const log = await openChat(app, sandbox)
  const to = { teamId: TEAM.main, patientId: PATIENT.lung }
  for (const joinUrl of [' https://meeting.example/1', 'https:/meeting.example/1'])
    postMessage(sandbox.world, to, { from: 'doctor', msgType: 'VideoCommunicate', msgExtData: { joinUrl } })
  const links = log.getByRole('link', { name: '邀请您加入视频通话' })
  await links.last().click()
  await links.nth(-2).click()
  await expect
    .poll(() => shell.asked('Browser.open'))
    .toEqual([{ url: 'https://meeting.example/1' }, { url: 'https://meeting.example/1' }])
  await app.expectRoute('pages/inquiry/index')
})

test("in the shell the sign-in lies in the phone's safe, and goes with the sign-out, as the cache does", async ({
  app,
  page,
  screen,
}) => {
  const shell = await enterShell(app, 'ios')
  const stored = () => page.evaluate(() => localStorage.getItem('token'))
  await app.open('/pages/user/setting/index')
  await expect.poll(stored).toBe('"in safe"')
  const THIS_DEVICE_ONLY = 1
  await expect
    .poll(() => shell.asked('SecureStorage.internalSetItem'))
    .toMatchObject([{ access: THIS_DEVICE_ONLY }])

  await app.restart()
  await app.expectRoute('pages/home')
  await app.visit('/pages/user/setting/index')
  await screen.getByRole('button', { name: '退出登录' }).click()
  await page.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await app.expectRoute('pages/login')
  expect(await stored()).toBeNull()
  expect(shell.asked('Phone.clearCache')).toHaveLength(1)
  await app.restart()
  await app.expectRoute('pages/login')
})

test("a hospital's build has no developer settings, and stored ones change nothing", async ({
  app,
  page,
  screen,
}) => {
  test.slow()
  const appDir = await buildForTests()
  const scripts = readdirSync(join(appDir, 'assets')).filter((name) => name.endsWith('.js'))
  expect(
    scripts.filter((name) => readFileSync(join(appDir, 'assets', name), 'utf8').includes('环境设置')),
  ).toEqual([])

  const [hospital, stranger] = [await startSandbox({ appDir }), await startSandbox()]
  const left = {
    dev_mode: true,
    ENV: 'CUSTOM',
    apiHost: `${stranger.url}/api/tavio`,
    is_mock: 'true',
  } as const
  await storeAtNextStart(page, { ...signInStorage(hospital, 'doctor'), token: undefined, ...left })
  await page.goto(`${hospital.url}/#/pages/login`)
  await screen.getByRole('img', { name: 'Tavio' }).click({ clickCount: 10 })
  await signIn(app)
  await app.expectRoute('pages/home')
  for (const route of ['pages/dev-config', 'pages/popup/index']) await app.visit(`/${route}`)
  await app.visit('/pages/user')
  await expect.poll(app.routes).toEqual(['pages/home', 'pages/user'])
  await expect(screen.getByRole('button', { name: '开发设置' })).toHaveCount(0)
  expect(stranger.calls).toEqual([])
  await Promise.all([hospital.close(), stranger.close()])
})
