import { withQuery } from '@/runtime/address'
import { messagesOf } from '../../sandbox/seed/messages'
import { PATIENT } from '../../sandbox/seed/patients'
import { prescriptionsIn } from '../../sandbox/seed/prescriptions'
import { roomId } from '../../sandbox/seed/rooms'
import { TEAM, teamsIn } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { button } from '../support/buttons'
import { openChat } from '../support/chat'
import { field } from '../support/fields'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { sampleOf } from '../support/samples'
import { compose, paste } from '../support/typing'

test('a message is sent with the word that the keyboard still underlines', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox)
  const box = screen.getByLabel('消息内容')
  await box.click()
  await compose(page, 'mg')
  await expect(button(screen, '更多功能')).toBeHidden()
  await openChat(app, sandbox)
  await expect(box).toHaveValue('mg')

  await box.fill('每日两次，每次500')
  await compose(page, 'mg')
  await button(screen, '发送').tap()
  await expect(box).toHaveValue('')
  await compose(page, 'hao')
  await page.keyboard.insertText('好')
  await expect(box).toHaveValue('好')
  expect(messagesOf(sandbox.world, roomId(TEAM.main, PATIENT.lung)).at(-1)?.content).toBe(
    '每日两次，每次500mg',
  )
})

test('sending a message does not interrupt the next word that is being composed', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const box = screen.getByLabel('消息内容')
  await box.fill('先停药。')
  await interrupt(sandbox, '/im-message/send', () => button(screen, '发送').tap())
  await compose(page, 'fucha')
  sandbox.control('release')
  await expect(log.getByText('先停药。')).toBeVisible()
  await page.keyboard.insertText('复查')
  await expect(box).toHaveValue('复查')
})

test('a word that is composed inside the name of a colleague stands there once', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox)
  const box = screen.getByLabel('消息内容')
  await box.pressSequentially('@')
  await screen.getByRole('dialog').getByText('苏婉清').click()
  await expect(box).toBeFocused()
  await page.keyboard.press('ArrowLeft')
  await compose(page, 'hao')
  await page.keyboard.insertText('好')
  await expect(box).toHaveValue('@苏婉好清')
})

const EDITORS = [
  'pages/team/editContent',
  'pages/team/welcome',
  'pages/user/bankCard',
  'pages/user/onlineReceive',
  'pages/order/diagnosticReport',
] as const

test('back asks about unsaved text although its only word is still being composed', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  for (const route of EDITORS) {
    await test.step(route, async () => {
      const { query, storage, as } = sampleOf(route, sandbox.world)
      await app.open(withQuery(`/${route}`, query ?? {}), {
        as,
        storage: { isRecordComplete: 1, ...storage },
      })
      await screen.getByRole('textbox').first().click()
      await compose(page, '12')
      await app.back()
      await expect(page.getByRole('dialog').getByText('保存').first()).toBeVisible()
    })
  }
})

test('a button that waits for a text answers its first tap', async ({ app, page, screen }) => {
  await app.open('/pages/team/add')
  await screen.getByLabel('团队名称').click()
  await compose(page, 'MDT')
  await button(screen, '开始设置团队信息').tap()
  await app.expectRoute('pages/team/create-team')
})

test('a name takes a pasted line break as a blank, and the cursor stays behind it', async ({
  app,
  page,
  screen,
}) => {
  await app.open('/pages/team/add')
  const name = screen.getByLabel('团队名称')
  await name.fill('东区组')
  await name.press('ArrowLeft')
  await paste(page, '肺癌\r\n随访')
  await expect(name).toHaveValue('东区肺癌 随访组')
  await page.keyboard.type('1')
  await expect(name).toHaveValue('东区肺癌 随访1组')
  await button(screen, '开始设置团队信息').tap()
  await app.expectRoute('pages/team/create-team')
})

test('a phone number with a digit or a letter too much is refused, and no digit is dropped', async ({
  app,
  page,
  screen,
}) => {
  await app.open('/pages/login', { as: null })
  const phone = screen.getByRole('textbox', { name: '手机号' })
  await screen.getByRole('textbox', { name: '验证码' }).fill('1234')
  await phone.fill('13800000001')
  await expect(button(screen, '登录')).toBeEnabled()
  await phone.press('Home')
  await phone.press('ArrowRight')
  await page.keyboard.type('9')
  await expect(phone).toHaveValue('193800000001')
  await expect(screen.getByText('手机号不正确')).toBeVisible()
  await expect(button(screen, '登录')).toBeDisabled()
  await page.keyboard.press('Delete')
  await expect(phone).toHaveValue('19800000001')
  await expect(button(screen, '登录')).toBeEnabled()
  await phone.fill('1380000000l')
  await expect(screen.getByText('手机号不正确')).toBeVisible()
  await phone.fill('+86 １３８ 0000 0001')
  await screen.getByRole('textbox', { name: '验证码' }).tap()
  await expect(phone).toHaveValue('13800000001')
  await expect(button(screen, '登录')).toBeEnabled()
})

test('an article keeps the word that is still being composed', async ({ app, page, screen, sandbox }) => {
  await app.open('/pages/article/teaching-edit?type=add', { storage: { teamId: TEAM.main } })
  await screen.getByRole('textbox', { name: '标题' }).fill('置管护理')
  await screen.getByRole('textbox', { name: '正文' }).click()
  await page.keyboard.insertText('每周换药')
  await compose(page, 'PICC')
  await button(screen, '提交').tap()
  await expect.poll(() => sandbox.received('/article/add')).toHaveLength(1)
  expect(sandbox.received('/article/add')[0]?.model.content).toBe('<p>每周换药PICC</p>')
})

test('a dose that is no plain number is refused, and never turned into another one', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const dose = field(screen, '单次剂量')
  const days = field(screen, '用药天数')
  const quantity = field(screen, '开药量')
  const ways = {
    typed: (text: string) => page.keyboard.type(text),
    pasted: (text: string) => page.keyboard.insertText(text),
    async composed(text: string) {
      await compose(page, text)
      await page.keyboard.insertText(text)
    },
  }
  await app.open(
    `/pages/inquiry/add-prescription?patientId=${PATIENT.bowel}&prescriptionId=prescription-refused`,
  )
  const packages = await quantity.inputValue()
  for (const [way, enter] of Object.entries(ways)) {
    for (const text of ['1..5', '1/2', '½', '1-2', '1e3', '-3', '0.005', '0.0625']) {
      await test.step(`${text} ${way}`, async () => {
        await dose.tap()
        await enter(text)
        await expect(dose).toHaveValue(text)
        await days.tap()
        await expect(dose).toHaveValue(text)
        await expect(dose).toHaveAttribute('aria-invalid', 'true')
      })
    }
    await dose.tap()
    await enter('1２。5')
    await expect(dose).toHaveValue('1２。5')
    await days.tap()
    await expect(dose).toHaveValue('12.5')
  }
  await dose.fill('1/2')
  await days.fill('7-10')
  await button(screen, '重新提交').tap()
  await app.expectToast('单次剂量请只填一个数字')
  await expect(dose).toBeFocused()
  await dose.fill('0.5')
  await button(screen, '重新提交').tap()
  await app.expectToast('用药天数请只填一个数字')
  await days.fill('10')
  await quantity.fill('0.5')
  await button(screen, '重新提交').tap()
  await app.expectToast('开药量请输入整数')
  expect(sandbox.received('/prescription/init')).toHaveLength(0)
  await quantity.fill(packages)
  await button(screen, '重新提交').tap()
  await expect
    .poll(() => prescriptionsIn(sandbox.world).at(-1)?.items)
    .toMatchObject([{ drugSingleDose: 0.5, useDays: 10, drugQuantity: Number(packages) }])
})

test('a price counts as it was typed: with a point not at all, with a comma in full', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user/onlineReceive', { storage: { isRecordComplete: 1 } })
  const price = screen.getByLabel('问诊价格')
  await price.tap()
  await price.pressSequentially('29.9')
  await expect(price).toHaveValue('29.9')
  await button(screen, '保存').tap()
  await app.expectToast('请输入整数')
  await screen.getByLabel('诊室名称').tap()
  await price.tap()
  await price.pressSequentially('1,000')
  await button(screen, '保存').tap()
  await expect
    .poll(() => requireRow(teamsIn(sandbox.world), TEAM.personal).receiptInquiryAmountYuan)
    .toBe(1000)
})
