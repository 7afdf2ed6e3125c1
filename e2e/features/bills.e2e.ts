import type { Locator } from '@playwright/test'
import dayjs from 'dayjs'
import type { BillGroup } from '@/features/bills/api'
import { rewritingIn } from '../../sandbox/engine/faults'
import { userOf } from '../../sandbox/seed/users'
import { answer, button } from '../support/buttons'
import { expect, test } from '../support/journey'
import { loseReply } from '../support/network'
import { signIn } from '../support/signIn'

/** The amounts in those elements, added up in fen. */
async function fenIn(elements: Locator) {
  const amounts = (await elements.allInnerTexts()).map((text) => Number(/\d+\.\d\d/.exec(text)?.[0]))
  return amounts.reduce((sum, yuan) => sum + Math.round(yuan * 100), 0)
}

test('bills add up, from the entries to a month and its projects @main-road', async ({ app, screen }) => {
  await app.open('/pages/user/myBill/list')
  await expect(screen.getByText('筛选业务类型，查看该业务明细账单')).toBeVisible()
  await screen.getByRole('tab', { name: '患者全程管理公益计划' }).click()
  await expect(screen.getByRole('definition').first()).toHaveText('¥477.00')
  await expect(screen.getByRole('listitem')).toHaveCount(4)
  expect(await fenIn(screen.getByRole('listitem'))).toBe(47_700)
  expect(await fenIn(screen.getByText('收入(元)：'))).toBe(47_700)

  await screen.getByRole('tab', { name: '按结算日期' }).click()
  await button(screen.locator('section', { hasText: '238.50' }), '查看收入结算详情').click()
  await app.expectRoute('pages/user/myBill/detail')
  await expect(screen.getByRole('definition')).toContainText([
    '238.50',
    '224.19',
    '238.50',
    '14.31',
    '224.19',
  ])
  await button(screen, '项目详情').click()
  await app.expectRoute('pages/user/myBill/sub-detail')
  await expect(screen.getByRole('definition')).toHaveText([
    '150.00',
    '9.00',
    '141.00',
    '88.50',
    '5.31',
    '83.19',
  ])
})

test('a month that goes on on the next page of the server shows all its entries', async ({
  app,
  screen,
  sandbox,
}) => {
  let months: BillGroup[] = []
  rewritingIn(sandbox.world).rewrite = (reply, path) => {
    if (path !== '/bill/user/list') return reply
    const next_page = !months.length
    if (next_page) months = (reply as { list: BillGroup[] }).list
    // All entries of the month have the same time, as after a settlement.
    const [newest, month, ...others] = months
    const part = next_page
      ? [newest, { ...month, items: month?.items?.slice(0, 1) }]
      : [{ ...month, items: month?.items?.slice(1) }, ...others]
    return { ...(reply as object), list: part, next_page }
  }
  await app.open('/pages/user/myBill/list?current=4')
  await expect(screen.getByRole('listitem')).toHaveCount(4)
  expect(await fenIn(screen.getByRole('listitem'))).toBe(47_700)
})

test('“重新加载” brings back the sums as well as the bills', async ({ app, screen, sandbox }) => {
  for (const path of ['/bill/user/summary', '/bill/user/list'] as const) sandbox.control('failNext', { path })
  await app.open('/pages/user/myBill/list?current=4')
  await button(screen, '重新加载').click()
  await expect(screen.getByRole('definition').first()).toHaveText('¥477.00')
})

test('bills are searched by patient, and a settlement by type and month', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user/myBill/list?current=4')
  await expect(screen.getByRole('listitem')).toHaveCount(4)
  await screen.getByRole('searchbox').fill('杜远志')
  await expect(screen.getByRole('listitem')).toHaveCount(2)
  await expect(screen.getByRole('definition').first()).toHaveText('¥177.00')

  await screen.getByRole('tab', { name: '按结算日期' }).click()
  await expect(screen.getByText('已结算税前收入(元)：')).toHaveCount(2)
  await button(screen, '查看收入结算详情').first().click()
  await button(screen, '患者全程管理公益计划').click()
  await screen.getByRole('radio', { name: '全部' }).click()
  await button(screen, '完成').click()
  await expect(button(screen, '全部')).toBeVisible()
  expect(sandbox.received('/bill/user/get')).toHaveLength(1)

  const lastYear = dayjs(sandbox.received('/bill/user/get')[0]?.billPeriod).subtract(1, 'year')
  await screen.getByRole('button', { name: /^\d+年\d+月$/ }).click()
  await button(screen.getByRole('dialog', { name: '选择月份' }), lastYear.format('YYYY年')).click()
  await button(screen.getByRole('dialog', { name: '选择月份' }), '完成').click()
  await expect(screen.getByText('所选日期无收入记录')).toBeVisible()
  expect(sandbox.received('/bill/user/get')[1]).toEqual({
    billPeriod: lastYear.format('YYYY-MM-01 00:00:00'),
  })
})

test('the bills ask for the agreement until it is signed', async ({ app, screen, sandbox }) => {
  async function sign(result: string) {
    await button(screen.getByRole('dialog'), '确定').click()
    await screen.frameLocator('iframe').getByRole('button', { name: result }).click()
    await expect.poll(app.routes).toEqual(['pages/user/myBill/list'])
  }
  await app.open('/pages/user/myBill/list?current=1', { as: 'member' })
  await expect(screen.getByRole('dialog')).toContainText('互联网医院多点执业劳务协议')
  await sign('拒绝签署')
  await sign('签署成功')
  await expect(screen.getByRole('tab', { name: '个人问诊' })).toHaveAttribute('aria-selected', 'true')
  await expect(screen.getByRole('dialog')).toBeHidden()
  expect(userOf(sandbox.world, 'member').userReception?.esignStatus).toBe(true)
})

test('the agreement is signed straight from signing in', async ({ app, screen, sandbox }) => {
  const member = userOf(sandbox.world, 'member')
  member.userReception = { isHomepageBullet: true }
  await app.open('/pages/login', { as: null })
  await signIn(app, member.phoneNo)
  await button(screen, '立即签署').click()
  await screen.frameLocator('iframe').getByRole('button', { name: '签署成功' }).click()
  await app.expectRoute('pages/user/onlineReceive')
  expect(member.userReception.esignStatus).toBe(true)
  await button(screen, '返回').click()
  await app.expectRoute('pages/home')
})

test('the bank account is saved once, and is read-only from then on', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user/bankCard?showBtn=true')
  await button(screen, '保存').click()
  await app.expectToast('请输入银行卡号')
  await expect(screen.getByLabel('银行卡卡号')).toBeFocused()
  await screen.getByLabel('银行卡卡号').fill('６２００ 0000 0000 0005')
  await screen.getByLabel('开户行名称').fill('示例银行')
  await screen.getByLabel('开户行支行').fill('澜栖支行')

  // Opening another page and returning keeps the typed text, which is still unsaved.
  await app.visit('/pages/order/follow-up-intro')
  await app.expectRoute('pages/order/follow-up-intro')
  await app.back()
  await app.expectRoute('pages/user/bankCard')
  await button(screen, '返回').click()
  await page.getByRole('button', { name: '保存并离开' }).click()
  await app.expectToast('请选择开户行省市')

  await screen.getByRole('button', { name: '开户行省市' }).click()
  for (const name of ['江苏省', '苏州市']) await button(screen.getByRole('dialog'), name).click()
  await screen
    .getByRole('dialog')
    .getByRole('button', { name: /确定|完成/ })
    .click()
  const question = page.getByRole('dialog', { name: '温馨提示' })
  await button(screen, '保存').click()
  await button(question, '继续编辑').click()
  await button(screen, '保存').click()
  await button(question, '保存').click()
  await app.expectToast('保存成功')
  expect(sandbox.received('/physician/updateAccountInformation')).toHaveLength(1)
  expect(userOf(sandbox.world, 'doctor').userReception).toMatchObject({
    bankCardNo: '6200000000000005',
    bankProvince: '江苏省',
    bankCity: '苏州市',
  })

  await app.open('/pages/user/bankCard?showBtn=true')
  await expect(screen.getByLabel('开户行支行')).toHaveValue('澜栖支行')
  await expect(screen.getByLabel('开户行支行')).toBeDisabled()
  await expect(screen.getByText('暂不支持手动修改账户信息')).toBeVisible()
})

test('a bank account whose reply was lost shows as the server has stored it', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const number = screen.getByLabel('银行卡卡号')
  userOf(sandbox.world, 'doctor').userReception = { bankProvince: '江苏省' }
  await app.open('/pages/user/bankCard?showBtn=true')
  await number.fill('6200000000000005')
  await screen.getByLabel('开户行名称').fill('示例银行')
  await screen.getByLabel('开户行支行').fill('澜栖支行')
  await screen.getByRole('button', { name: '开户行省市' }).click()
  await button(screen.getByRole('dialog'), '苏州市').click()
  await button(screen.getByRole('dialog'), '完成').click()
  const reads = () => sandbox.received('/user/current-get').length
  let readBefore = 0
  await loseReply(page, '/physician/updateAccountInformation', () => {
    sandbox.control('holdNext', { path: '/user/current-get' })
    readBefore = reads()
  })
  await button(screen, '保存').click()
  await answer(app, '保存')
  await app.expectToast('可能已提交成功')
  await number.fill('6200000000000013')
  await expect.poll(reads).toBeGreaterThan(readBefore)
  sandbox.control('release')
  await expect(number).toBeDisabled()
  await expect(number).toHaveValue('6200000000000005')
})
