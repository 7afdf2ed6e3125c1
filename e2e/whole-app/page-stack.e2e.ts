import type { Locator } from '@playwright/test'
import { withQuery } from '@/runtime/address'
import { PLAN } from '../../sandbox/seed/plans'
import { TEAM } from '../../sandbox/seed/teams'
import { answer, button, tap } from '../support/buttons'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'

const CONTACT = '/pages/contact'
const HOSPITALS = '/pages/physician/hospital'
const EXAMPLES = '/pages/commonpage/index?type=Examples'
const INTRO = '/pages/physician/intro?id=older-doctor'
const textOf = (team: string) => `/pages/team/editContent?id=${team}&type=specialty`

const scrollTop = (screen: Locator) => screen.locator('main').evaluate((body) => body.scrollTop)

test('a covered page is out of reach and comes back as it was left @main-road', async ({
  app,
  page,
  screen,
}) => {
  await app.open(HOSPITALS)
  await screen.getByRole('option').nth(15).scrollIntoViewIfNeeded()
  const scrolled = await scrollTop(screen)
  expect(scrolled).toBeGreaterThan(0)

  await app.visit(CONTACT)
  await app.expectRoute('pages/contact')
  await expect(page.getByRole('option')).toHaveCount(0)

  await app.back()
  await app.expectRoute('pages/physician/hospital')
  expect(await scrollTop(screen)).toBe(scrolled)

  await page.goForward()
  await app.expectRoute('pages/contact')
})

test('one route is open twice, and the arrow and the browser go back in step', async ({
  app,
  page,
  screen,
}) => {
  const field = screen.getByRole('textbox')
  await app.open(CONTACT)
  await app.visit(textOf(TEAM.main))
  await field.fill('改过的第一页')
  await app.visit(textOf(TEAM.paid))
  await expect(field).not.toHaveValue('改过的第一页')

  await screen.getByRole('button', { name: '返回' }).click()
  await expect(field).toHaveValue('改过的第一页')
  await expect(page).toHaveURL(`/#${textOf(TEAM.main)}`)

  await app.back()
  await answer(app, '暂不保存')
  await expect.poll(app.routes).toEqual(['pages/contact'])
})

test('a reload keeps the page, its odd query and the way back @main-road', async ({
  app,
  page,
  sandbox,
  screen,
}) => {
  const keywords = 'a&b=c #1 100% %26 x+y? 肺癌/随访'
  const asked = () => sandbox.received('/im/group/searchByFilter').map(({ query }) => query?.keywords)
  await app.open(HOSPITALS)
  await app.visit(withQuery('/pages/search/search-list-text', { keywords, imChatRoomId: 'any' }))
  await expect.poll(asked).toEqual([keywords])

  await page.reload()
  await expect.poll(asked).toEqual([keywords, keywords])

  await app.back()
  await expect(screen.getByRole('option').first()).toBeVisible()
})

test('a reloaded page stays in the team that the page below it names', async ({
  app,
  page,
  sandbox,
  screen,
}) => {
  await app.open(withQuery('/pages/management-plan/detail', { id: PLAN.breast }), {
    storage: { teamId: TEAM.main },
  })
  await expect(screen.getByText('乳腺癌术后随访计划')).toBeVisible()
  await app.visit(withQuery('/pages/management-plan/patient-list', { planId: PLAN.breast }))
  const teams = () => sandbox.received('/management-plan/patient/list4Sort').map(({ query }) => query?.teamId)
  await expect.poll(teams).toEqual([TEAM.paid])
  await page.reload()
  await expect.poll(teams).toEqual([TEAM.paid, TEAM.paid])
})

test('the forward button opens a page only above the one that led to it, and no picker', async ({
  app,
  page,
  sandbox,
  screen,
}) => {
  await app.open(CONTACT, { storage: { teamId: TEAM.main } })
  await app.visit(withQuery('/pages/management-plan/detail', { id: PLAN.breast }))
  await expect(screen.getByText('乳腺癌术后随访计划')).toBeVisible()
  await app.visit(withQuery('/pages/management-plan/patient-list', { planId: PLAN.breast }))
  const teams = () => sandbox.received('/management-plan/patient/list4Sort').map(({ query }) => query?.teamId)
  await expect.poll(teams).toEqual([TEAM.paid])
  await page.evaluate(() => history.go(-2))
  await app.expectRoute('pages/contact')
  await app.forward(2)
  await expect(screen.getByText('乳腺癌术后随访计划')).toBeVisible()
  await app.forward()
  await expect.poll(teams).toEqual([TEAM.paid, TEAM.paid])

  await app.visit('/pages/patient/message/batch?type=Text')
  await tap(screen, /发送给谁/)
  await app.expectRoute('pages/patient/warning/patients_select')
  await app.back()
  await app.expectRoute('pages/patient/message/batch')
  await app.forward()
  await app.expectRoute('pages/patient/message/batch')
})

test('neither a jump over several pages nor a link to a tab drops unsaved edits', async ({
  app,
  page,
  screen,
}) => {
  await app.open(CONTACT)
  await app.visit(INTRO)
  await screen.getByRole('textbox').fill('新简介')
  await app.visit(HOSPITALS)
  await app.expectRoute('pages/physician/hospital')
  await page.evaluate(() => history.go(-2))
  await expect(screen.getByRole('textbox')).toHaveValue('新简介')
  await expect(page).toHaveURL(/intro/)

  // The second address is that of a link in a chat. The third one leads to the home, since the page is a data manager's.
  for (const address of ['/pages/user', '/pages/webview?src=/pages/user', '/pages/dataManage/detail']) {
    await app.visit(address)
    await answer(app, '取消')
    await expect(screen.getByRole('textbox')).toHaveValue('新简介')
  }
  await app.visit('/pages/dataManage/patient')
  await answer(app, '暂不保存')
  await expect.poll(app.routes).toEqual(['pages/home'])
})

test('going home or signing out asks about unsaved edits on a covered page', async ({
  app,
  page,
  screen,
}) => {
  await app.open(INTRO)
  await screen.getByRole('textbox').fill('新简介')

  // The back key leads from here to the home, past all pages below.
  await app.visit('/pages/medical/index?source=caseFile')
  await expect(screen).toContainText('全部会议')
  await app.back()
  await answer(app, '取消')
  await expect(screen.getByRole('textbox')).toHaveValue('新简介')

  await app.visit('/pages/user/setting/index')
  await tap(screen, '退出登录')
  await expect(page.getByRole('dialog')).toContainText('填写的内容尚未保存，退出后会被删除')
})

test('a page that handles the back key itself lets the next press work as usual', async ({ app, screen }) => {
  await app.open(CONTACT, { as: 'refused' })
  await app.visit('/pages/user/userInfo')
  await expect(screen.getByText('执业证书照片不清晰')).toBeVisible()

  await app.back()
  await expect.poll(app.routes).toEqual(['pages/contact', 'pages/user/identified'])
  await expect(app.page).toHaveURL(/identified/)

  await app.back()
  await expect.poll(app.routes).toEqual(['pages/contact'])
})

test('a step back that the browser takes late closes no page opened since', async ({ app, page, screen }) => {
  await page.addInitScript(() => {
    const traverse = navigation.traverseTo.bind(navigation)
    const traverseTo = (key: string) => {
      const wait = new Promise((resolve) => setTimeout(resolve, 900))
      const done = wait.then(() => traverse(key).finished)
      return { committed: done, finished: done }
    }
    Object.assign(navigation, { traverseTo })
    addEventListener('popstate', () => (document.title = '已退回'), { once: true })
  })
  await app.open('/pages/user')
  const contact = screen.getByRole('button', { name: '联系客服' })
  await contact.click()
  await button(screen, '返回').click()
  await contact.click()
  await expect(page).toHaveTitle('已退回')
  await expect.poll(() => page.evaluate(() => history.state.depth)).toBe(1)
  expect(await app.routes()).toEqual(['pages/user', 'pages/user/feedback'])
})

test('a web frame whose page was replaced costs no press of the back button', async ({
  app,
  page,
  screen,
}) => {
  await app.open('/pages/user', { as: 'colleague-5' })
  await screen.getByRole('button', { name: '接诊设置' }).click()
  await screen.getByRole('button', { name: '立即签署' }).click()
  await screen.frameLocator('iframe').getByRole('button', { name: '签署成功' }).click()
  await expect(screen).toContainText('协议文件正在生成')
  await expect(page).toHaveURL(/onlineReceive/)

  for (let open = (await app.routes()).length; open > 1; open--) {
    await app.back()
    await expect.poll(app.routes).toHaveLength(open - 1)
  }
})

test('a page that opens during the toast after a save is not closed in its place', async ({
  app,
  page,
  screen,
}) => {
  await page.clock.install()
  await app.open(HOSPITALS)
  await app.visit('/pages/user/feedback')
  await screen.getByLabel('反馈意见').fill('希望支持夜间模式')
  await page.clock.pauseAt(Date.now() + 10_000)
  await screen.getByRole('button', { name: '发送' }).click()
  await expect(app.toast).toBeVisible()
  await app.visit(EXAMPLES)
  await app.expectRoute('pages/commonpage/index')

  await page.clock.runFor(3000)
  await page.clock.resume()
  await app.expectRoute('pages/commonpage/index')
  await app.back()
  await expect.poll(app.routes).toEqual(['pages/physician/hospital'])
})

test('an unknown route gives a message and leaves the app where it was', async ({ app, page }) => {
  await app.open(CONTACT)
  for (const address of ['/pages/nowhere', '/constructor?x=1']) {
    await app.visit(address)
    await app.expectToast('页面不存在')
    await expect(page).toHaveURL(`/#${CONTACT}`)
  }

  await app.visit(EXAMPLES)
  await expect.poll(app.routes).toEqual(['pages/contact', 'pages/commonpage/index'])
})

for (const kind of ['js', 'css']) {
  test(`a page whose ${kind} fails to load says so, and opens at the next try`, async ({
    app,
    page,
    screen,
  }) => {
    await app.open(CONTACT)
    const file = `**/HospitalSearchPage-*.${kind}*`
    await page.route(file, (route) => route.abort())
    await app.visit(HOSPITALS)
    await expect(button(screen, '重新加载')).toBeVisible()

    await page.unroute(file)
    await tap(screen, '重新加载')
    await expect(screen.getByRole('option').first()).toBeVisible()
    await app.back()
    await app.expectRoute('pages/contact')
  })
}

test('a script that failed to load is loaded again by a restart, after a question', async ({
  app,
  page,
  screen,
}) => {
  const field = screen.getByRole('textbox')
  await app.open(textOf(TEAM.main))
  await field.fill('周三下午接诊')
  let isBroken = true
  await page.route('**/plans-*.js', (route) => (isBroken ? route.abort() : route.fallback()))
  await app.visit('/pages/management-plan/list')
  await expect(button(screen, '重新加载')).toBeVisible()

  isBroken = false
  await tap(screen, '重新加载')
  await answer(app, '取消')
  await expect(button(screen, '重新加载')).toBeVisible()
  await tap(screen, '重新加载')
  await answer(app, '重启')
  await expect(screen.getByText('肺癌靶向治疗随访计划')).toBeVisible()
  await app.back()
  await expect(field).toHaveValue('周三下午接诊')
})

test('while a page loads slowly, back and other pages answer at once', async ({ app, page, screen }) => {
  await app.open(CONTACT)
  let release = () => {}
  const held = new Promise<void>((resolve) => (release = resolve))
  await page.route('**/HospitalSearchPage-*.js', async (route) => {
    await held
    await route.continue()
  })
  await app.visit(HOSPITALS)
  await expect(screen.getByRole('progressbar')).toBeVisible()
  await app.back()
  await app.expectRoute('pages/contact')
  await app.visit(EXAMPLES)
  await app.expectRoute('pages/commonpage/index')
  release()
  await expect.poll(app.routes).toEqual(['pages/contact', 'pages/commonpage/index'])
})

test('a tab that loads slowly has the tab bar, and back leads to the home', async ({ app, page, screen }) => {
  await app.open('/pages/home')
  await page.route('**/MessageCentrePage-*.js', () => {})
  const tabs = screen.getByRole('navigation', { name: '主导航' })
  await tap(tabs, /消息/)
  await expect(screen.getByRole('progressbar')).toBeVisible()
  await app.back()
  await app.expectRoute('pages/home')

  await tap(tabs, /消息/)
  await tap(tabs, /我的/)
  await app.expectRoute('pages/user')
})

test('when a new version has taken the place of the old files, the app offers it and goes on', async ({
  app,
  page,
  screen,
}) => {
  await app.open(CONTACT)
  await page.route('**/HospitalSearchPage-*.js*', (route) => route.fulfill({ status: 404 }))
  await page.route('/', (route) => route.fulfill({ body: '<script type="module" src="/new.js"></script>' }))
  await app.visit(HOSPITALS)
  await expect(button(screen, '加载新版本')).toBeVisible()

  await page.unrouteAll()
  await tap(screen, '加载新版本')
  await expect(screen.getByRole('option').first()).toBeVisible()
  await app.back()
  await app.expectRoute('pages/contact')
})

test('the app starts when every stored value is broken JSON', async ({ app, page, screen }) => {
  await app.open(EXAMPLES)
  await page.addInitScript(() => {
    const more = ['teamInfo', 'imListRangeConfig', 'globalControlConfig', 'ENV', 'apiHost']
    for (const key of [...Object.keys(localStorage), ...more]) localStorage.setItem(key, '{"broken')
  })
  await page.reload()
  await expect(screen.getByRole('heading').first()).toBeVisible()
})

test('the app starts and loads data when storage is full', async ({ app, page, screen }) => {
  await app.open(HOSPITALS)
  await page.addInitScript(() => {
    Storage.prototype.setItem = () => {
      throw new DOMException('full', 'QuotaExceededError')
    }
  })
  await page.reload()
  await expect(screen.getByRole('option').first()).toBeVisible()
})

test('after a reply that is not JSON the doctor can try again', async ({ app, sandbox, screen }) => {
  sandbox.control('garbleNext', { path: '/careSite/list' })
  await app.open(HOSPITALS)
  await screen.getByRole('button', { name: '重新加载' }).click()
  await expect(screen.getByRole('option').first()).toBeVisible()
})

test('a call that gets no reply ends after 20 s with a message', async ({ app, page, sandbox, screen }) => {
  await page.clock.install()
  await interrupt(sandbox, '/careSite/list', () => app.open(HOSPITALS))
  await page.clock.fastForward(20_000)
  await app.expectToast('网络不稳定')
  await expect(screen.getByRole('button', { name: '重新加载' })).toBeVisible()
})

test('a save that a gateway answers in the place of the server says so', async ({ app, sandbox, screen }) => {
  await app.open(INTRO)
  await screen.getByRole('textbox').fill('擅长肺癌')
  sandbox.control('garbleNext', { path: '/physician/updateIntro' })
  await screen.getByRole('button', { name: '保存' }).click()
  await app.expectToast('网络不稳定')
  await expect(screen.getByRole('textbox')).toHaveValue('擅长肺癌')
})

test('with the server dead a save says so and keeps what was typed', async ({ app, sandbox, screen }) => {
  await app.open(INTRO)
  await screen.getByRole('textbox').fill('擅长肺癌')
  await sandbox.close()
  await screen.getByRole('button', { name: '保存' }).click()
  await app.expectToast('网络不稳定')
  await expect(screen.getByRole('textbox')).toHaveValue('擅长肺癌')
  await expect(screen.getByRole('button', { name: '保存' })).toBeEnabled()
})

test('a page opened offline loads by itself once the network is back', async ({ app, page, screen }) => {
  await app.open('/pages/user')
  for (const missing of ['暂时无法显示内容', /暂时无法显示/]) {
    await page.context().setOffline(true)
    await app.visit(`/pages/management-plan/edit?id=${PLAN.unused}`)
    await expect(screen.getByText(missing)).toBeVisible()
    await page.context().setOffline(false)
    await expect(screen.getByLabel('管理计划名称')).toBeVisible()
    await app.back()
    await app.expectRoute('pages/user')
  }
})
