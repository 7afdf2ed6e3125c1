import { INQUIRY } from '../../sandbox/seed/inquiries'
import type { Sandbox } from '../../sandbox/server'
import { connectionsIn } from '../../sandbox/socket'
import type { App } from '../support/app'
import { button } from '../support/buttons'
import { field } from '../support/fields'
import { expect, test } from '../support/journey'
import { providePush, tapNotice } from '../support/notices'
import { endSignInAt, signIn } from '../support/signIn'
import { signInStorage } from '../support/storage'

// A page that calls the server on a tap. Any other such page would do.
const HOSPITALS = '/pages/physician/hospital'
const SEARCH = '/careSite/list'

async function openHospitals(app: App, start?: Parameters<App['open']>[1]) {
  await app.open(HOSPITALS, start)
  await expect(app.screen.getByRole('option').first()).toBeVisible()
}

async function search(app: App, words = '医院') {
  await app.screen.getByPlaceholder('搜索医院').fill(words)
  await app.page.keyboard.press('Enter')
}

const sockets = (sandbox: Sandbox) => connectionsIn(sandbox.world).length

test('nothing about the phone is sent to the server before the first sign-in', async ({
  app,
  page,
  sandbox,
}) => {
  const installations = () => sandbox.received('/data/tracking/addPhysicianRegisterRecord').length
  const reports = () => sandbox.received('/actions/app-setting/get').length
  await app.open('/pages/login', { as: null, storage: { imChatRoomId: 'room-1', teamId: 'team-1' } })
  await expect.poll(() => app.tracked('StartVisit')).toHaveLength(1)
  expect([await app.stored('imChatRoomId'), await app.stored('teamId')]).toEqual(['', undefined])
  expect([await app.stored('distinctId'), await app.stored('trackingId')]).toEqual([undefined, undefined])
  expect([installations(), reports()]).toEqual([0, 0])
  const asked = page.waitForRequest('**/user/login')
  await signIn(app)
  expect(await (await asked).headerValue('X-DeviceModel')).toBe('')

  await expect.poll(() => app.stored('trackingId')).toBeTruthy()
  await expect.poll(() => [installations(), reports()]).toEqual([1, 1])
  await app.restart()
  await expect.poll(() => [installations(), reports()]).toEqual([1, 2])
})

test('a reload keeps the current team, and a fresh start does not', async ({ app, page }) => {
  await openHospitals(app)
  await page.evaluate(() => localStorage.setItem('teamId', '"team-1"'))
  await page.reload()
  await expect(app.screen.getByRole('option').first()).toBeVisible()
  expect(await app.stored('teamId')).toBe('team-1')

  await app.restart()
  expect(await app.stored('teamId')).toBeUndefined()
})

test('a broken connection is restored without a toast, and no log contains the token', async ({
  app,
  sandbox,
  page,
}) => {
  const printed: string[] = []
  page.on('console', (line) => printed.push(line.text()))
  await openHospitals(app, { storage: { dev_mode: true } })
  await expect.poll(() => sockets(sandbox)).toBe(1)

  sandbox.control('dropNext', { path: '/im/message/getWebSocketUrl' })
  sandbox.control('dropSocket')
  await expect.poll(() => app.tracked('onOpen'), { timeout: 15_000 }).toHaveLength(2)
  expect(await app.toast.allInnerTexts()).not.toContain('网络不稳定')
  sandbox.control('pushMessage', { type: 'DiscussMeetingNotice', json: '{"commandId":"c1"}' })
  await expect
    .poll(() => app.tracked('develop_discuss_meeting_notice_success'))
    .toEqual([{ commandId: 'c1' }])

  const { token, ...otherKeys } = await page.evaluate(() => ({ ...localStorage }))
  expect(JSON.stringify([otherKeys, app.analytics, printed])).not.toContain(JSON.parse(token))
})

test('an ended sign-in shows one sign-in screen, and the same doctor goes on where the work was @main-road', async ({
  app,
  sandbox,
  screen,
}) => {
  await openHospitals(app)
  await expect.poll(() => sockets(sandbox)).toBe(1)
  endSignInAt(sandbox, SEARCH)
  await search(app)

  await app.expectRoute('pages/login')
  await expect.poll(() => sockets(sandbox)).toBe(0)
  expect(await app.routes()).toEqual(['pages/physician/hospital', 'pages/login'])
  expect((await app.toast.allInnerTexts()).join('')).toBe('')
  expect(sandbox.received('/user/logout')).toHaveLength(1)
  expect(await app.stored('token')).toBeUndefined()

  await signIn(app)
  await app.expectRoute('pages/physician/hospital')
  await expect(screen.getByPlaceholder('搜索医院')).toHaveValue('医院')
  await expect.poll(app.routes).toEqual(['pages/physician/hospital'])
  await expect.poll(() => sockets(sandbox)).toBe(1)
})

test('a form outlives an ended sign-in, and no link shows it before its doctor is back', async ({
  app,
  sandbox,
  screen,
}) => {
  await app.open('/pages/contact')
  await app.visit(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await button(screen, '重新开具').click()
  await field(screen, '用药天数').fill('5')
  endSignInAt(sandbox, '/trade/get')
  await button(screen, '重新提交').click()
  await app.expectRoute('pages/login')
  await app.visit('/pages/home')
  await expect(app.page).toHaveURL(/login/)
  await app.expectRoute('pages/login')

  await signIn(app)
  await app.expectRoute('pages/inquiry/add-prescription')
  await expect(field(screen, '用药天数')).toHaveValue('5')
})

test('a tab sends nothing in the name of somebody whom another tab has signed in', async ({
  app,
  page,
  sandbox,
}) => {
  await openHospitals(app)
  await app.screen.getByPlaceholder('搜索医院').fill('医院')
  const asked = sandbox.received(SEARCH).length
  await page.evaluate(
    (stored) => {
      for (const [key, value] of Object.entries(stored)) localStorage.setItem(key, JSON.stringify(value))
    },
    signInStorage(sandbox, 'member'),
  )
  // The tab may have noticed the new session already, through any other call.
  await page.keyboard.press('Enter')
  await app.expectRoute('pages/home')
  expect(sandbox.received(SEARCH)).toHaveLength(asked)
})

test('a link opens its page, but none that would show a text or take an action from the address', async ({
  app,
  page,
  sandbox,
}) => {
  await openHospitals(app)
  const follow = async (route: string) => {
    await page.goto('about:blank')
    await page.goto(`/?link=${encodeURIComponent(`tavio://${route}`)}#${HOSPITALS}`)
    await expect(page).not.toHaveURL(/link=/)
  }

  await follow('/pages/user/identified?shareKey=share-1')
  await expect.poll(app.routes).toEqual(['pages/user/identified'])
  expect(page.url()).not.toContain('link=')
  await page.reload()
  await app.expectRoute('pages/user/identified')
  const visit = { shareKey: 'share-1', visitUrl: '/pages/user/identified?shareKey=share-1' }
  await expect.poll(() => sandbox.received('/paas/share/visit/add')).toEqual([{ model: visit }])
  // A user with a session goes straight to the page, without the sign-in screen.
  await follow(`/pages/login?cb=${encodeURIComponent('/pages/user/identified')}`)
  await expect.poll(app.routes).toEqual(['pages/user/identified'])
  await follow('/pages/login')
  await expect.poll(app.routes).toEqual(['pages/home'])

  for (const route of [
    'pages/dev-config',
    '/pages/signView?url=https://example.com',
    '/pages/custom-webview?src=https://example.com',
    '/pages/patient/manage/team/confirm?transferType=PHYSICIAN&doctorId=member',
    '/pages/picView?title=检验报告：林半夏&url=https://example.com/1.png',
    '/pages/inquiry/pdf-view?filePath=https://example.com/1.pdf',
  ]) {
    await follow(route)
    await expect(app.screen.getByRole('option').first()).toBeVisible()
    expect(await app.routes()).toEqual(['pages/physician/hospital'])
  }
})

test('a tapped notice opens its page on top', async ({ app }) => {
  await providePush(app)
  await openHospitals(app)
  await tapNotice(app, { payload: '{' })
  // A notification opens only pages that links may open, too.
  await tapNotice(app, { payload: { pagePath: '/pages/signView?url=https://example.com' } })
  await tapNotice(app, { payload: '{"pagePath":"/pages/user/identified"}' })
  await expect.poll(app.routes).toEqual(['pages/physician/hospital', 'pages/user/identified'])
})

test.describe('an update that the server asks for', () => {
  async function accept(app: App, sandbox: Sandbox) {
    await openHospitals(app)
    sandbox.control('askUpdateNext', { path: SEARCH, forced: true })
    await search(app)
    await app.page.getByRole('dialog').getByRole('button', { name: '立即更新' }).click()
  }

  for (const [kind, told, installs] of [
    ['good', '更新成功', 1],
    ['tampered', '更新失败', 0],
    ['outdated', '更新失败', 0],
    ['missing', '下载失败', 0],
  ] as const) {
    test(`the ${kind} package ends in "${told}"`, async ({ app, sandbox }) => {
      const key = sandbox.control('offerUpdate', { kind })
      await app.provide('installer', (key) => ({ ...key, install: async () => true }), key)
      await accept(app, sandbox)
      await app.expectToast(told)
      expect(app.provided('installer.install')).toHaveLength(installs)
      expect(sandbox.received('/actions/app-version/get')).toMatchObject([{ source: 'server-1002' }])
    })
  }

  test('opens in the browser where the app cannot install it', async ({ app, page, sandbox }) => {
    sandbox.control('offerUpdate')
    const download = page.waitForEvent('popup')
    await accept(app, sandbox)
    await download
  })
})

test('the app starts on broken and full storage', async ({ app, page }) => {
  await page.addInitScript(() => {
    if (location.protocol !== 'http:') return
    for (const key of ['user', 'userInfo', 'userPlatform', 'teamInfo', 'ENV'])
      localStorage.setItem(key, '{"a":')
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError')
    }
  })
  await page.goto('/#/pages/login')
  await expect(app.screen.getByLabel('手机号')).toBeVisible()
})

test('a garbled reply, a time-out and a dead server leave the page usable', async ({
  app,
  sandbox,
  page,
}) => {
  await page.clock.install()
  await openHospitals(app)

  for (const fault of ['garbleNext', 'holdNext'] as const) {
    sandbox.control(fault, { path: SEARCH })
    await search(app, fault)
    await expect.poll(() => JSON.stringify(sandbox.received(SEARCH))).toContain(fault)
  }
  await page.clock.fastForward(20_000)
  await app.expectToast('网络不稳定')
  await page.clock.fastForward(3000)
  await expect(page.getByText('网络不稳定', { exact: true })).toBeHidden()

  sandbox.control('dropNext', { path: SEARCH })
  await search(app)
  await app.expectToast('网络不稳定')
})
