import { appFeedbackIn } from '../../sandbox/account'
import { answer, tap } from '../support/buttons'
import { chooseFiles } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { slide, swipe } from '../support/swipe'

test('a doctor edits the profile, sees it in the head, and switches platform and back @main-road', async ({
  app,
  page,
  screen,
}) => {
  await app.open('/pages/user')
  await tap(screen, '个人中心')
  await tap(screen, '更多')
  await screen.getByRole('menuitem', { name: '编辑' }).click()
  await screen.getByLabel('我的简介').fill('专注肺癌全程管理')
  await chooseFiles(page, () => tap(screen, '更换头像'))
  await expect(screen.getByAltText('头像')).toHaveAttribute('src', /^blob:/)
  await tap(screen, '保存')
  await app.expectToast('更新成功')
  await app.back()
  await expect(screen).toContainText('简介：专注肺癌全程管理')
  await expect(screen.getByAltText('头像')).toHaveAttribute('src', /uploads/)

  await tap(screen, '切换平台')
  await expect(screen).toContainText('全部患者')
  await app.restart()
  await app.expectRoute('pages/dataManage/patient')
  await screen.getByText('我的', { exact: true }).click()
  await expect(screen).toContainText('已备案')
  await expect(screen).not.toContainText('个人中心')
  await tap(screen, '切换平台')
  await expect.poll(app.routes).toEqual(['pages/home'])
})

test('a slow change of platform waits until the doctor is back on the page where it was tapped', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user')
  await interrupt(sandbox, '/user/changePlatformRole', () => tap(screen, '切换平台'))
  await tap(screen, '个人中心')
  await tap(screen, '更多')
  await screen.getByRole('menuitem', { name: '编辑' }).click()
  await screen.getByLabel('我的简介').fill('专注肺癌全程管理')
  sandbox.control('release')
  await tap(screen, '保存')
  await app.expectToast('更新成功')
  await app.back()
  await app.expectRoute('pages/dataManage/patient')
})

test('a change of platform whose reply is lost is made by the next tap', async ({ app, page, screen }) => {
  await app.open('/pages/user')
  await loseReply(page, '/user/changePlatformRole')
  await tap(screen, '切换平台')
  await app.expectToast('可能已提交成功')
  await tap(screen, '切换平台')
  await app.expectRoute('pages/dataManage/patient')
})

test('a feedback draft is kept until it is sent; clearing the cache keeps the sign-in', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user')
  await tap(screen, '联系客服')
  await screen.getByLabel('反馈意见').fill('希望支持夜间模式')
  await app.back()
  await answer(app, '保存')
  await tap(screen, '联系客服')
  await expect(screen.getByLabel('反馈意见')).toHaveValue('希望支持夜间模式')
  await tap(screen, '发送')
  await app.expectToast('提交成功')
  await app.expectRoute('pages/user')
  expect(appFeedbackIn(sandbox.world).map(({ content }) => content)).toEqual(['希望支持夜间模式'])
  expect(await app.stored('form-feedback')).toBeUndefined()

  await page.evaluate(() => localStorage.setItem('isRecordComplete', '1'))
  await tap(screen, '账号设置')
  await tap(screen, '清除缓存')
  await tap(page.getByRole('dialog'), '立即清除')
  await app.expectToast('清除成功')
  await app.expectRoute('pages/home')
  await expect(screen).toContainText('林知远')
  expect(await app.stored('isRecordComplete')).toBeUndefined()
})

test('each entry of the “我的” tab opens its screen @main-road', async ({ app, screen, sandbox }) => {
  sandbox.control('clearMdtAmount')
  await app.open('/pages/user')
  for (const [entry, route] of [
    ['心愿灯', 'pages/patient-laxin/index'],
    ['前往设置', 'pages/user/onlineReceive'],
    ['Orvena', 'pages/user/orvena/index'],
    ['管理计划', 'pages/management-plan/list'],
    ['病例讨论', 'pages/medical/index'],
    ['我的团队', 'pages/team/list'],
    ['订单列表', 'pages/order/list'],
    ['我的认证', 'pages/user/userInfo'],
    ['我的账单', 'pages/user/myBill/list'],
    ['我的银行卡', 'pages/user/bankCard'],
    ['赚澜豆', 'pages/patient-laxin/invite/index'],
  ] as const) {
    await tap(screen, new RegExp(entry))
    await app.expectRoute(route)
    await app.visit('/pages/user')
    await app.expectRoute('pages/user')
  }
})

test('a refused doctor is led to resubmit, and can sign out', async ({ app, page, screen }) => {
  await app.open('/pages/user', { as: 'refused' })
  await expect(screen).toContainText('原因：执业证书照片不清晰')
  await tap(screen, '管理计划')
  await tap(page.getByRole('dialog'), '确定')
  await app.expectRoute('pages/user/userInfo')

  await app.visit('/pages/user/setting/index')
  await tap(screen, '退出登录')
  await tap(page.getByRole('dialog'), '确定')
  await app.expectToast('登出成功')
  await app.expectRoute('pages/login')
})

test('the floating buttons keep apart on a short screen', async ({ app, page, screen, sandbox }) => {
  sandbox.control('setMetaData', { value: '{"gpt":{"show":true,"text":"AI助手","url":"/view/ai"}}' })
  await page.setViewportSize({ width: 375, height: 600 })
  await app.open('/pages/user')
  const box = (name: string) => screen.getByRole('button', { name }).boundingBox()
  await expect(async () => {
    const [help, ai, points] = await Promise.all(['联系客服', 'AI助手', '赚澜豆'].map(box))
    expect(help && help.y + help.height).toBeLessThan(ai?.y ?? 0)
    expect(ai && ai.y + ai.height).toBeLessThan(points?.y ?? 0)
  }).toPass()
})

test('favourites are paged, pinned once however fast the taps, removed and searched', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user/favorite')
  const rows = screen.getByRole('article')
  await expect(rows).toHaveCount(10)
  await expect(screen).toContainText('已失效')
  await rows.last().scrollIntoViewIfNeeded()
  await expect(rows).toHaveCount(12)

  const title = await rows.last().locator('.title').innerText()
  await rows
    .last()
    .getByText('置顶')
    .evaluate((button: HTMLElement) => [button.click(), button.click()])
  await expect(rows.first()).toContainText(title)
  expect(sandbox.received('/favorite/update-top')).toHaveLength(1)

  await swipe(rows.first(), '取消收藏')
  await expect(screen).not.toContainText(title)

  // After a short swipe the buttons show, and the next tap only hides them.
  await slide(rows.first(), 20)
  await expect(rows.first().getByText('取消收藏')).toBeInViewport()
  await rows.first().click({ position: { x: 100, y: 30 } })
  await expect(rows.first().getByText('取消收藏')).not.toBeInViewport()
  expect(await app.routes()).toEqual(['pages/user/favorite'])

  await screen.getByPlaceholder('搜索').fill('(*')
  await expect(screen).toContainText('暂无数据')
  await screen.getByPlaceholder('搜索').fill('')
  await rows.first().click()
  await app.expectRoute('pages/column-detail')
})
