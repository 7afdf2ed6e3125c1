import type { Locator } from '@playwright/test'
import { CONSULTATION, consultationsIn } from '../../sandbox/seed/consultations'
import { INQUIRY } from '../../sandbox/seed/inquiries'
import { PACKAGE, packagesIn } from '../../sandbox/seed/packages'
import { PATIENT, patientsIn } from '../../sandbox/seed/patients'
import { requireRow } from '../../sandbox/serve'
import { connectionsIn } from '../../sandbox/socket'
import { driveApp, setHidden, type App } from '../support/app'
import { answer, button } from '../support/buttons'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { PHONE } from '../support/phone'

const tab = (screen: Locator, name: string) => screen.getByRole('tab', { name })
const card = (screen: Locator, text: string) => screen.getByRole('article').filter({ hasText: text })
const reportOf = (tradeId: string, fillInType: string, lead: 0 | 1) =>
  `/pages/order/diagnosticReport?tradeId=${tradeId}&fillInType=${fillInType}&currentIsTeamAdmin=${lead}`

test('the tabs count and list the orders, and a card opens its detail @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/order/list')
  await expect(tab(screen, '待服务(6)')).toBeVisible()
  await expect(button(card(screen, '夏青黛'), '去接诊')).toBeVisible()

  await tab(screen, '服务中').click()
  await expect(card(screen, '线上处方：')).toHaveText(/杜远志.*审核拒绝/s)

  await tab(screen, '全部订单').click()
  await expect(screen.getByRole('article')).toHaveCount(10)
  await screen.getByRole('article').last().scrollIntoViewIfNeeded()
  await screen.getByRole('main').evaluate((main) => main.scrollTo(0, main.scrollHeight))
  await expect(screen.getByRole('article')).toHaveCount(14)

  await card(screen, '林半夏').first().getByText('订单编号').click()
  await app.expectRoute('pages/order/personal-detail')
  await expect(screen.getByText('2小时30分钟(进行中)')).toBeVisible()
  await expect(button(screen, '填写病历')).toBeVisible()

  // The list loads as many rows as it showed before. Otherwise it would jump.
  await app.back()
  await expect.poll(() => sandbox.received('/trade/list').at(-1)).toMatchObject({ page: 1, size: 20 })
})

test('an inquiry whose load failed can be loaded again, and shows its documents', async ({
  app,
  screen,
  sandbox,
}) => {
  sandbox.control('failNext', { path: '/trade/get', message: '服务繁忙' })
  await app.open(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await button(screen, '重新加载').click()
  await expect(screen.getByText('用法用量不适宜')).toBeVisible()
  await button(screen, '查看详情').last().click()
  await expect(screen.getByRole('img', { name: '电子处方' })).toBeVisible()
})

test('a package is confirmed from its card @main-road', async ({ app, page, screen, sandbox }) => {
  // The patient of the two other orders to confirm gets the same name.
  requireRow(patientsIn(sandbox.world), PATIENT.breast).name = '杜远志'
  await app.open('/pages/order/list?current2=2')
  await expect(screen.getByRole('article')).toHaveCount(4)
  await screen.getByRole('checkbox', { name: '只看需要确认的订单' }).click()
  await expect(screen.getByRole('article')).toHaveCount(3)

  const order = card(screen, '杜远志').filter({ hasText: '男' })
  await button(order, '确认订单').click()
  await expect(page.getByRole('dialog')).toContainText('是否确认订单？\n杜远志（63岁）的订单')
  await button(page.getByRole('dialog'), '确认').click()
  await app.expectToast('确认成功')
  await expect(tab(screen, '服务中')).toHaveAttribute('aria-selected', 'true')
  await expect(button(order, '前往沟通')).toBeVisible()
  expect(requireRow(packagesIn(sandbox.world), PACKAGE.unconfirmed).status).toBe('InServer')
})

test('a confirmed renewal stays in sight until its period begins', async ({ app, screen, sandbox }) => {
  await app.open('/pages/order/list?current2=2')
  const waiting = screen.getByRole('article').filter({ hasText: '待生效' })
  await expect(waiting).toHaveCount(1)
  await button(card(screen, '白玉竹').first(), '确认订单').click()
  await answer(app, '确认')
  await expect(waiting).toHaveCount(2)
  expect(sandbox.received('/trade/action')).toHaveLength(1)
})

test('renewals are refused together, and a failure keeps the reason', async ({ app, screen, sandbox }) => {
  const later = requireRow(packagesIn(sandbox.world), PACKAGE.secondRenewal)
  await app.open(`/pages/order/follow-detail?id=${PACKAGE.renewal}`)
  const sheet = screen.getByRole('dialog', { name: '拒绝续费订单' })
  const dialog = screen.getByRole('dialog', { name: '请输入拒绝原因' })

  await button(screen, '拒绝').click()
  await sheet.getByRole('checkbox').first().click()
  await button(sheet, '拒绝').click()
  await app.expectToast('请选择订单')
  for (const order of await sheet.getByRole('checkbox').all()) await order.click()
  await button(sheet, '拒绝').click()
  await button(dialog, '确认拒绝').click()
  await app.expectToast('请输入拒绝原因')

  sandbox.control('failNext', { path: '/trade/action', message: '服务繁忙' })
  await dialog.getByRole('textbox').fill('下月起停诊')
  await button(dialog, '确认拒绝').click()
  await app.expectToast('服务繁忙')
  await expect(sheet).toBeHidden()
  await button(screen, '拒绝').click()
  await button(sheet, '拒绝').click()
  // A colleague confirms one of them.
  later.status = 'WaitService'
  await button(dialog, '确认拒绝').click()
  await app.expectToast('该待办已有变化')
  expect(sandbox.received('/trade/action')).toHaveLength(1)
  await button(screen, '拒绝').click()
  await expect(sheet.getByRole('checkbox').last()).toContainText('续费订单，未到服务周期')
  await button(sheet, '拒绝').click()
  await button(dialog, '确认拒绝').click()

  await expect(screen.getByRole('heading', { name: '已取消' })).toBeVisible()
  const refused = packagesIn(sandbox.world).filter(({ cancelReason }) => cancelReason === '下月起停诊')
  expect(refused.map(({ id }) => id)).toEqual([PACKAGE.renewal, PACKAGE.secondRenewal])
})

test('an order that was confirmed on another phone shows it, and no longer asks', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/order/follow-detail?id=${PACKAGE.unconfirmed}`)
  await button(screen, '确认订单').click()
  requireRow(packagesIn(sandbox.world), PACKAGE.unconfirmed).status = 'InServer'
  await button(page.getByRole('dialog'), '确认').click()
  await app.expectToast('该待办已有变化')
  await expect(button(screen, '前往沟通')).toBeVisible()
  await expect(button(screen, '确认订单')).toHaveCount(0)
})

test('a package that is not confirmed in time turns cancelled on screen', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const allow = (seconds: number) =>
    sandbox.control('shortenConfirmation', { tradeId: PACKAGE.unconfirmed, seconds })
  await page.clock.install()
  allow(20)
  await app.open(`/pages/order/follow-detail?id=${PACKAGE.unconfirmed}`)
  await expect(screen.getByText('确认订单倒计时')).toBeVisible()
  allow(0)
  // The page would refresh later than this, so the countdown alone must change the text.
  await page.clock.fastForward(20_000)
  await expect(screen.getByText('医生超时未确认')).toBeVisible()
})

test("a consultation is entered by its own link, or by the meeting app's after a hint", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  async function linkOpenedBy(control: Locator) {
    const [opened] = await Promise.all([page.context().waitForEvent('page'), control.click()])
    await opened.waitForURL(/consultation/)
    return opened.url()
  }
  await app.open(`/pages/order/detail?id=${CONSULTATION.running}`)
  await button(screen, '复制会议信息').click()
  await app.expectToast('复制成功')
  expect(await page.evaluate(() => navigator.clipboard.readText())).toContain('\n会议号')
  expect(await linkOpenedBy(button(screen, '进入问诊'))).toContain('?code=')

  sandbox.control('setMetaData', { code: 'MdtConfig', value: '{"isTencentMeeting":false}' })
  await app.open('/pages/order/list?current=1&current2=1')
  await button(screen, '进入问诊').click()
  await expect(page.getByRole('dialog')).toContainText('请根据医助发您的腾讯会议号')
  expect(await linkOpenedBy(button(page.getByRole('dialog'), '确定'))).toMatch(/consultation\.html$/)
  await app.expectRoute('pages/order/list')

  sandbox.control('removeMetaData', { code: 'MdtConfig' })
  await app.visit(`/pages/order/detail?id=${CONSULTATION.running}`)
  await expect(screen.getByText('#腾讯会议')).toBeVisible()
  await button(screen, '进入问诊').click()
  await expect(page.getByRole('dialog')).toContainText('请根据医助发您的腾讯会议号')
})

test('an order list that failed to load offers “重新加载” instead of saying that it is empty', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const fail = (path: string) => sandbox.control('failNext', { path, message: '服务繁忙' })
  packagesIn(sandbox.world).length = 0
  await app.open('/pages/order/follow-up-intro')
  fail('/user/current-get')
  await app.visit('/pages/order/list?current2=2')
  await expect(button(screen, '重新加载')).toBeVisible()
  await button(screen, '重新加载').click()
  await expect(screen.getByText('您还没有相关订单')).toBeVisible()

  fail('/meta-data/get')
  await app.visit(`/pages/order/detail?id=${CONSULTATION.running}`)
  await expect(button(screen, '重新加载')).toBeVisible()
  const [meeting] = await Promise.all([
    page.context().waitForEvent('page'),
    button(screen, '进入问诊').click(),
  ])
  await meeting.waitForURL(/consultation/)
})

test('a member keeps typing while the lead changes the report', async ({ app, page, screen, sandbox }) => {
  await app.open(`/pages/order/detail?id=${CONSULTATION.joined}`)
  await button(screen, '填写会诊意见').click()
  await app.expectRoute('pages/order/diagnosticReport')
  await screen.getByRole('textbox').fill('建议更换二线方案')
  await expect.poll(() => connectionsIn(sandbox.world).length).toBe(1)
  sandbox.control('editReport', { tradeId: CONSULTATION.joined, text: '肝、肺转移' })
  await expect(screen.getByText('肝、肺转移')).toBeVisible()
  await expect(screen.getByRole('textbox')).toHaveValue('建议更换二线方案')
  await page.reload()
  await expect(screen.getByText('肝、肺转移')).toBeVisible()
  await expect(screen.getByRole('textbox')).toHaveValue('建议更换二线方案')

  await app.back()
  await page.getByRole('button', { name: '保存并离开' }).click()
  const question = page.getByRole('dialog', { name: '确认保存？' })
  await expect(question).toBeVisible()
  // The app has not heard of the new change, so it doesn't ask again.
  sandbox.control('silenceSocket', { user: 'doctor' })
  sandbox.control('editReport', { tradeId: CONSULTATION.joined, text: '肝转移' })
  await button(question, '保存').click()
  await expect(button(screen, '会诊报告生成中')).toBeDisabled()
})

test('two doctors write one report at once; it is generated, and both sign', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  const tradeId = CONSULTATION.opinions
  async function generate() {
    await button(screen, '生成报告文件').click()
    await button(page.getByRole('dialog'), '立即生成').click()
  }
  async function sign(doctor: App) {
    await button(doctor.screen, '签字确认').click()
    await doctor.screen.frameLocator('iframe').getByRole('button', { name: '签署成功' }).click()
    await expect(doctor.screen.getByRole('img', { name: '会诊报告第1页' })).toBeVisible()
    await expect(button(doctor.screen, '签字确认')).toBeHidden()
  }
  const phone = await browser.newContext(PHONE)
  const member = await driveApp(await phone.newPage(), sandbox)
  await member.open(`/pages/order/detail?id=${tradeId}`, { as: 'colleague-1' })
  await button(member.screen, '填写会诊意见').click()
  await app.open(reportOf(tradeId, 'ReportToBeFilled', 1))
  await expect.poll(() => connectionsIn(sandbox.world).length).toBe(2)

  await button(member.screen, '保存').click()
  await member.expectToast('请填写您的会诊意见')
  await member.screen.getByRole('textbox').fill('可行局部切除')
  await screen.getByRole('textbox').first().fill('右肺腺癌，骨转移')
  await button(screen, '保存').click()
  await expect(member.screen.getByText('右肺腺癌，骨转移')).toBeVisible()
  await screen.getByLabel('会诊诊断总结').fill('寡进展')
  await button(member.screen, '保存').click()
  await button(member.page.getByRole('dialog', { name: '确认保存？' }), '保存').click()
  await expect(screen.getByText('可行局部切除')).toBeVisible()

  await screen.getByRole('checkbox').click()
  await button(screen, '生成报告文件').click()
  await expect(screen.getByText('*请填写会诊治疗方案总结')).toBeVisible()
  await screen.getByLabel('会诊治疗方案总结').fill('局部放疗')

  sandbox.control('failNext', { path: '/tradeDiagnosisReport/mdt/generateReport', message: '服务繁忙' })
  await generate()
  await app.expectToast('服务繁忙')
  await generate()
  await expect(screen.getByRole('img', { name: '会诊报告第1页' })).toBeVisible()
  expect(requireRow(consultationsIn(sandbox.world), tradeId).report).toMatchObject({
    consultationDiagnosis: '寡进展',
    consultationTreatmentPlan: '局部放疗',
    patientIsJoin: true,
  })

  await sign(app)
  await member.open(`/pages/order/detail?id=${tradeId}`, { as: 'colleague-1' })
  await button(member.screen, '签署会诊报告').click()
  await sign(member)
  expect(member.uncaught).toEqual([])
  await phone.close()
})

test('the last signature completes the consultation @main-road', async ({ app, screen, sandbox }) => {
  const tradeId = CONSULTATION.signing
  sandbox.control('signReport', { tradeId, user: 'colleague-3' })
  await app.open(reportOf(tradeId, 'ReportToBeSigned', 1))
  await button(screen, '查看签字详情').click()
  await expect(screen.getByRole('dialog').getByText('已签署')).toHaveCount(3)
  await button(screen, '关闭').click()

  await button(screen, '签字确认').click()
  await app.expectRoute('pages/signView')
  const sign = screen.frameLocator('iframe').getByRole('button', { name: '签署成功' })
  await expect(sign).toBeVisible()
  await app.back()
  await button(screen, '签字确认').click()
  await sign.click()
  await app.expectRoute('pages/order/diagnosticReport')
  await app.open(`/pages/order/detail?id=${tradeId}`)
  await expect(screen.getByRole('heading', { name: '已完成' })).toBeVisible()
  await button(screen, '查看会诊报告').click()
  await expect(screen.getByRole('img', { name: '会诊报告第2页' })).toBeAttached()
  await expect(button(screen, '签字确认')).toBeHidden()
})

test('whoever leaves a report while it is being saved need not save it again', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(reportOf(CONSULTATION.opinions, 'ReportToBeFilled', 1))
  await screen.getByRole('textbox').first().fill('右肺腺癌，骨转移')
  await interrupt(sandbox, '/tradeDiagnosisReport/mdt/saveOrUpdate', () => button(screen, '保存').click())
  await app.back()
  await expect(page.getByText('正在保存..')).toBeVisible()
  sandbox.control('release')
  await app.expectRoute('pages/home')
  expect(sandbox.received('/tradeDiagnosisReport/mdt/saveOrUpdate')).toHaveLength(1)
})

test('text inquiries are for white-listed doctors only', async ({ app, screen, sandbox }) => {
  // If the teams can't be loaded, the app can't know whether there is a clinic. The tabs then stay.
  sandbox.control('failNext', { path: '/team/list' })
  await app.open('/pages/inquiry/inquiry-by-text')
  await tab(screen, '问诊中').click()
  await expect(button(screen, '进入问诊')).toHaveCount(3)

  await app.open('/pages/inquiry/inquiry-by-text', { as: 'member' })
  await expect(screen.getByText('当前功能正在内测')).toBeVisible()
  await expect(screen.getByRole('tab')).toHaveCount(0)
})

test('a consultation report is unlocked for others as soon as the phone no longer shows it', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const tradeId = CONSULTATION.opinions
  const order = requireRow(consultationsIn(sandbox.world), tradeId)
  const [save, clear] = ['/tradeDiagnosisReport/mdt/saveOrUpdate', '/tradeDiagnosisReport/mdt/clear'] as const
  const writeSummary = async (text: string) => {
    await screen.getByLabel('会诊诊断总结').fill(text)
    await button(screen, '保存').click()
  }
  await app.open(reportOf(tradeId, 'ReportToBeFilled', 1))
  await writeSummary('寡进展')
  await expect.poll(() => order.isLocked).toBe(true)
  await interrupt(sandbox, clear, () => setHidden(page, true), 'dropNext')
  await app.restart()
  await expect.poll(() => order.isLocked).toBe(false)

  // Another page comes over it while a save is on its way.
  await app.visit(reportOf(tradeId, 'ReportToBeFilled', 1))
  await interrupt(sandbox, save, () => writeSummary('寡进展，可局部治疗'))
  await app.visit('/pages/order/list')
  await app.expectRoute('pages/order/list')
  sandbox.control('release')
  await expect.poll(() => order.report.consultationDiagnosis).toBe('寡进展，可局部治疗')
  await expect.poll(() => order.isLocked).toBe(false)
  sandbox.control('editReport', { tradeId, text: '肝、肺转移' })
  await app.back()
  await expect(screen.getByLabel('当前诊断')).toHaveValue('肝、肺转移')

  await writeSummary('可手术')
  await expect.poll(() => order.isLocked).toBe(true)
  await app.back()
  await expect.poll(() => order.isLocked).toBe(false)
})
