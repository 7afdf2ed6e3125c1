import dayjs from 'dayjs'
import { hospitalReturns } from '../../sandbox/plans/appointments'
import { consultationsIn } from '../../sandbox/seed/consultations'
import { issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { TEAM } from '../../sandbox/seed/teams'
import { button, tap } from '../support/buttons'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { currentTab } from '../support/patientPage'
import { pullDown } from '../support/swipe'

const FIRST_START = { 'quick-home-guide': undefined }

test('banners, the card and the counts lead to their screens, and a pull refreshes @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open()
  await expect(screen.getByRole('heading', { name: /好!\s*林知远/ })).toBeVisible()
  await expect(screen.getByRole('navigation', { name: '快捷入口' }).getByRole('button')).toHaveCount(8)

  await tap(app.screen, '邀请患者扫码报到')
  await app.expectRoute('pages/physician/business-card')
  await app.back()
  for (const area of ['问诊管理', '日常管理', '科研管理']) {
    for (const position of [1, 2]) {
      const cell = screen.getByRole('group', { name: area }).getByRole('button').nth(position)
      const [count, name] = (await cell.innerText()).replace('+', '').split(/\s+/)
      await cell.click()
      await expect(screen.getByRole('tab', { selected: true })).toContainText(`${name}(${count})`)
      await app.back()
      await app.expectRoute('pages/home')
    }
  }
  await expect
    .poll(() => app.tracked('doc_home_task_research')[0])
    .toMatchObject({ user_id: 'doctor', name: '科研管理', type: 0 })

  await screen.getByRole('main').evaluate((main) => main.scrollTo(0, 0))
  await expect(button(app.screen, /\+1\s*随访服务包/)).toBeVisible()
  await app.page.waitForLoadState('networkidle')
  sandbox.control('setUnread', { count: 0 })
  await pullDown(app.page)
  await expect(button(app.screen, /\+0\s*随访服务包/)).toBeVisible()
})

test('the schedule follows the chosen day and its head sticks', async ({ app, screen, sandbox, page }) => {
  await page.setViewportSize({ width: 375, height: 280 })
  await app.open()
  const schedule = screen.getByRole('region', { name: '我的日程' })
  await schedule.getByRole('tab', { name: '今日入院' }).click()
  await expect(schedule).toContainText('团队名称：肿瘤全程管理组')
  await screen.getByRole('main').evaluate((main) => main.scrollTo(0, main.scrollHeight))
  await expect(schedule.getByRole('heading')).toBeInViewport()

  await page.setViewportSize({ width: 375, height: 812 })
  const other = dayjs().date(dayjs().date() === 1 ? 2 : 1)
  await tap(app.screen, /^[\d-]{10}$/)
  await tap(screen.getByRole('dialog'), String(other.date()))
  await expect.poll(() => sandbox.received('/app/home/schedule').at(-1)?.day).toBe(other.format('YYYY-MM-DD'))
  await tap(app.screen, '回到今天')
  await expect(schedule.getByText('今天', { exact: true })).toBeVisible()
})

test('the schedule moves on with the day, and never shows one day under another', async ({
  app,
  screen,
  sandbox,
  page,
}) => {
  const tomorrow = dayjs().add(1, 'day').format('YYYY-MM-DD')
  const schedule = screen.getByRole('region', { name: '我的日程' })
  await page.clock.install({ time: dayjs().endOf('day').subtract(1, 'minute').toDate() })
  await app.open()
  await expect(schedule.getByRole('button', { name: /查看详情/ }).first()).toBeVisible()

  await interrupt(sandbox, '/app/home/schedule/count', () => page.clock.fastForward(90_000))
  await expect(schedule).toContainText(tomorrow)
  await expect(schedule.getByText('今天', { exact: true })).toBeVisible()
  await expect(schedule.getByRole('button', { name: /查看详情/ })).toHaveCount(0)
  await expect(schedule.getByRole('tab')).toHaveCount(0)
  sandbox.control('failNext', { path: '/app/home/schedule' })
  sandbox.control('release')
  await button(schedule, '重新加载').click()
  await expect(schedule.getByRole('button', { name: /查看详情/ }).first()).toBeVisible()

  await app.page.getByRole('button', { name: '患者' }).last().click()
  await interrupt(sandbox, '/app/home/schedule/count', () =>
    app.page.getByRole('button', { name: '主页' }).last().click(),
  )
  await schedule.getByRole('tab', { name: 'MDT问诊' }).click()
  sandbox.control('release')
  await page.waitForLoadState('networkidle')
  await expect(schedule.getByRole('tab', { selected: true })).toContainText('MDT问诊')

  // The rows of a tab arrive only after another day has been chosen.
  await interrupt(sandbox, '/app/home/schedule', () =>
    schedule.getByRole('tab', { name: '今日入院' }).click(),
  )
  await tap(app.screen, tomorrow)
  await interrupt(sandbox, '/app/home/schedule/count', () =>
    tap(screen.getByRole('dialog'), String(dayjs(tomorrow).date() === 1 ? 2 : 1)),
  )
  const late = page.waitForResponse('**/app/home/schedule')
  sandbox.control('release', { path: '/app/home/schedule' })
  await (await late).finished()
  await expect(schedule.getByRole('tab')).toHaveCount(0)
  await expect(schedule.getByRole('button', { name: /查看详情/ })).toHaveCount(0)
})

test('pulling down the home reloads the rows of the schedule together with their count', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const meetings = screen.getByRole('tab', { name: 'MDT问诊' })
  await app.open()
  await meetings.click()
  await expect(button(screen, /进入问诊/).first()).toBeVisible()
  await interrupt(sandbox, '/app/home/schedule/count', () => pullDown(page))
  await meetings.click()
  for (const order of consultationsIn(sandbox.world)) order.cancelledAt = Date.now()
  sandbox.control('delayNext', { path: '/app/home/schedule', ms: 1500 })
  sandbox.control('release')
  await expect(page.getByText('加载中')).toBeHidden()
  expect(await button(screen, /进入问诊/).count()).toBe(0)
  await expect(meetings).toHaveText('MDT问诊(0)')
})

test('a return to hospital opens its plan, an admission the overview', async ({ app, screen, sandbox }) => {
  const [due] = hospitalReturns(sandbox.world)
  const plan = issuedPlansIn(sandbox.world).find(({ id }) => id === due?.targetId)
  for (const task of plan?.nodes.flatMap(({ tasks }) => tasks) ?? [])
    if (task.id === due?.id) task.postponedTo = dayjs().format('YYYY-MM-DD')

  await app.open()
  await button(app.screen, new RegExp(`管理计划：${due?.remark}`))
    .first()
    .click()
  await expect(currentTab(screen)).toContainText('管理计划')
  await expect(screen).toContainText(due?.remark ?? 'a plan')

  await app.open()
  await screen.getByRole('tab', { name: '今日入院' }).click()
  await button(app.screen, /团队名称：/)
    .first()
    .click()
  await expect(currentTab(screen)).toContainText('概览')
})

test("a banner's web page reports the visit under the banner's title", async ({ app }) => {
  await app.open()
  await button(app.screen, '全程管理入门指南').dispatchEvent('click')
  await app.expectRoute('pages/webview')
  await expect(app.screen.locator('iframe')).toBeAttached()
  await app.back()
  await expect
    .poll(() => app.tracked('doctor_visit_article'))
    .toMatchObject([{ article_name: '全程管理入门指南' }])
})

test('the invitations to open reception lead to its settings', async ({ app, page, screen, sandbox }) => {
  sandbox.control('inviteToMdt', { user: 'teamless' })
  await app.open('/pages/home', { as: 'teamless' })
  await tap(app.screen, '立即前往')
  await expect(page).toHaveURL(/onlineReceive\?current=1/)
  await app.back()
  await app.expectRoute('pages/home')
  await expect(screen.getByRole('dialog')).toHaveCount(0)
  await tap(app.screen, /立即开通|去开通/)
  await expect(page).toHaveURL(/onlineReceive\?current=0/)
})

test('a new doctor is asked for the certification at each start, and sees the guide only once @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.page.setViewportSize({ width: 320, height: 480 })
  await app.open('/pages/home', { as: 'newcomer', storage: FIRST_START })
  await expect(screen.getByRole('dialog')).toContainText('您还未提交认证信息，去认证？')
  await tap(app.screen, '取消')
  await tap(app.screen, '下一步')
  await expect(button(app.screen, '知道啦')).toBeInViewport({ ratio: 1 })
  await tap(app.screen, '知道啦')
  await tap(app.screen, '立即开通')
  await app.expectRoute('pages/user/identified')

  await app.restart()
  await tap(app.screen, '取消')
  await expect.poll(() => sandbox.received('/tradeProject/popup').length).toBeGreaterThan(0)
  await expect(screen.getByRole('dialog')).toHaveCount(0)
})

test('during the review of the certification, only the business card opens from the home', async ({
  app,
  screen,
}) => {
  await app.open('/pages/home', { as: 'waiting' })
  await tap(app.screen, '知道了')
  for (const entry of ['学术资讯', '日常管理']) {
    await tap(app.screen, new RegExp(entry))
    await expect(screen.getByRole('dialog')).toContainText('认证信息审核中，请耐心等待')
    await tap(app.screen, '知道了')
  }
  await tap(app.screen, '我的名片')
  await app.expectRoute('pages/physician/business-card')
})

test('the start-up popups come one after another', async ({ app, page, sandbox }) => {
  for (const name of [
    'offerUpdate',
    'updateAgreements',
    'inviteToMdt',
    'pushCover',
    'announceEarnings',
  ] as const)
    sandbox.control(name)
  sandbox.control('holdNext', { path: '/tradeProject/popup' })
  await app.open()
  const dialog = page.getByRole('dialog')
  async function answer(text: string, name: string) {
    await expect(dialog).toHaveAccessibleName(new RegExp(text))
    await dialog.getByRole('button', { name, exact: true }).click()
  }

  // The guide joins the queue of popups shortly after the first popup. Nobody answers that one sooner.
  await expect(dialog).toContainText('更新提示')
  await page.evaluate(() => new Promise((joined) => setTimeout(joined, 300)))
  await answer('更新提示', '取消')
  await answer('《用户协议》', '同意')
  await expect(dialog).toContainText('在线接诊设置')
  await expect.poll(() => sandbox.received('/tradeProject/popup')).toHaveLength(1)
  const earnings = page.waitForResponse(/tradeProject/)
  sandbox.control('release')
  await earnings
  expect(sandbox.received('/api/message/precisePushSetting/popup')).toEqual([])
  await answer('在线接诊设置', '关闭')
  await answer('收益提醒', '关闭')
  await answer('活动推荐', '活动图片')
  await app.expectRoute('pages/physician/business-card')
  await expect
    .poll(() => app.tracked('doc_adpush_detail'))
    .toEqual([{ pushID: 'push-1', materialID: 'material-1' }])
})

const BLOCKS = {
  '/shortcut/list': '患教资料',
  '/page-module/get': '邀请患者扫码报到',
  '/app/home/backlog': '科研管理',
  '/app/home/schedule/count': '预约日期',
  '/user/current-get': undefined,
}

test('when one request fails, the other blocks still show', async ({ app, sandbox }) => {
  for (const [path, lost] of Object.entries(BLOCKS)) {
    sandbox.control('dropNext', { path, times: 9 })
    await app.open()
    for (const name of Object.values(BLOCKS))
      if (name && name !== lost) await expect(button(app.screen, new RegExp(name)).first()).toBeAttached()
    sandbox.control('clearFaults')
  }
})

test('shortcuts and a consultation of the day open their screens', async ({ app, screen }) => {
  // Without a current team the plan list asks for one, and the back key would only close that question.
  await app.open('/pages/home', { storage: { teamId: TEAM.main } })
  const shortcuts = screen.getByRole('navigation', { name: '快捷入口' })
  const ROUTES = {
    MDT问诊: 'pages/order/list',
    个人问诊: 'pages/order/list',
    随访服务包: 'pages/order/list',
    病例讨论: 'pages/medical/index',
    患教资料: 'pages/article/teaching-list',
    管理计划: 'pages/management-plan/list',
    年终报告: 'pages/custom-webview',
  } as const
  for (const [name, route] of Object.entries(ROUTES)) {
    await shortcuts.getByRole('button', { name }).click()
    await app.expectRoute(route)
    if (route === 'pages/order/list')
      await expect(screen.getByRole('tab', { name, selected: true })).toBeVisible()
    await app.back()
    await app.expectRoute('pages/home')
  }
  await expect.poll(() => app.tracked('doc_home_diamond')[0]).toMatchObject({ name: 'MDT问诊', type: 1 })

  // Each time the home page shows again, it selects the first schedule that has rows.
  await expect(async () => {
    await screen.getByRole('tab', { name: 'MDT问诊' }).click()
    await button(app.screen, /进入问诊/)
      .first()
      .click({ timeout: 1000 })
  }).toPass()
  await app.expectRoute('pages/order/detail')
})

test('a news shortcut opens the column that it names', async ({ app, screen }) => {
  await app.open()
  await tap(app.screen, '学术资讯')
  await app.expectRoute('pages/news/list')
  await expect(screen.getByRole('button', { name: '指南解读', exact: true })).toHaveAttribute(
    'aria-pressed',
    'true',
  )
})
