import type { Trade } from '@/features/orders/api'
import { rewritingIn } from '../../sandbox/engine/faults'
import { inquiriesIn, INQUIRY } from '../../sandbox/seed/inquiries'
import { PATIENT } from '../../sandbox/seed/patients'
import { prescriptionsIn, prescriptionView } from '../../sandbox/seed/prescriptions'
import { roomId } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import { userOf } from '../../sandbox/seed/users'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import { driveApp, type App } from '../support/app'
import { answer, button } from '../support/buttons'
import { openChat } from '../support/chat'
import { field } from '../support/fields'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { PHONE } from '../support/phone'
import { sign } from '../support/signing'

const CHAT = { team: TEAM.personal, patient: PATIENT.bowel }
const inquiryOf = (sandbox: Sandbox) => requireRow(inquiriesIn(sandbox.world), INQUIRY.refused)
const written = (sandbox: Sandbox, tradeId: string = INQUIRY.refused) =>
  prescriptionsIn(sandbox.world).filter((row) => row.tradeId === tradeId)

/** Saves the refused prescription of the chat's patient with half its dose, without signing it. */
async function halveDose(app: App) {
  await button(app.screen, '修改处方').click()
  await field(app.screen, '单次剂量').fill('2')
  await app.back()
  await answer(app, '保存并离开')
}

/** Signs the refused prescription without changes, but the call to submit it is lost. */
async function signUnheard(app: App, sandbox: Sandbox) {
  await openChat(app, sandbox, CHAT)
  await button(app.screen, '修改处方').click()
  await button(app.screen, '重新提交').click()
  await interrupt(sandbox, '/prescription/submit', () => sign(app), 'dropNext')
  await app.expectRoute('pages/inquiry/index')
}

/** Opens the signed prescription with “去提交”, and submits it. */
async function submitAgain({ screen }: App) {
  await button(screen, '去提交').click()
  await expect(screen.getByText('已签名，未提交')).toBeVisible()
  await button(screen, '重新提交').click()
}

test('three phones tell the same of a prescription, with the connection broken once at each signature', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  test.slow()
  const phone = await browser.newContext(PHONE)
  const pharmacy = await driveApp(await phone.newPage(), sandbox)
  const review = pharmacy.screen
  const card = review.getByRole('article').filter({ hasText: '杜远志' }).first()
  const bar = (text: string) => expect(screen.getByText(`处方：${text}`)).toBeVisible()

  await signUnheard(app, sandbox)
  await bar('已签名，未提交')
  await pharmacy.open('/pages/inquiry/prescription', { as: 'pharmacist' })
  await expect(card).toContainText('已拒绝')
  await submitAgain(app)
  await app.expectToast('处方已提交，等待药师审核')
  await bar('待审核')

  await pharmacy.open('/pages/inquiry/prescription', { as: 'pharmacist' })
  await expect(card).toContainText('待审核')
  await button(card, '去审核').click()
  await expect(review.getByRole('banner')).toContainText('杜远志')
  sandbox.control('dropNext', { path: '/prescription/submit' })
  await button(review, '通过并电子签名').click()
  await sign(pharmacy)
  await expect(review.getByText('已签名，未提交')).toBeVisible()
  await bar('待审核')
  await button(review, '重新提交').click()
  await expect(review.getByText('已签名，未提交')).toBeHidden()
  await bar('初审药师审核通过')

  await pharmacy.open('/pages/inquiry/prescription', { as: 'dispenser' })
  await button(card, '去审核').click()
  // The server has the signature, but the phone gets no reply.
  await loseReply(pharmacy.page, '/prescription/submit')
  await button(review, '通过并电子签名').click()
  await sign(pharmacy)
  await pharmacy.expectRoute('pages/inquiry/add-prescription')
  await expect(review.getByText(/未提交|核对中/)).toHaveCount(0)
  await pharmacy.restart()
  await expect(card).toContainText('已通过')
  await expect.poll(() => pharmacy.stored('signatures')).toBeUndefined()
  await page.reload()
  await expect(screen.getByText('问诊结束')).toBeVisible()

  expect(written(sandbox).map(({ status }) => status)).toEqual(['AuditReject', 'DispensedSign'])
  expect(sandbox.received('/prescription/init')).toHaveLength(1)
  expect(sandbox.received('/physician/signature/getOneToOneSignUrl')).toHaveLength(2)
  expect(pharmacy.uncaught).toEqual([])
  await phone.close()
})

test('an order that goes on naming the refused prescription voids neither the new dose nor its signature', async ({
  app,
  screen,
  sandbox,
}) => {
  const refused = requireRow(prescriptionsIn(sandbox.world), 'prescription-refused')
  rewritingIn(sandbox.world).rewrite = (reply, path) => {
    const { data } = reply as { data?: Trade }
    if (path.startsWith('/trade/get') && data?.prescription?.status === 'Init')
      data.prescription = prescriptionView(refused)
    return reply
  }
  const dose = field(screen, '单次剂量')
  await openChat(app, sandbox, CHAT)
  await button(screen, '修改处方').click()
  await dose.fill('2')
  await button(screen, '重新提交').click()
  await sign(app, '刷脸失败')
  await expect(dose).toHaveValue('2')
  sandbox.control('dropNext', { path: '/prescription/submit' })
  await button(screen, '完成').click()
  await sign(app)
  await app.expectRoute('pages/inquiry/index')
  await app.restart()
  await screen.getByRole('button', { name: '杜远志：处方已签名，未提交' }).click()
  await expect(dose).toHaveValue('2')
  await button(screen, '重新提交').click()
  await app.expectToast('处方已提交，等待药师审核')
  expect(written(sandbox).at(-1)).toMatchObject({ status: 'Submit', items: [{ drugSingleDose: 2 }] })
})

test('whoever goes back while a signature is on its way neither signs nor sends it again', async ({
  app,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox, CHAT)
  await button(screen, '修改处方').click()
  await button(screen, '重新提交').click()
  await interrupt(sandbox, '/prescription/submit', () => sign(app))
  await expect(screen.locator('iframe')).toHaveCount(0)
  // Taps the button although the loading layer is about to cover it.
  await button(screen, '返回').dispatchEvent('click')
  await expect(screen.getByText('已签名，未提交')).toBeVisible()
  await button(screen, '重新提交').click()
  sandbox.control('release')
  await app.expectToast('处方已提交，等待药师审核')
  await expect(screen.getByText('已签名，未提交')).toBeHidden()
  await expect(screen.getByRole('button', { name: /提交|完成/ })).toHaveCount(0)
  expect(sandbox.received('/prescription/submit')).toHaveLength(1)
})

test('a review counts for its own version, and can be given once', async ({ app, screen, sandbox }) => {
  const rows = prescriptionsIn(sandbox.world)
  const refused = requireRow(rows, 'prescription-submitted')
  const newest = { ...refused, id: 'prescription-newest' }
  const pass = button(screen, '通过并电子签名')
  await app.open(`/pages/inquiry/add-prescription?prescriptionId=${refused.id}`, { as: 'pharmacist' })
  sandbox.control('dropNext', { path: '/prescription/submit' })
  await pass.click()
  await sign(app)
  await app.expectToast('网络不稳定，可能已提交成功')
  await expect(screen.getByText('已签名，未提交')).toBeVisible()

  // A colleague refuses the prescription, and the doctor writes a new one.
  refused.status = 'AuditReject'
  rows.push(newest)
  await app.visit(`/pages/inquiry/add-prescription?prescriptionId=${newest.id}`)
  await expect(screen.getByText('初审药师核对中')).toBeVisible()
  newest.status = 'AuditPassSign'
  await pass.click()
  await app.expectToast('该待办已有变化')
  await expect(pass).toHaveCount(0)
})

test('a signed prescription goes out only after the doctor has seen new messages of the patient', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  test.slow()
  const question = page.getByRole('dialog', { name: /^患者的1条新消息/ })
  await openChat(app, sandbox, CHAT)
  await button(screen, '修改处方').click()
  sandbox.control('patientWrites', { ...CHAT, text: '一天三次吗？' })
  await button(screen, '重新提交').click()
  await expect(question).toContainText('一天三次吗？')
  await answer(app, '继续提交')
  await app.expectRoute('pages/signView')
  sandbox.control('patientWrites', { ...CHAT, text: '我对洛哌丁胺过敏' })
  await sign(app)
  await expect(question).toContainText('我对洛哌丁胺过敏')
  await expect(question).not.toContainText('一天三次吗？')
  await answer(app, '取消')
  await expect(screen.getByText('处方：已签名，未提交')).toBeVisible()

  await app.open('/pages/home', { as: 'member' })
  await expect(screen).toContainText('待办')
  await expect(screen.getByText('已签名，未提交')).toHaveCount(0)
  await app.open('/pages/home')
  sandbox.control('setUnread', { user: 'doctor', room: roomId(CHAT.team, CHAT.patient), count: 2 })
  await screen.getByRole('button', { name: '杜远志：处方已签名，未提交' }).click()
  await expect(screen.getByText('盐酸洛哌丁胺胶囊')).toBeVisible()
  sandbox.control('failNext', { path: '/im/chat-room/get-by-team', message: '服务繁忙' })
  await button(screen, '重新提交').click()
  await app.expectToast('未能读取患者的新消息，尚未提交，请稍后再试')
  await button(screen, '重新提交').click()
  await expect(page.getByRole('dialog', { name: /^患者的2条新消息/ })).toContainText('我对洛哌丁胺过敏')
  expect(written(sandbox).at(-1)?.status).toBe('Init')
  await answer(app, '查看消息')
  await expect(screen.getByText('我对洛哌丁胺过敏')).toBeVisible()
  await submitAgain(app)
  await app.expectToast('处方已提交，等待药师审核')
})

test('the home lists a prescription that was not submitted before its inquiry ended', async ({
  app,
  screen,
  sandbox,
}) => {
  const matter = screen.getByRole('button', { name: '杜远志：处方未提交，问诊已结束' })
  await signUnheard(app, sandbox)
  await button(screen, '去提交').click()
  await expect(button(screen, '重新提交')).toBeVisible()
  Object.assign(inquiryOf(sandbox), { status: 'DoctorComplete', endedAt: Date.now() })
  await button(screen, '重新提交').click()
  await app.expectToast('处方未提交，问诊已结束')
  await expect(screen.getByText('已签名，未提交')).toBeHidden()
  for (const look of [app.restart, app.restart]) {
    await look()
    await expect(matter).toBeVisible()
  }
  await matter.click()
  await expect(screen.getByText('未开具')).toBeVisible()
  await app.back()
  await expect(matter).toBeHidden()
  expect(sandbox.received('/prescription/submit')).toHaveLength(1)
})

test('a signed prescription can be submitted with a tap, also where it can only be read', async ({
  app,
  screen,
  sandbox,
}) => {
  await signUnheard(app, sandbox)
  Object.assign(written(sandbox).at(-1) ?? {}, { picture: written(sandbox)[0]?.picture })
  await button(screen, '去提交').click()
  await expect(field(screen, '单次剂量')).toHaveValue('4')
  await expect(button(screen, '重新提交')).toBeVisible()

  const { physician } = userOf(sandbox.world, 'doctor')
  Object.assign(physician ?? {}, { recordStatus: 'Init' })
  await app.open(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await button(screen, '去提交').click()
  await expect(screen.getByRole('img', { name: '电子处方' })).toBeVisible()
  await button(screen, '重新提交').click()
  await app.expectToast('处方已提交，等待药师审核')
})

test('unsaved changes of the outpatient record are shown before a signed prescription goes out', async ({
  app,
  screen,
  sandbox,
}) => {
  const advice = field(screen, '治疗意见')
  await signUnheard(app, sandbox)
  await app.visit(`/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`)
  await advice.fill('停用洛哌丁胺')
  await app.restart()
  await screen.getByRole('button', { name: '杜远志：处方已签名，未提交' }).click()
  await expect(advice).toHaveValue('停用洛哌丁胺')

  await app.visit(`/pages/inquiry/add-prescription?tradeId=${INQUIRY.refused}`)
  await expect(field(screen, '单次剂量')).toHaveValue('4')
  await app.restart()
  await app.visit(`/pages/inquiry/add-prescription?tradeId=${INQUIRY.refused}`)
  await button(screen, '重新提交').click()
  // The toast says why the record has opened, or that its text was restored.
  await app.expectToast(/病历有未保存的修改|已恢复.*未保存的内容/)
  await expect(advice).toHaveValue('停用洛哌丁胺')
  await button(screen, '开处方').click()
  await app.expectToast('处方需要重新签名')
  await button(screen, '完成').click()
  await sign(app)
  await app.expectToast('处方已提交，等待药师审核')
  expect(sandbox.received('/prescription/submit')).toHaveLength(2)
})

test('a half-written document on a covered page is opened again instead of a new copy', async ({
  app,
  screen,
  sandbox,
}) => {
  const advice = field(screen, '治疗意见')
  const dose = field(screen, '单次剂量')
  const chat = `/pages/inquiry/index?team_id=${CHAT.team}&patient_id=${CHAT.patient}`
  await signUnheard(app, sandbox)
  await app.visit(`/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`)
  await advice.fill('停用洛哌丁胺')
  await app.visit(chat)
  await button(screen, '去提交').click()
  await expect(advice).toHaveValue('停用洛哌丁胺')
  await button(screen, '开处方').click()
  await dose.fill('2')
  await app.visit(chat)
  await button(screen, '去签名').click()
  await expect(dose).toHaveValue('2')
  await button(screen, '完成').click()
  await sign(app)
  await app.expectToast('处方已提交，等待药师审核')
  await app.expectRoute('pages/inquiry/index')
  expect(written(sandbox).at(-1)?.items[0]?.drugSingleDose).toBe(2)
})

test('every way leads to the corrected dose, and that is the one signed', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  test.slow()
  const dose = field(screen, '单次剂量')
  await openChat(app, sandbox, CHAT)
  await halveDose(app)
  for (const way of ['修改处方', '去签名']) {
    await button(screen, way).click()
    await expect(dose).toHaveValue('2')
    await app.back()
    await app.expectRoute('pages/inquiry/index')
  }
  await app.visit(`/pages/inquiry/add-prescription?prescriptionId=prescription-refused`)
  await expect(dose).toHaveValue('2')
  await app.visit(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await button(screen, '去签名').click()
  await expect(dose).toHaveValue('2')

  await button(screen, '完成').click()
  await expect(screen).toContainText('杜远志的处方')
  await page.reload()
  await app.expectRoute('pages/signView')
  await app.back()
  await expect(dose).toHaveValue('2')
  await button(screen, '完成').click()
  await sign(app)
  await app.expectRoute('pages/order/personal-detail')
  await expect(screen.getByText('待审核')).toBeVisible()
  expect(written(sandbox).map(({ status, items }) => [status, items[0]?.drugSingleDose])).toEqual([
    ['AuditReject', 4],
    ['Submit', 2],
  ])
})

test('the diagnosis of a refused prescription is changed, and its record with it', async ({
  app,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox, CHAT)
  await button(screen, '修改处方').click()
  await screen.getByRole('button', { name: /本次诊断/ }).click()
  await button(screen, '删除结肠恶性肿瘤').click()
  // The whole row can be tapped.
  await screen.getByText('结肠恶性肿瘤').click()
  await button(screen, '添加诊断').click()
  await button(screen, '添加肺结节').click()
  await button(screen, '关闭').click()
  await app.back()
  await answer(app, '保存并离开')
  await expect(screen.getByText('结肠恶性肿瘤、肺结节')).toBeVisible()
  await button(screen, '重新提交').click()
  await sign(app)
  await app.expectRoute('pages/inquiry/index')

  const diagnosisNames = ['结肠恶性肿瘤', '肺结节']
  expect(written(sandbox).at(-1)).toMatchObject({ status: 'Submit', diagnosisNames })
  expect(inquiryOf(sandbox).advice).toMatchObject({
    diagnosisNames,
    dispose: expect.stringContaining('对症'),
  })
})

test('an old refused prescription cannot reach a new inquiry', async ({ app, screen, sandbox }) => {
  await openChat(app, sandbox, CHAT)
  Object.assign(inquiryOf(sandbox), { status: 'DoctorComplete', endedAt: Date.now() })
  const id = sandbox.control('placeInquiry', { patientId: CHAT.patient })
  Object.assign(requireRow(inquiriesIn(sandbox.world), id), { status: 'Confirm', confirmedAt: Date.now() })

  await openChat(app, sandbox, CHAT)
  await expect(screen.getByText('问诊中')).toBeVisible()
  await button(screen, '查看详情').last().click()
  await expect(button(screen, '修改处方')).toHaveCount(0)
  await app.visit(`/pages/inquiry/add-prescription?prescriptionId=prescription-refused`)
  await expect(screen.getByRole('img', { name: '电子处方' })).toBeVisible()
  await expect(button(screen, '重新提交')).toHaveCount(0)
})

test('a signed prescription without an order can be submitted later with a tap', async ({
  app,
  screen,
  sandbox,
}) => {
  rewritingIn(sandbox.world).rewrite = (reply, path) =>
    path.startsWith('/prescription/')
      ? JSON.parse(JSON.stringify(reply).replaceAll(INQUIRY.refused, ''))
      : reply
  await openChat(app, sandbox, CHAT)
  const refused = `/pages/inquiry/add-prescription?patientId=${CHAT.patient}&prescriptionId=prescription-refused`
  await app.visit(refused)
  await field(screen, '单次剂量').fill('2')
  await button(screen, '重新提交').click()
  await interrupt(sandbox, '/prescription/submit', () => sign(app), 'dropNext')
  await app.expectRoute('pages/inquiry/index')
  await app.restart()
  await screen.getByRole('button', { name: '杜远志：处方已签名，未提交' }).click()
  await expect(screen.getByText('已签名，未提交')).toBeVisible()
  // The card about the refusal opens the same prescription.
  await app.visit(refused)
  await expect(screen.getByText('已签名，未提交')).toBeVisible()
  await button(screen, '重新提交').click()
  await app.expectToast('处方已提交，等待药师审核')
  expect(written(sandbox).at(-1)).toMatchObject({ status: 'Submit', items: [{ drugSingleDose: 2 }] })
  await expect.poll(() => app.stored('signatures')).toBeUndefined()
})

test('with two chats open, a signature returns to the one where it began', async ({
  app,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox, { team: TEAM.personal, patient: PATIENT.lung })
  await app.visit(`/pages/inquiry/index?team_id=${CHAT.team}&patient_id=${CHAT.patient}`)
  await button(screen, '修改处方').click()
  await button(screen, '重新提交').click()
  await sign(app)
  await expect.poll(app.routes).toEqual(['pages/inquiry/index', 'pages/inquiry/index'])
  await expect(screen.getByRole('heading', { name: '杜远志' })).toBeVisible()
})

test('an inquiry whose end did not arrive is ended by a tap, without another signature', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/inquiry/add-prescription?tradeId=${INQUIRY.refused}`)
  await field(screen, '单次剂量').fill('2')
  await app.restart()
  await openChat(app, sandbox, CHAT)
  await button(screen, '结束问诊').first().click()
  await expect(app.page.getByRole('dialog', { name: /^处方未写完/ })).toBeVisible()
  await answer(app, '仍然结束问诊')
  sandbox.control('dropNext', { path: '/trade/inquiry/end' })
  await sign(app)
  await expect(screen.getByText('病历：已签名，未提交')).toBeVisible()
  await app.restart()
  await screen.getByRole('button', { name: '杜远志：门诊病历已签名，未提交' }).click()
  await expect(field(screen, '治疗意见')).toBeVisible()
  await expect(screen.getByText('已签名，未提交')).toBeVisible()
  expect(inquiryOf(sandbox).status).toBe('Confirm')

  sandbox.control('failNext', { path: '/trade/inquiry/end', message: '服务繁忙' })
  await button(screen, '重新提交').click()
  await expect(app.page.getByRole('dialog')).toContainText('服务繁忙')
  await answer(app, '稍后再试')
  await button(screen, '重新提交').click()
  await app.expectRoute('pages/home')
  expect(inquiryOf(sandbox).status).toBe('DoctorComplete')
  expect(sandbox.received('/trade/updateDocAdvice')).toHaveLength(1)
})

test('a signed prescription is not submitted while its dose is being corrected', async ({
  app,
  screen,
  sandbox,
}) => {
  test.slow()
  const dose = field(screen, '单次剂量')
  await signUnheard(app, sandbox)
  await button(screen, '修改处方').click()
  await dose.fill('2')
  await app.restart()
  const matter = screen.getByRole('button', { name: '杜远志：处方已签名，未提交' })
  await expect(matter).toBeVisible()
  expect(written(sandbox).at(-1)?.status).toBe('Init')

  await app.visit(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await button(screen, '去提交').click()
  await expect(dose).toHaveValue('2')
  await app.restart()
  await matter.click()
  await expect(dose).toHaveValue('2')
  await button(screen, '完成').click()
  await sign(app)
  await app.expectRoute('pages/home')
  await expect(matter).toBeHidden()
  expect(written(sandbox).map(({ status, items }) => [status, items[0]?.drugSingleDose])).toEqual([
    ['AuditReject', 4],
    ['Submit', 2],
  ])
})

test('giving up a correction leaves the signed prescription ready to be submitted', async ({
  app,
  screen,
  sandbox,
}) => {
  await signUnheard(app, sandbox)
  await button(screen, '修改处方').click()
  await field(screen, '单次剂量').fill('2')
  await app.back()
  await answer(app, '暂不保存')
  await app.restart()
  await screen.getByRole('button', { name: '杜远志：处方已签名，未提交' }).click()
  await expect(field(screen, '单次剂量')).toHaveValue('4')
  expect(written(sandbox).at(-1)?.status).toBe('Init')
  await button(screen, '重新提交').click()
  await app.expectToast('处方已提交，等待药师审核')
  expect(written(sandbox).at(-1)).toMatchObject({ status: 'Submit', items: [{ drugSingleDose: 4 }] })
})

test('a review whose submission failed can be sent with a tap until the app is restarted', async ({
  app,
  screen,
  sandbox,
}) => {
  test.slow()
  const matter = screen.getByRole('button', { name: /处方审核已签名，未提交/ })
  for (const [as, id, passed] of [
    ['pharmacist', 'prescription-submitted', 'AuditPassSign'],
    ['dispenser', 'prescription-approved', 'DispensedSign'],
  ] as const) {
    const row = requireRow(prescriptionsIn(sandbox.world), id)
    const before = row.status
    await app.open('/pages/inquiry/prescription', { as })
    for (const isRestarted of [true, false]) {
      await app.visit(`/pages/inquiry/add-prescription?prescriptionId=${id}`)
      sandbox.control('dropNext', { path: '/prescription/submit' })
      await button(screen, '通过并电子签名').click()
      await sign(app)
      await expect(screen.getByText('已签名，未提交')).toBeVisible()
      await app.back()
      await expect(matter).toBeVisible()
      if (!isRestarted) continue
      await app.restart()
      await expect(button(screen, '去审核').first()).toBeVisible()
      await expect(screen.getByText('已签名，未提交')).toHaveCount(0)
      expect(row.status).toBe(before)
    }
    await matter.click()
    await button(screen, '重新提交').click()
    await expect.poll(() => row.status).toBe(passed)
    await expect(screen.getByRole('button', { name: /审核拒绝|通过并/ })).toHaveCount(0)
  }
})

test('a version that another phone has written takes the place of what was signed here', async ({
  app,
  screen,
  sandbox,
}) => {
  await signUnheard(app, sandbox)
  const rows = prescriptionsIn(sandbox.world)
  const writeElsewhere = (id: string) => {
    const signed = rows.at(-1)
    if (signed) rows.splice(-1, 1, { ...signed, id })
  }
  writeElsewhere('prescription-elsewhere')
  await app.visit(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await expect(screen.getByText('待签名')).toBeVisible()
  await expect(button(screen, '去签名')).toBeVisible()
  await app.visit('/pages/home')
  await expect(screen.getByRole('button', { name: '杜远志：处方需要重新签名' })).toBeVisible()

  // The older version isn't submitted either if the new one was written while the doctor was signing.
  await openChat(app, sandbox, CHAT)
  await button(screen, '去签名').first().click()
  await button(screen, '完成').click()
  await app.expectRoute('pages/signView')
  writeElsewhere('prescription-newest')
  await sign(app)
  await app.expectToast('处方需要重新签名')
  expect(sandbox.received('/prescription/submit')).toHaveLength(1)
})

test('a signature does not end an inquiry if another phone has prescribed meanwhile', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`)
  await button(screen, '无需开处方，直接结束问诊').click()
  await answer(app, '仍然结束问诊')
  await app.expectRoute('pages/signView')
  const [former] = written(sandbox)
  if (former)
    prescriptionsIn(sandbox.world).push({ ...former, id: 'prescription-elsewhere', status: 'Submit' })
  await sign(app)
  await app.expectToast('处方刚刚在别处有变化，问诊尚未结束')
  expect(sandbox.received('/trade/inquiry/end')).toEqual([])
})

test('whoever would end an inquiry over a signed prescription, and then refuses to sign, is reminded of it', async ({
  app,
  screen,
  sandbox,
}) => {
  const matter = screen.getByRole('button', { name: '杜远志：处方需要重新签名' })
  await signUnheard(app, sandbox)
  await app.visit(`/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`)
  await field(screen, '治疗意见').fill('停用洛哌丁胺')
  await button(screen, '无需开处方，直接结束问诊').click()
  await answer(app, '仍然结束问诊')
  await sign(app, '拒绝签署')
  await app.expectRoute('pages/inquiry/finish-inquiry')
  await app.restart()
  await matter.click()
  await button(screen, '完成').click()
  await sign(app)
  await app.expectRoute('pages/home')
  await expect(matter).toBeHidden()
  expect(written(sandbox).at(-1)?.status).toBe('Submit')
})

test('the chat ends no inquiry over a refused prescription or a half-written record', async ({
  app,
  screen,
  sandbox,
}) => {
  const question = app.page.getByRole('dialog', { name: /^处方/ })
  await app.open(`/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`)
  await field(screen, '治疗意见').fill('停用洛哌丁胺')
  await app.restart()
  await openChat(app, sandbox, CHAT)
  await button(screen, '结束问诊').first().click()
  await expect(question).toContainText('处方审核拒绝：盐酸洛哌丁胺胶囊')
  await expect(question).toContainText('病历有未保存的修改')
  await answer(app, '继续填写病历')
  await expect(field(screen, '治疗意见')).toHaveValue('停用洛哌丁胺')
  await app.back()
  await answer(app, '暂不保存')
  await button(screen, '结束问诊').first().click()
  await expect(question).not.toContainText('未保存')
  await answer(app, '重新开具')
  await field(screen, '单次剂量').fill('2')
  await app.back()
  await answer(app, '保存并离开')
  await app.expectRoute('pages/inquiry/index')

  // “结束问诊” now opens the record, since the new prescription was not refused. The chat must know the order first.
  await expect(button(screen, '去签名')).toBeVisible()
  await button(screen, '结束问诊').click()
  await button(screen, '无需开处方，直接结束问诊').click()
  await expect(question).toContainText('处方待签名：盐酸洛哌丁胺胶囊')
  await answer(app, '仍然结束问诊')
  await sign(app)
  await expect.poll(() => inquiryOf(sandbox).status).toBe('DoctorComplete')
  await app.visit(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await expect(screen.getByText('未开具')).toBeVisible()
})
