import { ACCOUNTS } from '../../sandbox/seed/accounts'
import { connectionsIn } from '../../sandbox/socket'
import type { App } from '../support/app'
import { answer } from '../support/buttons'
import { expect, test } from '../support/journey'
import { signIn } from '../support/signIn'

const tab = ({ screen }: App, name: string) => screen.getByRole('navigation').getByText(name, { exact: true })

for (const [account, firstScreen] of [
  ['doctor', 'pages/home'],
  ['pharmacist', 'pages/inquiry/prescription'],
  ['dispenser', 'pages/inquiry/prescription'],
  ['dataManager', 'pages/dataManage/patient'],
] as const) {
  test(`the ${account} lands on ${firstScreen}, also after a restart`, async ({ app }) => {
    await app.open('/', { as: null })
    await app.expectRoute('pages/login')
    await signIn(app, ACCOUNTS[account].phoneNo)
    await expect.poll(app.routes).toEqual([firstScreen])

    await app.restart()
    await expect.poll(app.routes).toEqual([firstScreen])
    await expect.poll(() => app.analytics.findLast(({ name }) => name === 'StartVisit')?.userId).toBe(account)
  })
}

test('after clearing the cache a data manager is back in the workspace, with no page behind it', async ({
  app,
  page,
  screen,
}) => {
  await app.open('/pages/dataManage/user', { as: 'dataManager' })
  await screen.getByRole('button', { name: '账号设置' }).click()
  await screen.getByRole('button', { name: '清除缓存' }).click()
  await page.getByRole('button', { name: '立即清除' }).click()
  await app.expectRoute('pages/dataManage/patient')

  await page.goBack()
  await expect(page).toHaveURL('about:blank')
})

test('a start with a cleared cache and a dead token ends on the sign-in screen', async ({ app }) => {
  await app.open('/', { storage: { token: 'dead', userInfo: undefined } })
  await expect.poll(app.routes).toEqual(['pages/login'])
  expect((await app.toast.allInnerTexts()).join('')).toBe('')
})

test('an uncertified doctor who taps "患者" gets the identity choice on top', async ({ app, screen }) => {
  await app.open('/pages/home', { as: 'newcomer' })
  await screen.getByRole('button', { name: '取消' }).click()
  await tab(app, '患者').click()
  await expect.poll(app.routes).toEqual(['pages/home', 'pages/user/identified'])

  await app.back()
  await expect.poll(app.routes).toEqual(['pages/home'])
})

test('after an ended sign-in the next user finds no draft, and the token went to no stranger', async ({
  app,
  page,
  sandbox,
  screen,
}) => {
  await app.open('/pages/user', { storage: { dev_mode: true } })
  const token = String(await app.stored('token'))
  const carriers: string[] = []
  page.on('request', (sent) => {
    if (JSON.stringify([sent.url(), sent.headers(), sent.postData()]).includes(token))
      carriers.push(sent.url())
  })
  await screen.getByRole('button', { name: '联系客服' }).click()
  await screen.getByLabel('反馈意见').fill('上一位医生的草稿')
  await app.back()
  await page.getByRole('dialog').getByRole('button', { name: '保存', exact: true }).click()
  await app.expectRoute('pages/user')
  await expect.poll(() => connectionsIn(sandbox.world)).toHaveLength(1)

  sandbox.control('endSignIn')
  await app.visit('/pages/patient/list')
  await app.expectRoute('pages/login')
  await expect.poll(() => connectionsIn(sandbox.world)).toHaveLength(0)
  await app.back()
  await expect(page).toHaveURL(/login/)
  expect((await app.routes()).filter((route) => route === 'pages/login')).toHaveLength(1)
  const left = async () => JSON.stringify([await page.evaluate(() => ({ ...localStorage })), app.analytics])
  expect(await left()).not.toContain(token)
  expect(carriers.filter((url) => !url.startsWith(`${sandbox.url}/api/`))).toEqual([])

  await signIn(app, ACCOUNTS.member.phoneNo)
  await answer(app, '确定')
  await expect.poll(app.routes).toEqual(['pages/home'])
  expect(await left()).not.toContain('上一位医生的草稿')
  await tab(app, '我的').click()
  await screen.getByRole('button', { name: '联系客服' }).click()
  await expect(screen.getByLabel('反馈意见')).toHaveValue('')
})

test('an update that was put off is not offered at the next start, until it is forced', async ({
  app,
  page,
  sandbox,
}) => {
  const offer = page.getByRole('dialog', { name: '更新提示' })
  const key = sandbox.control('offerUpdate')
  await app.provide('installer', (key) => ({ ...key, install: async () => true }), key)
  await app.open()
  await offer.getByRole('button', { name: '取消' }).click()

  // The agreements are asked for only once the update check is over.
  sandbox.control('updateAgreements')
  await app.restart()
  await expect(page.getByRole('dialog', { name: /用户协议/ })).toBeVisible()
  await expect(offer).toBeHidden()

  sandbox.control('offerUpdate', { kind: 'tampered', forced: true })
  await app.restart()
  await expect(offer.getByRole('button')).toHaveText(['更新'])
  await offer.getByRole('button').click()
  await app.expectToast('更新失败')
  expect(app.provided('installer.install')).toEqual([])
})
