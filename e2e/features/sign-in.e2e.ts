import type { Locator } from '@playwright/test'
import { ACCOUNTS } from '../../sandbox/seed/accounts'
import { userOf } from '../../sandbox/seed/users'
import type { Sandbox } from '../../sandbox/server'
import { connectionsIn } from '../../sandbox/socket'
import { button } from '../support/buttons'
import { field } from '../support/fields'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { providePush, tapNotice } from '../support/notices'
import { signIn } from '../support/signIn'

const { phoneNo } = ACCOUNTS.doctor
const LOGIN = `/pages/login?cb=${encodeURIComponent('/pages/user/identified')}`

async function tapWords(screen: Locator, sandbox: Sandbox, { backwards = false } = {}) {
  const picture = screen.getByRole('img', { name: '验证图片' })
  await expect(picture).toBeVisible()
  const scale = (await picture.evaluate((image) => image.clientWidth)) / 310
  const words = [...sandbox.control('captchaAnswer')]
  for (const { x, y } of backwards ? words.reverse() : words) {
    await picture.click({ position: { x: x * scale, y: y * scale } })
  }
}

test.beforeEach(({ page }) => page.clock.install())

test('a new doctor solves the captcha, mistypes the code once and is asked for a role @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  sandbox.control('switchCaptcha')
  await app.open('/pages/login', { as: null, storage: { 'quick-home-guide': 'true' } })
  await field(screen, '手机号').fill('13700000000')
  await button(screen, '获取验证码').click()
  await tapWords(screen, sandbox, { backwards: true })
  await expect(screen.getByText('验证失败，请重试')).toBeVisible()
  expect(sandbox.received('/actions/sms/send')).toEqual([])
  await tapWords(screen, sandbox)
  await app.expectToast('验证码已发送')

  await signIn(app, '13700000000', '1111')
  await expect(screen.getByText('请输入正确的验证码')).toBeVisible()
  await page.clock.runFor(1000)
  await signIn(app, '13700000000')
  await expect.poll(app.routes).toEqual(['pages/home'])
  expect(await app.stored('userId')).toBe(userOf(sandbox.world, '13700000000').id)
  await button(screen, '取消').click()
  await button(screen, '患者').click()
  await app.expectRoute('pages/user/identified')

  await page.clock.runFor(5000)
  await expect.poll(() => sandbox.received('/physician/updateActiveTime')).not.toEqual([])
})

test('a clock set back lengthens no wait for a code, and a lost connection is told', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(LOGIN, { as: null })
  await field(screen, '手机号').fill(phoneNo)
  await button(screen, '获取验证码').click()
  await expect(screen.getByRole('button', { name: /^\d+s$/ })).toBeVisible()
  await page.clock.setSystemTime(Date.now() - 3_600_000)
  await page.clock.runFor(2000)
  await expect(screen.getByRole('button', { name: /^5\ds$/ })).toBeVisible()

  sandbox.control('dropNext', { path: '/user/login' })
  await signIn(app)
  await page.clock.runFor(200)
  await app.expectToast('网络不稳定')
})

test('the form says what is missing and sends nothing until it is whole', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(LOGIN, { as: null })
  await button(screen, '获取验证码').click()
  await expect(screen.getByText('请输入手机号')).toBeVisible()
  await field(screen, '手机号').fill('2')
  await expect(screen.getByText('手机号不正确')).toBeVisible()
  await button(screen, '清空手机号').click()
  await expect(field(screen, '手机号')).toBeEmpty()

  await field(screen, '手机号').fill(phoneNo)
  await field(screen, '验证码').fill('123')
  await expect(button(screen, '登录')).toBeDisabled()
  await field(screen, '验证码').fill('1234')
  await screen.getByRole('link', { name: '《隐私政策》' }).click()
  await expect(screen.frameLocator('iframe').getByRole('heading', { name: '隐私政策' })).toBeVisible()
  await app.back()
  await button(screen, '登录').click()
  await app.expectToast('同意协议后方可登录')
  expect([...sandbox.received('/actions/sms/send'), ...sandbox.received('/user/login')]).toEqual([])
})

test('one code a minute, and a voice code after the first', async ({ app, page, screen, sandbox }) => {
  await app.open(LOGIN, { as: null })
  await field(screen, '手机号').fill(phoneNo)
  sandbox.control('failNext', { path: '/actions/sms/send', message: '短信通道繁忙' })
  await button(screen, '获取验证码').click()
  await app.expectToast('短信通道繁忙')

  await field(screen, '验证码').fill('99')
  await button(screen, '获取验证码').dblclick()
  await expect(screen.getByRole('button', { name: /^\d+s$/ })).toBeDisabled()
  await expect(field(screen, '验证码')).toBeEmpty()
  await expect(button(screen, '点击获取')).toBeHidden()
  expect(sandbox.received('/actions/sms/send')).toHaveLength(2)

  await page.clock.fastForward(60_000)
  await expect(button(screen, '重新获取')).toBeEnabled()
  await button(screen, '点击获取').click()
  await app.expectToast('已发送，请注意接听语音来电')
  expect(sandbox.received('/actions/call/send')).toEqual([
    { authType: 'PhoneNumber', phoneNumber: phoneNo, smsTemplateType: 'Login', captchaVerification: '' },
  ])
})

test('an expired code and one too often wrong each say so and keep the form', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(LOGIN, { as: null })
  for (const tries of [1, 2, 3]) {
    await signIn(app, phoneNo, `000${tries}`)
    await expect(
      page.getByText(tries < 3 ? '请输入正确的验证码' : '验证码输入错误，请重新获取'),
    ).toBeVisible()
    await page.clock.runFor(1000)
  }
  await page.getByRole('dialog').getByRole('button', { name: '重新获取' }).click()
  await app.expectToast('验证码已发送')

  sandbox.control('expireCode')
  await signIn(app)
  await expect(screen.getByText('验证码已过期')).toBeVisible()
  await expect(field(screen, '手机号')).toHaveValue(phoneNo)
  await expect(field(screen, '验证码')).toHaveValue('1234')
  expect(await app.stored('token')).toBeUndefined()
})

test('a pharmacist lands on the prescriptions', async ({ app }) => {
  await app.open('/pages/login', { as: null })
  await signIn(app, ACCOUNTS.pharmacist.phoneNo)
  await expect.poll(app.routes).toEqual(['pages/inquiry/prescription'])
})

test.describe('the practice agreement', () => {
  test.beforeEach(async ({ app, screen, sandbox }) => {
    sandbox.control('askToSign')
    await providePush(app)
    await app.open(LOGIN, { as: null })
    await signIn(app)
    await screen.getByRole('checkbox', { name: '登录时不再提示' }).check()
  })

  test('is put off for good only once the server has noted it', async ({ app, screen, sandbox }) => {
    await app.back()
    sandbox.control('failNext', { path: '/physician/checkOnlineProtocol', message: '请稍后再试' })
    await button(screen, '下次再说').click()
    await app.expectToast('请稍后再试')
    await button(screen, '下次再说').click()
    await app.expectRoute('pages/user/identified')
    expect(userOf(sandbox.world, 'doctor').userReception?.isHomepageBullet).toBe(false)
  })

  test('asks once for the signing page, behind a loading layer if that is slow', async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    // Every reply hides the loading layer, so the socket must have its address first.
    await expect.poll(() => connectionsIn(sandbox.world)).toHaveLength(1)
    // This notification opens its page after the agreement is signed.
    await tapNotice(app, { payload: { pagePath: '/pages/contact' } })
    await interrupt(sandbox, '/physician/signature/getSignUrl', () => button(screen, '立即签署').dblclick())
    await expect(page.getByText('加载中')).toBeVisible()
    sandbox.control('release')
    await expect.poll(() => sandbox.received('/physician/checkOnlineProtocol')).toHaveLength(1)
    await expect(page.getByText('加载中')).toBeHidden()
    expect(sandbox.received('/physician/signature/getSignUrl')).toHaveLength(1)
    await expect.poll(app.routes).toEqual(['pages/signView'])
  })
})
