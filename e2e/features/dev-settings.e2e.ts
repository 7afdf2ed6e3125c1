import { userOfToken } from '../../sandbox/engine/sessions'
import { qrCode } from '../../sandbox/seed/pictures'
import { startSandbox } from '../../sandbox/server'
import type { App } from '../support/app'
import { tap } from '../support/buttons'
import { chooseFiles, drawnPicture } from '../support/files'
import { expect, test } from '../support/journey'
import { signIn } from '../support/signIn'

const DEVELOPER = { storage: { dev_mode: true } }

async function scan({ page, screen }: App, picture: string) {
  await tap(screen, /模拟登录/)
  await chooseFiles(page, () => tap(screen, '相册'), [await drawnPicture(page, picture)])
}

test('declining the agreements signs out for good; ten logo taps open a log without the token', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.clock.install()
  sandbox.control('updateAgreements')
  await app.open()
  const token = (await app.stored('token')) ?? ''
  await tap(screen, '不同意')
  await expect.poll(app.routes).toEqual(['pages/login'])
  await expect.poll(() => userOfToken(sandbox.world, token)).toBeUndefined()
  await app.restart()
  await app.expectRoute('pages/login')

  const logo = screen.getByRole('img', { name: 'Tavio' })
  await logo.click({ clickCount: 9 })
  await page.clock.runFor(5000)
  await logo.click()
  await expect(screen.getByRole('button', { name: '开发设置' })).toBeHidden()
  await logo.click({ clickCount: 9 })
  await expect(screen.getByRole('button', { name: '开发设置' })).toBeVisible()

  await signIn(app)
  await app.expectRoute('pages/home')
  await app.visit('/pages/dev-config')
  await tap(screen, '接口请求')
  await screen.getByText('/user/login').click()
  await expect(screen.getByText(/^result：.*林知远/s).first()).toBeVisible()
  expect(await page.content()).not.toContain(await app.stored('token'))

  await tap(screen, '关闭')
  await tap(screen, '关闭开发设置')
  await app.expectRoute('pages/home')
  await app.visit('/pages/popup/index')
  await expect.poll(app.routes).toEqual(['pages/home'])
  expect(await app.stored('dev_mode')).toBe(false)
})

test('a new address signs out at the old server, which alone sees the token', async ({
  app,
  screen,
  sandbox,
}) => {
  const other = await startSandbox()
  const apiHost = `${sandbox.url}/api/tavio`
  await app.open('/pages/dev-config', { storage: { dev_mode: true, ENV: 'CUSTOM', apiHost } })
  const token = await app.stored('token')
  await tap(screen, /^地址/)
  await screen.getByRole('textbox', { name: '输入地址' }).fill(`${other.url}/api/tavio`)
  await tap(screen, '确定')

  await app.expectRoute('pages/login')
  await expect(screen.getByText(`当前服务器：${other.url}`)).toBeVisible()
  await expect.poll(() => userOfToken(sandbox.world, token)).toBeUndefined()
  await expect.poll(() => other.calls).not.toEqual([])
  expect(JSON.stringify(other.calls)).not.toContain(token)
  await other.close()
})

test('another environment signs out and keeps developer mode', async ({ app, screen, sandbox }) => {
  await app.open('/pages/dev-config', DEVELOPER)
  await tap(screen, /环境设置/)
  await screen.getByRole('radio', { name: 'UAT' }).click()
  await tap(screen, '完成')

  await expect(screen.getByRole('button', { name: '开发设置', exact: true })).toBeVisible()
  await expect.poll(app.routes).toEqual(['pages/login'])
  expect([await app.stored('ENV'), await app.stored('token')]).toEqual(['UAT', undefined])
  await expect.poll(() => sandbox.received('/user/logout')).toHaveLength(1)
})

test('a server of the developer’s own leads to the sign-in screen without a sign-out', async ({
  app,
  screen,
}) => {
  await app.open('/pages/dev-config', DEVELOPER)
  await tap(screen, /环境设置/)
  await screen.getByRole('radio', { name: 'CUSTOM' }).click()
  await tap(screen, '完成')
  await app.expectRoute('pages/login')
  expect(await app.stored('token')).toBeTruthy()
})

test('a wrong QR code changes nothing, and a sign-in code changes the user', async ({ app, sandbox }) => {
  await app.open('/pages/dev-config', DEVELOPER)
  await scan(app, qrCode(sandbox.world, 'https://example.com/?user_id=7'))
  await app.expectToast('这不是登录二维码')
  expect(userOfToken(sandbox.world, await app.stored('token'))?.id).toBe('doctor')

  await scan(app, sandbox.control('signInCode', { user: 'nurse', ENV: 'uat' }).picture)
  await app.expectToast('设置成功')
  expect(userOfToken(sandbox.world, await app.stored('token'))?.id).toBe('nurse')
  expect([await app.stored('ENV'), await app.stored('dev_mode')]).toEqual(['UAT', undefined])
})

test('an update package that is missing or not signed is refused with a message', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.provide('installer', () => ({ install: async () => true }))
  await app.open('/pages/dev-config', DEVELOPER)
  for (const [address, toast] of [
    ['', '请输入wgtUrl'],
    [`${sandbox.url}/oss/missing.wgt`, '下载失败'],
    [qrCode(sandbox.world, 'no package'), '更新失败'],
  ] as const) {
    await screen.getByRole('textbox', { name: '资源包地址' }).fill(address)
    await tap(screen, '更新')
    await app.expectToast(toast)
  }
  expect(app.provided('installer.install')).toEqual([])
})
