import { createHash } from 'node:crypto'
import type { Locator } from '@playwright/test'
import { postMessage } from '../../sandbox/chat/post'
import { PATIENT } from '../../sandbox/seed/patients'
import { reportSheet } from '../../sandbox/seed/pictures'
import { TEAM } from '../../sandbox/seed/teams'
import { openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { openOnTop } from '../support/openOnTop'

const LUNG = { teamId: TEAM.main, patientId: PATIENT.lung }
const webPage = (src: string, more = {}) => `/pages/webview?${new URLSearchParams({ src, ...more })}`
const embedded = (screen: Locator) => screen.frameLocator('iframe')

/** The sandbox's address with another host name, which the app doesn't trust. */
const elsewhere = (url: string) => url.replace('127.0.0.1', 'localhost')

test("a server's page opens in a frame that cannot reach the app, and the visit is reported @main-road", async ({
  app,
  screen,
}) => {
  const src = '{api}/meta-data/value/PhysicianPrivacyPolicy'
  await app.open('/pages/test')
  await openOnTop(app.page, 'pages/webview', webPage(src, { title: '政策' }))

  await expect(screen.getByRole('heading', { name: '政策' })).toBeVisible()
  const heading = embedded(screen).getByRole('heading', { name: '隐私政策' })
  await expect(heading).toBeVisible()
  await expect(heading.evaluate(() => parent.localStorage.length)).rejects.toThrow('SecurityError')

  await screen.getByRole('button', { name: '返回' }).click()
  await expect
    .poll(() => app.tracked('doctor_visit_article'))
    .toMatchObject([{ article_id: createHash('md5').update(src).digest('hex'), article_type: 'banner' }])
})

test('links followed inside a closed web page cost no presses of the back key', async ({
  app,
  page,
  screen,
}) => {
  await app.open('/pages/test')
  await app.visit('/pages/picView')
  await app.expectRoute('pages/picView')
  await app.visit('/pages/contact')
  await embedded(screen)
    .getByRole('heading')
    .evaluate(() => location.assign('/view/mini-program.html'))
  await expect(embedded(screen).getByText('已跳转')).toBeVisible()

  await screen.getByRole('button', { name: '返回' }).click()
  await expect(page).toHaveURL(/picView$/)
  await app.back()
  await app.expectRoute('pages/test')
})

test('only web addresses are loaded', async ({ app, screen }) => {
  for (const address of [webPage('javascript:alert(1)'), webPage('data:text/html,x')]) {
    await app.open(address)
    await expect(screen.getByText('链接无效')).toBeVisible()
    await expect(screen.locator('iframe')).toHaveCount(0)
  }
})

test('a page of our own greets the doctor, shares itself and goes back', async ({ app, screen, sandbox }) => {
  await app.provide('share', () => ({ toWeChat: async () => {} }))
  await app.open('/pages/test')
  await app.visit(webPage(`${sandbox.url}/view/custom.html?iscustom=1`))

  await expect(screen.locator('iframe')).toHaveAttribute('allow', 'fullscreen')
  await embedded(screen)
    .getByText('林知远，您好')
    .evaluate(() => {
      const share = { navigateBackDelta: 'WXSceneSession', url: 'https://stranger.example/' }
      parent.postMessage({ data: share }, '*')
    })
  await embedded(screen).getByRole('button', { name: '分享给好友' }).click()
  const href = `${sandbox.url}/view/custom.html?isMySelf=false&userId=doctor`
  await expect
    .poll(() => app.provided('share.toWeChat'))
    .toMatchObject([['WXSceneSession', { title: 'Tavio | 2023年终报告来啦~', href }]])

  await embedded(screen).getByRole('button', { name: '返回' }).click()
  await app.expectRoute('pages/test')
})

test("a link in a patient's message opens inside only if it leads to a page of our own", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const own = `${sandbox.url}/view/mini-program.html`
  for (const content of [elsewhere(own), own])
    postMessage(sandbox.world, LUNG, { from: 'patient', msgType: 'Text', content })

  const [outside] = await Promise.all([
    page.context().waitForEvent('page'),
    log.getByRole('link', { name: elsewhere(own) }).click(),
  ])
  await expect(outside.getByText('已跳转')).toBeVisible()
  expect(await outside.evaluate(() => window.opener)).toBeNull()
  await app.expectRoute('pages/inquiry/index')

  await log.getByRole('link', { name: own }).click()
  await expect(embedded(screen).getByText('已跳转')).toBeVisible()
})

test('a foreign web page is never shown inside the app', async ({ app, page, screen, sandbox }) => {
  const stranger = `${elsewhere(sandbox.url)}/view/custom.html?iscustom=1`
  await app.open(webPage(stranger))
  await expect(screen.locator('iframe')).toHaveCount(0)
  const [outside] = await Promise.all([
    page.context().waitForEvent('page'),
    screen.getByRole('button', { name: '在浏览器中打开' }).click(),
  ])
  await expect(outside.getByText('访客，您好')).toBeVisible()

  await app.open(webPage(`${sandbox.url}/view/mini-program.html`))
  await embedded(screen)
    .getByRole('heading')
    .evaluate((_, address) => location.assign(address), stranger)
  await expect.poll(() => app.uncaught.splice(0).join()).toContain('stopped http://localhost')
  await expect(screen.getByText('这是外部网页 localhost')).toBeVisible()
})

test('hostile markup runs nothing and keeps its formatting', async ({ app, page, screen, sandbox }) => {
  const attack = "throw new Error('ran')"
  const value = `<p style="color: rgb(255, 0, 0)" onclick="${attack}">红字<strong>加粗</strong></p>
    <script>${attack}</script><img src="/none.png" onerror="${attack}"><style>body { display: none }</style>
    <a href="javascript:${attack}">陷阱</a> <a href="${sandbox.url}/view/mini-program.html">链接</a>`
  sandbox.control('setMetaData', { code: 'AboutUs', value })
  await app.open('/pages/commonpage/index?type=AboutUs')

  await expect(screen.getByRole('heading', { name: '关于我们' })).toBeVisible()
  await expect(screen.getByText('红字')).toHaveCSS('color', 'rgb(255, 0, 0)')
  await screen.locator('strong', { hasText: '加粗' }).click()
  await screen.getByText('陷阱').click()
  await screen.getByRole('link', { name: '链接' }).click()
  await expect(embedded(screen).getByText('已跳转')).toBeVisible()

  sandbox.control('setMetaData', { code: 'AboutUs', value: '<p>新的介绍</p>' })
  await page.goBack()
  await expect(screen.getByText('新的介绍')).toBeVisible()
})

test('customer service is told who writes, with as many teams as fit', async ({ app, screen }) => {
  await app.open('/pages/contact', { as: 'manyTeams' })

  await embedded(screen).getByText('客服收到的来访信息').click()
  const params = embedded(screen).getByRole('row', { name: /^params/ })
  await expect(params).toContainText('"姓名":"钱广联"')
  await expect(params).toContainText(/"所属团队":"[^"]+；/)
  const address = decodeURIComponent((await screen.locator('iframe').getAttribute('src')) ?? '')
  expect(address.length).toBeLessThanOrEqual(1000)
})

test('a picture opens in the viewer @main-road', async ({ app, page, screen, sandbox }) => {
  const url = reportSheet(sandbox.world, '电子处方', ['示例'])
  await app.open(`/pages/picView?url=${encodeURIComponent(url)}`)

  await screen.getByRole('button', { name: '文件预览' }).click()
  await expect(page.getByRole('dialog', { name: '图片预览' })).toBeVisible()
})

test('the jump page works signed out: it follows the link, offers it again, or says where to look', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  for (const link of ['', 'about:blank']) {
    sandbox.control('setJumpLink', { link })
    await app.open('/pages/jumpChat', { as: null })
    await expect(screen.getByText('打开微信，搜索【随诊汇】')).toBeVisible()
  }

  sandbox.control('setJumpLink', { link: `${sandbox.url}/view/mini-program.html` })
  await page.reload()
  await expect(page.getByText('已跳转')).toBeVisible()

  sandbox.control('setJumpLink', { link: 'weixin://dl/business/?t=sandbox' })
  await app.open('/pages/jumpChat', { as: null })
  await expect(screen.getByRole('button', { name: '前往【泓屿肿瘤互联网医院】小程序' })).toBeVisible()
})
