import { PATIENT } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { button, tap, tapLast } from '../support/buttons'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'

const TAB = '/pages/patient/list'

test('a statistic is about the default team, however early it is opened', async ({
  app,
  screen,
  sandbox,
}) => {
  await interrupt(sandbox, '/team/list', () =>
    app.open(TAB, { storage: { 'search_im_step1-guide': 'true', isShowTip: 'true' } }),
  )
  await tap(screen, '数据概览')
  await app.expectRoute('pages/team/patient-stats')
  sandbox.control('release')
  await expect(button(screen, /^肿瘤全程管理组/)).toBeVisible()
  const asked = () => sandbox.received('/patient/management-stats').map(({ teamId }) => teamId)
  await expect(screen.getByText('疾病种类')).toBeVisible()
  expect(asked()).toEqual([TEAM.main])
})

test('all teams stay chosen and the list keeps its place, wherever the doctor has been', async ({
  app,
  screen,
  sandbox,
}) => {
  test.slow()
  const tabBar = screen.getByRole('navigation', { name: '主导航' })
  const goTo = (name: string) => tapLast(tabBar, new RegExp(`^${name}`))

  await app.open(TAB, { storage: { 'search_im_step1-guide': 'true', isShowTip: 'true' } })
  await tap(screen, /^肿瘤全程管理组/)
  await screen.getByRole('option', { name: '全部团队' }).click()
  const count = screen.getByText('共50名患者')
  await expect(count).toBeVisible()

  // A patient of another team than the default one, far down the list.
  const row = screen.getByRole('article', { name: '白玉竹', exact: true })
  await expect(async () => {
    await screen.locator('main').evaluate((main) => main.scrollBy(0, 500))
    await expect(row).toBeInViewport({ timeout: 100 })
  }).toPass({ intervals: [20] })
  // A row half below the tab bar would move as it is tapped.
  await row.evaluate((article) => article.scrollIntoView({ block: 'center' }))
  const place = await row.boundingBox()

  const trips: Record<string, () => Promise<void>> = {
    'a patient': async () => {
      await tap(row, '查看详情')
      await tap(screen, /^备注/)
      await screen.getByLabel('患者备注').fill('对青霉素过敏')
      await tap(screen, '保存')
      await app.expectRoute('pages/patient/detail')
    },
    'a chat': async () => {
      await tap(row, '联系患者')
      await expect(screen.getByRole('log').getByRole('article').first()).toBeAttached()
    },
    'an order': async () => {
      await goTo('我的')
      await tap(screen, /订单列表/)
      await screen.getByRole('tab', { name: /^全部订单/ }).click()
      await screen.getByRole('tab', { name: /^个人问诊/ }).click()
      await screen.getByRole('article').filter({ hasText: '林半夏' }).getByText('订单编号').click()
      await tap(screen, '填写病历')
      await app.expectRoute('pages/inquiry/finish-inquiry')
    },
    'a clinic': async () => {
      await goTo('我的')
      await tap(screen, /^我的团队/)
      await tap(screen, /^林知远医生的诊室/)
      await tap(screen, '我知道了')
    },
    'a to-do': async () => {
      await goTo('主页')
      await button(screen.getByRole('group', { name: '日常管理' }), /疗效评价/).click()
      await tap(screen.getByRole('article').first(), '去添加')
      await app.expectRoute('pages/patient/detail')
    },
  }
  for (const [name, go] of Object.entries(trips)) {
    await test.step(name, async () => {
      await go()
      const listed = app.page.waitForResponse('**/team/patient/list')
      while (!(await tabBar.isVisible())) await button(screen, '返回').first().click()
      if ((await screen.getAttribute('data-route')) !== 'pages/patient/list') await goTo('患者')
      await (await listed).finished()
      await expect(button(screen, '全部团队')).toBeVisible()
      await expect(count).toBeAttached()
      expect((await row.boundingBox())?.y).toBeCloseTo(place?.y ?? 0, 0)
    })
  }
  await expect(row).toContainText('对青霉素过敏')
  expect(sandbox.received('/patient/remark-update')).toMatchObject([
    { id: PATIENT.breast, teamId: TEAM.paid },
  ])

  await app.page.reload()
  await expect(button(screen, '全部团队')).toBeVisible()
  await app.restart()
  await goTo('患者')
  await expect(button(screen, '肿瘤全程管理组(默认)')).toBeVisible()
})

test('the patients tab follows a new default team, but not once the doctor has chosen one', async ({
  app,
  screen,
}) => {
  const tabBar = screen.getByRole('navigation', { name: '主导航' })
  async function setDefault(name: string) {
    await tapLast(tabBar, /^我的/)
    await tap(screen, /^我的团队/)
    await tap(screen, '设置默认团队')
    await screen.getByRole('radio', { name }).click()
    await tap(screen, '确定')
    await expect(screen.locator('[aria-current=true]')).toContainText(name)
    await tap(screen, '返回')
    await tapLast(tabBar, /^患者/)
  }

  await app.open(TAB, { storage: { 'search_im_step1-guide': 'true', isShowTip: 'true' } })
  await expect(button(screen, /^肿瘤全程管理组/)).toBeVisible()
  await setDefault('消化道肿瘤管理组')
  await tap(screen, '消化道肿瘤管理组(默认)')
  await screen.getByRole('option', { name: '乳腺肿瘤随访组' }).click()
  await setDefault('肿瘤全程管理组')
  await expect(screen.getByText(/^共\d+名患者/)).toBeVisible()
  await expect(button(screen, '乳腺肿瘤随访组')).toBeVisible()
})
