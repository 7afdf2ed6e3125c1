import type { Locator } from '@playwright/test'
import { inquiriesIn, INQUIRY } from '../../sandbox/seed/inquiries'
import { requireRow } from '../../sandbox/serve'
import { driveApp, type App } from '../support/app'
import { tapLast } from '../support/buttons'
import { pickFromPlusMenu } from '../support/chat'
import { field } from '../support/fields'
import { expect, test } from '../support/journey'
import { openTab } from '../support/patientPage'
import { PHONE } from '../support/phone'
import { signIn } from '../support/signIn'
import { sign } from '../support/signing'

const fill = (within: Locator, name: string, text: string) => field(within, name).fill(text)

async function backTo({ screen, expectRoute }: App, route: Parameters<App['expectRoute']>[0]) {
  await screen.getByRole('button', { name: '返回', exact: true }).first().click()
  await expectRoute(route)
}

// The README's tour follows these steps; `SHOTS=1` saves the picture at the end of each.
test('a doctor’s day, by taps alone @main-road', async ({ app, browser, page, screen, sandbox }) => {
  test.setTimeout(300_000)
  const dialog = page.getByRole('dialog')
  const tabBar = screen.getByRole('navigation', { name: '主导航' })
  const step = (name: string, act: () => Promise<void>) =>
    test.step(name, async () => {
      await act()
      if (!process.env.SHOTS) return
      await expect(app.toast).toBeHidden()
      await page.screenshot({ path: `screenshots/day/${name}.png` })
    })

  await step('sign in', async () => {
    await page.goto(sandbox.url)
    await signIn(app)
    await tapLast(page.locator('body'), '跳过')
    await expect(screen.getByRole('heading', { name: /好!\s*林知远/ })).toBeVisible()
  })

  await step('admit a patient', async () => {
    await tapLast(tabBar, /^患者/)
    await tapLast(screen, /患者报到/)
    await screen.getByRole('checkbox', { name: '金樱子' }).click()
    await tapLast(screen, '同意，下一步')
    await tapLast(screen, /管理团队/)
    await screen.getByRole('option', { name: '肿瘤全程管理组(默认)' }).click()
    await tapLast(screen, '确认通过')
    await expect(screen.getByRole('checkbox', { name: '金樱子' })).toBeHidden()
    await backTo(app, 'pages/patient/list')
    await expect(screen.getByRole('article', { name: '金樱子' })).toBeVisible()
  })

  await step('read the records', async () => {
    await screen.getByRole('searchbox').fill('林半夏')
    await expect(screen.getByRole('article')).toHaveCount(1)
    await screen.getByRole('article', { name: '林半夏' }).getByText('林半夏').click()
    await openTab(screen, '基因检测')
    await expect(screen.getByRole('tabpanel')).toContainText('EGFR')
    await openTab(screen, '疗效评价')
    await expect(screen.getByRole('tabpanel')).toContainText('部分缓解(PR)')
  })

  await step('issue a plan', async () => {
    await backTo(app, 'pages/patient/list')
    await screen.getByRole('searchbox').fill('金樱子')
    await screen.getByRole('article', { name: '金樱子' }).getByText('金樱子').click()
    await openTab(screen, '管理计划')
    await tapLast(screen, '自定义发放')
    await tapLast(screen, /选择管理计划/)
    await screen.getByRole('option', { name: /肿瘤术后康复随访计划/ }).click()
    await tapLast(screen, /跟进医生/)
    await screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
    await tapLast(dialog, '确定')
    await tapLast(dialog, '立即设置')
    await tapLast(screen.getByRole('dialog', { name: '基线时间' }), '完成')
    await expect(screen.getByText('执行时长：0天')).toBeVisible()
  })

  await step('chat', async () => {
    await tapLast(screen, '联系患者')
    await tapLast(page.locator('body'), '知道啦')
    await screen.getByLabel('消息内容').fill('您好，随访计划已为您安排好，有不舒服随时留言。')
    await tapLast(screen, '发送')
    await expect(screen.getByRole('log')).toContainText('随访计划已为您安排好')
  })

  await step('send a scale and an article', async () => {
    await pickFromPlusMenu(app, '发量表')
    await screen.getByRole('checkbox', { name: '皮疹' }).check()
    await tapLast(screen, /确认发送/)
    await app.expectToast('发送成功')
    await backTo(app, 'pages/inquiry/index')
    await expect(screen.getByRole('log')).toContainText('皮疹')

    await pickFromPlusMenu(app, '患教资料')
    await screen.getByRole('checkbox', { name: '漏服药物怎么办' }).check()
    await expect(app.toast).toBeHidden()
    await tapLast(screen, /确定/)
    await app.expectToast('发送成功')
    await backTo(app, 'pages/inquiry/index')
    await expect(screen.getByRole('log')).toContainText('漏服药物怎么办')
  })

  await step('prescribe', async () => {
    await backTo(app, 'pages/patient/detail')
    await backTo(app, 'pages/patient/list')
    await tapLast(tabBar, /^我的/)
    await tapLast(screen, /订单列表/)
    await screen.getByRole('tab', { name: '全部订单' }).click()
    await screen.getByRole('tab', { name: '个人问诊' }).click()
    await screen.getByRole('article').filter({ hasText: '林半夏' }).getByText('订单编号').click()
    await tapLast(screen, '填写病历')
    await fill(screen, '现病史', '皮疹一周')
    await fill(screen, '治疗意见', '对症处理')
    await tapLast(screen, '添加诊断')
    await tapLast(screen, '添加肺恶性肿瘤')
    await tapLast(screen, '完成')
    await tapLast(screen, '开处方')
    await tapLast(screen, '添加药品')
    await tapLast(screen, '添加盐酸多西环素片')
    await tapLast(screen, '关闭')
    await fill(screen, '单次剂量', '1')
    await screen.getByRole('button', { name: '用药频率' }).click()
    await screen.getByRole('option', { name: '每日两次' }).click()
    await fill(screen, '用药天数', '14')
  })

  await step('sign', async () => {
    await tapLast(screen, '完成')
    await sign(app)
    await app.expectRoute('pages/order/personal-detail')
  })

  await test.step('the pharmacy passes it', async () => {
    const phone = await browser.newContext(PHONE)
    const pharmacy = await driveApp(await phone.newPage(), sandbox)
    for (const as of ['pharmacist', 'dispenser'] as const) {
      await pharmacy.open('/pages/inquiry/prescription', { as })
      await pharmacy.screen.getByRole('button', { name: '去审核' }).first().click()
      await tapLast(pharmacy.screen, '通过并电子签名')
      await sign(pharmacy)
      await pharmacy.expectRoute('pages/inquiry/add-prescription')
      await expect(pharmacy.screen.getByText('核对中')).toBeHidden()
    }
    await phone.close()
  })

  const { number } = requireRow(inquiriesIn(sandbox.world), INQUIRY.ready)

  await step('see the order', async () => {
    await backTo(app, 'pages/order/list')
    await screen.getByRole('article').filter({ hasText: number }).getByText('订单编号').click()
    await expect(screen.getByRole('heading', { name: '已完成' })).toBeVisible()
  })

  await step('see the bill', async () => {
    await backTo(app, 'pages/order/list')
    await backTo(app, 'pages/user')
    await tapLast(screen, /我的账单/)
    await screen.getByRole('tab', { name: '个人问诊' }).click()
    await expect(screen.getByRole('listitem').filter({ hasText: number })).toContainText('林半夏')
  })
})
