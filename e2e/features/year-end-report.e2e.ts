import { linkTo } from '@/urls/links'
import { connectionsIn } from '../../sandbox/socket'
import { expect, test } from '../support/journey'
import { openOnTop } from '../support/openOnTop'

test('the doctor reads the report, shares it and leaves; its link shows it to anyone @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.provide('share', () => ({ toWeChat: async () => {} }))
  await app.open('/pages/home')
  await screen.getByRole('button', { name: '年终报告' }).click()
  const report = screen.frameLocator('iframe')
  await report.getByText('上滑开启属于我们的记忆').click()
  await expect(report.getByText('Tavio与您相伴已有986天')).toBeInViewport()
  expect(connectionsIn(sandbox.world)).toHaveLength(1)

  const link = `${sandbox.url}/#/pages/user/summary?isMySelf=false&userId=doctor`
  await report.getByRole('button', { name: '分享', exact: true }).click()
  await report.getByRole('button', { name: '朋友圈' }).click()
  await expect.poll(() => app.provided('share.toWeChat')).toMatchObject([['WXSceneTimeline', { href: link }]])
  expect(app.tracked('doc_summary_top_share')).toEqual([
    { isTest_summary: false, user_id_summary: 'doctor', name: '林知远' },
  ])
  await report.getByRole('button', { name: '复制链接' }).click()
  await expect(report.getByText('已复制链接')).toBeVisible()
  expect(await page.evaluate(() => navigator.clipboard.readText())).toBe(link)
  await report.getByRole('button', { name: '返回' }).click()
  await app.expectRoute('pages/home')

  await page.evaluate(() => localStorage.clear())
  await page.goto(link.replace('/#', ''))
  await screen.getByText('上滑开启属于我们的记忆').hover()
  await page.mouse.down()
  await page.mouse.move(180, 80)
  await page.mouse.up()
  await expect(screen.getByText('感恩林知远医生的点滴付出~')).toBeInViewport()
  for (let poster = 2; poster < 9; poster++) await screen.getByRole('button', { name: '下一页' }).click()
  await screen.getByRole('button', { name: '查看我的年终报告' }).click()
  await expect(page).toHaveURL(/landing/)
})

test('each tap turns a page', async ({ app, page, screen }) => {
  await app.open('/pages/user/summary?userId=doctor', { as: null })
  await screen.getByText('上滑开启属于我们的记忆').hover()
  for (let tap = 0; tap < 3; tap++) await page.touchscreen.tap(180, 300)
  await expect(screen.locator('.poster').nth(3)).not.toHaveAttribute('inert')
})

test('the report in an older app offers an upgrade instead of sharing', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const src = `${sandbox.url}/#/pages/user/summary?userId=member`
  await app.open('/pages/test')
  await openOnTop(page, 'pages/custom-webview', linkTo('pages/custom-webview', { src }))
  const report = screen.frameLocator('iframe')
  for (let poster = 1; poster < 9; poster++) await report.getByRole('button', { name: '下一页' }).click()
  await expect(report.getByRole('button', { name: '分享' })).toHaveText('升级APP分享年终报告')
  await expect(report.getByRole('heading')).toHaveCount(0)
})

test('a doctor without a report gets no poster and nothing to share', async ({ app, screen }) => {
  await app.open('/pages/user/summary?userId=nurse&showHeader=1', { as: null })
  await expect(screen.getByText('暂无数据')).toBeVisible()
  await expect(screen.getByRole('button', { name: '分享' })).toHaveCount(0)
})
