import { userOf } from '../../sandbox/seed/users'
import { expect, test } from '../support/journey'

test('an invited colleague registers, and the inviter earns points @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const { name, invitationCode } = userOf(sandbox.world, 'doctor').physician ?? {}
  await app.open(`/pages/patient-laxin/invite/landing?invitationCode=${invitationCode}&qrCodeId=a%26b`, {
    as: null,
  })
  await expect(screen).toContainText(`${name}医生`)
  await screen.getByRole('button', { name: '立即注册' }).click()
  const register = () => screen.getByRole('button', { name: '注册', exact: true }).click()
  await screen.getByLabel('姓名').fill('顾南星')
  await screen.getByLabel('医院').fill('示例医院')
  await screen.getByLabel('科室').click()
  await screen.getByRole('button', { name: '完成' }).click()
  // A phone number as the phone's address book copies it.
  await screen.getByLabel('手机号').fill('+86 137 0000 0001')
  await screen.getByRole('button', { name: '获取验证码' }).click()
  await screen.getByRole('button', { name: /^\d+s$/ }).click()
  await app.expectToast('倒计时结束后再发送')
  await screen.getByLabel('验证码').fill('1234')
  await register()
  await app.expectToast('同意协议后方可登录')
  await screen.getByRole('checkbox').check()
  sandbox.control('dropNext', { path: '/activity/invitation/saveInvitationRelation' })
  // The button ignores taps for a second after the last one.
  await expect(async () => {
    await register()
    await expect(app.toast).toContainText('网络不稳定', { timeout: 1000 })
  }).toPass()
  await expect(async () => {
    await register()
    await expect(page.getByRole('dialog')).toContainText('恭喜完成第一步', { timeout: 1500 })
  }).toPass()
  expect(sandbox.received('/activity/invitation/saveInvitationRelation').slice(1)).toMatchObject([
    {
      phoneNo: '13700000001',
      qrCodeId: 'a&b',
      trackingId: 'invitation-new-1',
      departmentId: expect.stringMatching(/^\d+$/),
    },
  ])
  sandbox.control('dropNext', { path: '/data/tracking/addPhysicianPullNewRecord' })
  await page.getByRole('button', { name: '立即下载' }).click()
  await expect(page).toHaveURL(/download\.html\?isSetup=true/)

  await app.open('/pages/patient-laxin/invite/record')
  await expect(screen).toContainText(/我的澜豆\s*375.*本月\s*结余：375\s*邀请顾南星医生注册/s)
  await screen.getByRole('button', { name: '返回' }).click()
  await app.expectRoute('pages/patient-laxin/invite/index')
})

test('wish lamps have one header a month, and the survey keeps its answer @main-road', async ({
  app,
  screen,
}) => {
  await app.open('/pages/patient-laxin/record', { storage: { laxinRecordPage: true } })
  const times = screen.locator('time')
  for (const count of [20, 40]) {
    await expect(times).toHaveCount(count)
    await times.last().evaluate((time) => time.scrollIntoView())
  }
  await expect(times).toHaveCount(46)
  const months = new Set((await times.allTextContents()).map((time) => time.slice(0, 7)))
  await expect(screen.getByRole('heading', { level: 3 })).toHaveText(['本月', ...[...months].slice(1)])

  await screen.getByRole('button', { name: '我的澜豆' }).click()
  await screen.getByRole('button', { name: '兑换' }).click()
  for (const name of ['其他', '现金']) await screen.getByRole('checkbox', { name }).check()
  await screen.getByRole('button', { name: '提交' }).click()
  await app.expectToast('请填写其他兑换意向')
  await screen.getByLabel('其他意向').fill('医学图书')
  await screen.getByRole('button', { name: '提交' }).click()
  await screen.getByRole('button', { name: '兑换', exact: true }).click()
  await expect(screen.getByRole('checkbox', { checked: true })).toHaveText(['现金', '其他'])
  await expect(screen.getByLabel('其他意向')).toHaveValue('医学图书')
})
