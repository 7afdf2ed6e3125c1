import type { Locator, Route } from '@playwright/test'
import type { SpeechListener } from '@/platform/speech'
import type { FaceVerificationAnswer } from '@/store/signing/answer'
import { rewritingIn } from '../../sandbox/engine/faults'
import { pdfDocument } from '../../sandbox/seed/documents'
import { inquiriesIn, INQUIRY } from '../../sandbox/seed/inquiries'
import { messagesOf } from '../../sandbox/seed/messages'
import { PATIENT, patientsIn } from '../../sandbox/seed/patients'
import { prescriptionsIn } from '../../sandbox/seed/prescriptions'
import { roomId } from '../../sandbox/seed/rooms'
import { TEAM } from '../../sandbox/seed/teams'
import { userOf } from '../../sandbox/seed/users'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import { isWatching } from '../../sandbox/socket'
import type { App } from '../support/app'
import { answer, button } from '../support/buttons'
import { openChat, scrollUntil } from '../support/chat'
import { field } from '../support/fields'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { providePush, tapNotice } from '../support/notices'
import { sign } from '../support/signing'

const RECORD = `/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.ready}`
const REFUSED = `/pages/inquiry/add-prescription?patientId=${PATIENT.bowel}&prescriptionId=prescription-refused`

/** Posts a result that the sandbox's signing page has no button for. */
async function postResult({ screen }: App, data: FaceVerificationAnswer) {
  const heading = screen.frameLocator('iframe').getByRole('heading')
  await heading.evaluate((_, result) => parent.postMessage({ data: result }, '*'), data)
}

async function fillRecord(app: App, sandbox: Sandbox) {
  const { screen } = app
  await openChat(app, sandbox, { team: TEAM.personal })
  await button(screen, '结束问诊').click()
  await field(screen, '现病史').fill('皮疹一周')
  await field(screen, '治疗意见').fill('对症处理')
  await button(screen, '添加诊断').click()
  await button(screen, '添加肺恶性肿瘤').click()
  await button(screen, '添加诊断').click()
  await screen.getByRole('searchbox').fill('l27')
  await button(screen, '搜索').click()
  await button(screen, '添加药物性皮疹').click()
  await button(screen, '关闭').click()
  await button(screen, '完成').click()
  await expect(screen.getByText('肺恶性肿瘤、药物性皮疹')).toBeVisible()
}

/** Types a number, which replaces the preset 1. */
async function typeNumber(field: Locator, text: string) {
  await field.click()
  await field.pressSequentially(text)
}

async function dose({ screen }: App, number: number, amount: string, frequency: string, days: string) {
  const card = screen.getByRole('group', { name: `药品${number}` })
  await typeNumber(field(card, '单次剂量'), amount)
  await card.getByRole('button', { name: '用药频率' }).click()
  await screen.getByRole('option', { name: frequency }).click()
  await typeNumber(field(card, '用药天数'), days)
}

async function openReview(app: App, as: 'pharmacist' | 'dispenser') {
  await app.open('/pages/inquiry/prescription', { as })
  await button(app.screen, '去审核').first().click()
}

test('a prescription is written, refused, issued again and passed by both reviewers @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  test.slow()
  const written = () => prescriptionsIn(sandbox.world).filter(({ tradeId }) => tradeId === INQUIRY.ready)
  await fillRecord(app, sandbox)
  await button(screen, '开处方').click()
  await button(screen, '添加药品').click()
  await button(screen, '添加盐酸多西环素片').click()
  await button(screen, '添加丁酸氢化可的松乳膏').click()
  await screen.getByRole('searchbox').fill('吗啡')
  await expect(screen.getByText('不允许开具精麻类药品')).toBeVisible()
  await button(screen, '关闭').click()
  await dose(app, 1, '1', '每日两次', '14')
  await dose(app, 2, '0.1', '每日三次', '10')
  await button(screen, '完成').dblclick()
  await sign(app)
  await app.expectRoute('pages/inquiry/index')
  expect(sandbox.received('/prescription/init')).toHaveLength(1)
  expect(sandbox.received('/prescription/submit')).toHaveLength(1)
  expect(written()).toMatchObject([
    {
      status: 'Submit',
      diagnosisNames: ['肺恶性肿瘤', '药物性皮疹'],
      items: [{ drugQuantity: 3 }, { drugQuantity: 3 }],
    },
  ])
  await expect(screen.getByText('电子处方', { exact: true })).toBeVisible()

  await openReview(app, 'pharmacist')
  await button(screen, '审核拒绝').click()
  await screen.getByRole('checkbox', { name: '其他' }).click()
  await screen.getByRole('checkbox', { name: '重复用药' }).click()
  await button(screen, '提交').click()
  await app.expectToast('请填写其他拒绝原因')
  await field(screen, '其他原因').fill('疗程过长')
  // The server has the refusal, but the phone gets no reply.
  await loseReply(page, '/prescription/reject')
  await button(screen, '提交').click()
  await expect(screen.getByText('审核拒绝：重复用药、疗程过长')).toBeVisible()

  await app.open(`/pages/order/personal-detail?id=${INQUIRY.ready}`, { storage: { teamId: TEAM.main } })
  await button(screen, '重新开具').click()
  await field(screen, '用药天数').first().fill('6')
  await button(screen, '重新提交').click()
  await sign(app)
  await app.expectRoute('pages/order/personal-detail')
  expect(sandbox.received('/prescription/init')[1]).toMatchObject({ prescription: { teamId: TEAM.personal } })

  for (const reviewer of ['pharmacist', 'dispenser'] as const) {
    await openReview(app, reviewer)
    await button(screen, '通过并电子签名').click()
    await sign(app)
    await app.expectRoute('pages/inquiry/add-prescription')
    await expect(screen.getByText('核对中')).toBeHidden()
  }
  expect(written()).toMatchObject([
    { status: 'AuditReject' },
    { status: 'DispensedSign', items: [{ drugQuantity: 1 }, {}] },
  ])
})

const isPicture = (route: Route) => route.request().resourceType() === 'image'

test('nothing is prescribed for somebody who has died', async ({ app, screen, sandbox }) => {
  const patient = requireRow(patientsIn(sandbox.world), PATIENT.bowel)
  const notice = screen.getByText('患者已去世，不能开具处方')
  const log = await openChat(app, sandbox, { team: TEAM.personal, patient: patient.id })
  await button(screen, '修改处方').click()
  await field(screen, '用药天数').fill('5')
  patient.isDeath = true
  await button(screen, '重新提交').click()
  await expect(app.page.getByRole('dialog')).toContainText('患者已去世，不能开具处方')
  await answer(app, '关闭')
  await expect(notice).toBeVisible()
  await expect(screen.getByRole('button', { name: /提交|完成/ })).toHaveCount(0)
  await app.back()
  await expect(screen.getByText('处方：审核拒绝')).toBeVisible()
  await expect(log.getByText('拒绝原因')).toBeVisible()
  await expect(screen.getByRole('button', { name: /重新开具|修改处方/ })).toHaveCount(0)
  expect(sandbox.received('/prescription/init')).toEqual([])

  const submitted = requireRow(prescriptionsIn(sandbox.world), 'prescription-submitted')
  requireRow(patientsIn(sandbox.world), submitted.patientId).isDeath = true
  await openReview(app, 'pharmacist')
  await expect(notice).toBeVisible()
  await expect(button(screen, '通过并电子签名')).toBeDisabled()
  await expect(button(screen, '审核拒绝')).toBeEnabled()
})

test('a death that is recorded during a signature stops the prescription', async ({
  app,
  screen,
  sandbox,
}) => {
  const people = patientsIn(sandbox.world)
  async function signAfterDeath(id: string) {
    await app.expectRoute('pages/signView')
    requireRow(people, id).isDeath = true
    await sign(app)
    await app.expectToast('患者已去世，不能开具处方')
  }
  await openChat(app, sandbox, { team: TEAM.personal, patient: PATIENT.bowel })
  await button(screen, '修改处方').click()
  await button(screen, '重新提交').click()
  await signAfterDeath(PATIENT.bowel)

  await openReview(app, 'pharmacist')
  await button(screen, '通过并电子签名').click()
  await signAfterDeath(requireRow(prescriptionsIn(sandbox.world), 'prescription-submitted').patientId)
  await expect(button(screen, '通过并电子签名')).toBeDisabled()
  expect(sandbox.received('/prescription/submit')).toEqual([])
})

test('a prescription whose picture does not come is reviewed by its lines', async ({ app, page, screen }) => {
  await page.route('**', (route) => (isPicture(route) ? route.abort() : route.fallback()))
  await openReview(app, 'pharmacist')
  await expect(screen.getByText('用药天数').first()).toBeVisible()
  await expect(button(screen, '通过并电子签名')).toBeEnabled()
})

test("a prescription can be passed only once its drugs and the patient's name are shown", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const pass = button(screen, '通过并电子签名')
  const refused = new Set(['/patient/get'])
  rewritingIn(sandbox.world).rewrite = (reply, path) =>
    refused.has(path) ? { success: false, code: -403, message: '无权查看' } : reply
  await page.route('**', (route) => (isPicture(route) ? undefined : route.fallback()))
  await page.clock.install()
  async function readLines() {
    await openReview(app, 'pharmacist')
    await expect(screen.getByRole('progressbar')).toBeVisible()
    await expect(pass).toBeDisabled()
    await page.clock.runFor(10_000)
    await expect(screen.getByText('用药天数').first()).toBeVisible()
  }

  // The patient's name can also come from the order.
  await readLines()
  await expect(screen.getByRole('banner')).toContainText('李苏木')
  await expect(pass).toBeEnabled()

  refused.add('/trade/get')
  await readLines()
  await expect(screen.getByText('暂时无法显示患者姓名')).toBeVisible()
  await expect(pass).toBeDisabled()
  refused.clear()
  await button(screen, '重新加载').click()
  await expect(pass).toBeEnabled()
})

test('only a real signature ends the inquiry', async ({ app, page, screen, sandbox }) => {
  await fillRecord(app, sandbox)
  await button(screen, '无需开处方，直接结束问诊').click()
  await app.expectRoute('pages/signView')
  const forged = { code: 0, navigateBackDelta: 8888, tradeId: INQUIRY.ready }
  await page.evaluate((data) => postMessage({ data }, '*'), forged)
  await expect(screen).toContainText('林半夏的门诊病历')
  await expect(screen.locator('iframe')).toHaveAttribute('allow', /camera; microphone/)
  await sign(app, '拒绝签署')
  await app.expectRoute('pages/inquiry/finish-inquiry')
  await expect(field(screen, '治疗意见')).toHaveValue('对症处理')
  await app.back()
  await app.expectRoute('pages/inquiry/index')
  await button(screen, '结束问诊').click()
  await expect(field(screen, '现病史')).toHaveValue('皮疹一周')

  sandbox.control('answerNext', {
    path: '/trade/updateDocAdvice',
    json: JSON.stringify({ success: true, data: { type: 1, shortUrl: 'https://stranger.example/' } }),
  })
  await button(screen, '无需开处方，直接结束问诊').click()
  await expect(screen.getByText('这是外部网页')).toBeVisible()
  await app.back()
  await button(screen, '无需开处方，直接结束问诊').click()
  await app.expectRoute('pages/signView')
  expect(sandbox.received('/trade/inquiry/end')).toEqual([])

  // Here, the signing page may leave out its code and the signed document.
  await postResult(app, { navigateBackDelta: 8888 })
  await app.expectRoute('pages/inquiry/index')
  expect(requireRow(inquiriesIn(sandbox.world), INQUIRY.ready).status).toBe('DoctorComplete')
  expect(messagesOf(sandbox.world, roomId(TEAM.personal, PATIENT.lung)).at(-1)?.msgType).toBe('InquiryEnd')
})

test('ending an inquiry asks first if its prescription is unfinished or unsigned', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  test.slow()
  const question = page.getByRole('dialog', { name: /^处方/ })
  const status = () => requireRow(inquiriesIn(sandbox.world), INQUIRY.ready).status
  const end = button(screen, '无需开处方，直接结束问诊')
  await fillRecord(app, sandbox)
  await button(screen, '开处方').click()
  await button(screen, '添加药品').click()
  await button(screen, '添加盐酸多西环素片').click()
  await button(screen, '关闭').click()
  await dose(app, 1, '1', '每日两次', '14')
  // The app ends with a half-written prescription.
  await app.restart()
  await app.visit(RECORD)
  await end.click()
  await expect(question).toContainText('处方未写完：盐酸多西环素片')
  await answer(app, '继续填写处方')
  await expect(screen.getByText('每日两次')).toBeVisible()
  await app.back()
  await answer(app, '保存并离开')

  await app.expectRoute('pages/inquiry/finish-inquiry')
  await end.click()
  await expect(question).toContainText('处方待签名：盐酸多西环素片')
  await answer(app, '去签名')
  sandbox.control('dropNext', { path: '/prescription/submit' })
  await button(screen, '完成').click()
  await sign(app)
  await app.expectRoute('pages/home')
  await app.visit(RECORD)
  await end.click()
  await expect(question).toContainText('处方已签名，未提交：盐酸多西环素片')
  await answer(app, '取消')

  // Changing the record's text invalidates the signature.
  await field(screen, '治疗意见').fill('对症处理，两周后复查')
  await app.back()
  await answer(app, '保存并离开')
  await expect(page.getByRole('dialog', { name: '处方需要重新签名' })).toBeVisible()
  await answer(app, '去签名')
  await button(screen, '完成').click()
  await sign(app)
  await app.expectRoute('pages/home')

  await app.visit(RECORD)
  await end.click()
  await expect(question).toContainText('处方待审核：盐酸多西环素片')
  expect(status()).toBe('Confirm')
  await answer(app, '仍然结束问诊')
  await sign(app)
  await expect.poll(status).toBe('DoctorComplete')
})

test('what the patient writes meanwhile is read before a signature', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const question = page.getByRole('dialog', { name: /^患者的1条新消息/ })
  const patient = { team: TEAM.personal, patient: PATIENT.bowel }
  await openChat(app, sandbox, patient)
  await button(screen, '修改处方').click()
  await expect(screen.getByText('盐酸洛哌丁胺胶囊')).toBeVisible()
  sandbox.control('patientWrites', { ...patient, text: '我对洛哌丁胺过敏' })
  await button(screen, '重新提交').click()
  await expect(question).toContainText('我对洛哌丁胺过敏')
  await answer(app, '查看消息')
  await expect(screen.getByText('我对洛哌丁胺过敏')).toBeVisible()
  // The message counts as read only once it has been on screen for a moment.
  await expect
    .poll(() => isWatching(sandbox.world, 'doctor', roomId(patient.team, patient.patient)))
    .toBe(true)
  await app.back()
  await button(screen, '完成').click()
  await app.expectRoute('pages/signView')

  await app.visit(`/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`)
  sandbox.control('patientWrites', { ...patient, text: '今天大便发黑，要紧吗？' })
  await button(screen, '无需开处方，直接结束问诊').click()
  await expect(page.getByRole('dialog')).toContainText('今天大便发黑')
  await answer(app, '查看消息')
  await app.expectRoute('pages/inquiry/index')
  expect(requireRow(inquiriesIn(sandbox.world), INQUIRY.refused).status).toBe('Confirm')
})

test('whoever ends an inquiry in the chat reads there what the patient has written', async ({
  app,
  screen,
  sandbox,
}) => {
  const patient = { team: TEAM.personal, patient: PATIENT.bowel }
  const log = await openChat(app, sandbox, patient)
  await scrollUntil(log, log.getByText('目前在吃哪些药？').first())
  sandbox.control('patientWrites', { ...patient, text: '现在头晕' })
  await button(screen, '结束问诊').click()
  await answer(app, '查看消息')
  await expect(log.getByText('现在头晕')).toBeInViewport()
  expect(await app.routes()).toEqual(['pages/inquiry/index'])
})

test('whoever would end an inquiry is told of a message that did not reach the patient, and sends it', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox, { team: TEAM.personal, patient: PATIENT.bowel })
  sandbox.control('failNext', { path: '/im-message/send' })
  await field(screen, '消息内容').fill('先停卡培他滨')
  await button(screen, '发送').click()
  await expect(button(log, '重发')).toBeVisible()
  await app.visit(`/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`)
  await button(screen, '无需开处方，直接结束问诊').click()
  await expect(page.getByRole('dialog')).toContainText('1条聊天消息还未确认送达')
  await answer(app, '去重发')
  await button(log, '重发').click()
  await expect(button(log, '重发')).toBeHidden()
  await button(screen, '结束问诊').click()
  await expect(button(page.getByRole('dialog'), '仍然结束问诊')).toBeVisible()
  await expect(page.getByRole('dialog')).not.toContainText('聊天消息')
})

test('a message that a dialog has covered at once is shown before the inquiry ends', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const patient = { team: TEAM.personal, patient: PATIENT.bowel }
  await page.clock.install()
  const log = await openChat(app, sandbox, patient)
  await expect
    .poll(() => isWatching(sandbox.world, 'doctor', roomId(patient.team, patient.patient)))
    .toBe(true)
  // The clock stands still, so the question opens before the message can count as read.
  await page.clock.pauseAt(Date.now() + 60_000)
  sandbox.control('patientWrites', { ...patient, text: '昨晚又吐血了' })
  await expect(log.getByText('昨晚又吐血了')).toBeInViewport()
  await button(screen, '结束问诊').click()
  await expect(button(page.getByRole('dialog'), '仍然结束问诊')).toBeVisible()
  await page.clock.resume()
  await answer(app, '仍然结束问诊')
  await sign(app)
  await expect(page.getByRole('dialog', { name: /^患者的1条新消息/ })).toContainText('昨晚又吐血了')
  expect(sandbox.received('/trade/inquiry/end')).toEqual([])
})

test('an outpatient record begun from an order leads back to that order', async ({ app, screen }) => {
  async function signRecord() {
    await button(screen, '填写病历').click()
    await field(screen, '现病史').fill('皮疹一周')
    await field(screen, '治疗意见').fill('对症处理')
    await screen.getByRole('button', { name: '添加诊断' }).click()
    await app.expectRoute('pages/inquiry/add-diagnose')
    const [add, remove] = [button(screen, '添加肺恶性肿瘤'), button(screen, '删除肺恶性肿瘤')]
    await expect(add.or(remove).first()).toBeVisible()
    if (await remove.isVisible()) await remove.click()
    await add.click()
    await button(screen, '完成').click()
    await button(screen, '无需开处方，直接结束问诊').click()
  }
  await app.open(`/pages/order/personal-detail?id=${INQUIRY.ready}`, { storage: { teamId: TEAM.main } })
  await signRecord()
  await postResult(app, {
    navigateBackDelta: 6666,
    redirectUrl: '/pages/inquiry/index',
    source: 'orderDetail',
  })
  await expect.poll(app.routes).toEqual(['pages/order/personal-detail'])

  await signRecord()
  await sign(app)
  await expect(screen.getByRole('heading', { name: '已完成' })).toBeVisible()
  await button(screen, '查看详情').click()
  await expect(screen.getByRole('img', { name: '门诊病历' })).toBeVisible()
})

test('a refused prescription is written anew from the outpatient record, too', async ({ app, screen }) => {
  await app.open(`/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.refused}`)
  await button(screen, '开处方').click()
  await expect(screen.getByText('审核拒绝：')).toBeVisible()
  await expect(button(screen, '重新提交')).toBeVisible()
})

test('a prescription that the signing page sends back opens once, and is not submitted', async ({
  app,
  screen,
  sandbox,
}) => {
  test.slow()
  const reopening = { navigateBackDelta: 5555, redirectUrl: '/pages/inquiry/add-prescription' }
  await fillRecord(app, sandbox)
  await button(screen, '开处方').click()
  await button(screen, '添加药品').click()
  await button(screen, '添加盐酸多西环素片').click()
  await button(screen, '关闭').click()
  await dose(app, 1, '1', '每日两次', '14')
  await button(screen, '完成').click()
  await postResult(app, reopening)
  await expect.poll(app.routes).toEqual(['pages/inquiry/index'])

  await app.open(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await button(screen, '重新开具').click()
  await button(screen, '重新提交').click()
  await postResult(app, { ...reopening, redirectUrl: '/pages/inquiry/index' })
  await expect.poll(app.routes).toEqual(['pages/order/personal-detail'])

  await openReview(app, 'pharmacist')
  await button(screen, '通过并电子签名').click()
  await postResult(app, reopening)
  await expect.poll(app.routes).toEqual(['pages/inquiry/prescription', 'pages/inquiry/add-prescription'])
  expect(sandbox.received('/prescription/submit')).toEqual([])
})

test("a prescription is kept after a failed face check, and takes no other patient's diagnoses", async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/order/personal-detail?id=${INQUIRY.refused}`, {
    storage: { selectDiagnose: [{ id: 'other', name: '肺结节' }] },
  })
  await button(screen, '重新开具').click()
  await expect(screen.getByText('结肠恶性肿瘤')).toBeVisible()
  await field(screen, '用药天数').fill('5')
  await app.back()
  await answer(app, '取消')
  await button(screen, '重新提交').click()
  await expect(screen).toContainText('杜远志的处方')
  await sign(app, '刷脸失败')
  await app.expectToast('刷脸失败，请重试')
  expect(sandbox.received('/prescription/submit')).toEqual([])

  await expect(field(screen, '用药天数')).toHaveValue('5')
  await expect(screen.getByText('审核拒绝：用法用量不适宜')).toBeVisible()
  await button(screen, '完成').click()
  await sign(app)
  await app.expectRoute('pages/order/personal-detail')
  expect(prescriptionsIn(sandbox.world).at(-1)).toMatchObject({ status: 'Submit', items: [{ useDays: 5 }] })
})

test('what a notice opens over a half-written record does not take it away', async ({ app, screen }) => {
  providePush(app)
  await app.open(`/pages/order/personal-detail?id=${INQUIRY.ready}`)
  await button(screen, '填写病历').click()
  await field(screen, '现病史').fill('皮疹一周，夜间瘙痒')

  await tapNotice(app, { payload: { pagePath: REFUSED } })
  await button(screen, '重新提交').click()
  await sign(app)
  await app.expectToast('处方已提交，等待药师审核')
  await expect(screen).toContainText('杜远志')
  await app.back()
  await expect(field(screen, '现病史')).toHaveValue('皮疹一周，夜间瘙痒')

  await tapNotice(app, { payload: { pagePath: `/pages/message/team?teamId=${TEAM.main}` } })
  await button(screen, '去看看').first().click()
  await answer(app, '取消')
  await expect(field(screen, '现病史')).toHaveValue('皮疹一周，夜间瘙痒')
})

test('left while it is being saved, a prescription is sent once and asks for no signature', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/order/personal-detail?id=${INQUIRY.refused}`)
  await button(screen, '重新开具').click()
  await field(screen, '用药天数').fill('5')
  await interrupt(sandbox, '/prescription/init', () => button(screen, '重新提交').click())
  await app.back()
  sandbox.control('release', { path: '' })
  await expect.poll(app.routes).toEqual(['pages/order/personal-detail'])
  await expect(screen.getByText('待签名')).toBeVisible()
  expect(sandbox.received('/prescription/init')).toHaveLength(1)
})

test('where the platform waives verification, the prescription is submitted at once and locks', async ({
  app,
  screen,
  sandbox,
}) => {
  sandbox.control('setMetaData', {})
  await app.open(REFUSED, { storage: { teamId: TEAM.personal } })
  await button(screen, '重新提交').click()
  await expect
    .poll(() => sandbox.received('/prescription/submit'))
    .toMatchObject([{ orderNo: 'kycControl=true' }])
  await expect(screen.getByText('4粒').or(screen.getByAltText('电子处方'))).toBeVisible()
  await expect(screen.getByRole('button', { name: /完成|重新提交/ })).toBeHidden()
})

test('left while it is being saved, a prescription is not submitted', async ({ app, screen, sandbox }) => {
  sandbox.control('setMetaData', {})
  await app.open('/pages/inquiry/prescription', { storage: { teamId: TEAM.personal } })
  await app.visit(REFUSED)
  await field(screen, '用药天数').fill('5')
  await interrupt(sandbox, '/prescription/init', () => button(screen, '重新提交').click())
  await app.back()
  sandbox.control('release')
  await app.expectRoute('pages/inquiry/prescription')
  await expect.poll(() => sandbox.received('/diagnose-record/batch-add')).toHaveLength(1)
  await app.visit(RECORD)
  await expect(field(screen, '现病史')).toBeVisible()
  expect(sandbox.received('/prescription/submit')).toEqual([])
})

test('dictation appends all that was said, and what is too long is not signed', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.provide('speech', () => ({
    start: (_options, listener) => void Object.assign(window, { listener }),
    stop() {},
  }))
  const say = (kind: 'onPartial' | 'onResult', text: string) =>
    page.evaluate(([name, words]) => (Reflect.get(window, 'listener') as SpeechListener)[name](words), [
      kind,
      text,
    ] as const)
  await app.open(RECORD)
  await button(screen, '语音输入现病史').click()
  await say('onResult', '皮疹一周，')
  await say('onPartial', '伴瘙痒')
  await button(screen, '说完了').click()
  await expect(field(screen, '现病史')).toHaveValue('皮疹一周，伴瘙痒')

  await field(screen, '现病史').fill('字'.repeat(195))
  await button(screen, '语音输入现病史').click()
  await say('onPartial', '一二三四五六七')
  await button(screen, '说完了').click()
  await expect(field(screen, '现病史')).toHaveValue(/，一二三四五六七$/)
  await button(screen, '无需开处方，直接结束问诊').click()
  await app.expectToast('现病史超出3个字')
  expect(sandbox.received('/trade/updateDocAdvice')).toEqual([])
  expect(app.provided('speech.start')[0]?.[0]).toMatchObject({ engine: 'baidu', lang: 'zh-cn' })
  expect(app.provided('speech.stop')).toHaveLength(2)
})

test('a long allergy text of the patient comes whole, and the doctor shortens it', async ({
  app,
  screen,
  sandbox,
}) => {
  const allergies = `${'磺胺类药物，'.repeat(40)}紫杉醇（曾休克）`
  requireRow(inquiriesIn(sandbox.world), INQUIRY.ready).description.allergicHistory = allergies
  await fillRecord(app, sandbox)
  await expect(field(screen, '过敏史')).toHaveValue(allergies)
  await button(screen, '开处方').click()
  await app.expectToast('过敏史超出48个字')
  await expect(field(screen, '过敏史')).toBeFocused()
  expect(sandbox.received('/trade/updateDocAdvice')).toEqual([])
  await field(screen, '过敏史').fill('磺胺类药物，紫杉醇（曾休克）')
  await button(screen, '开处方').click()
  await app.expectRoute('pages/inquiry/add-prescription')
  expect(requireRow(inquiriesIn(sandbox.world), INQUIRY.ready).advice?.allergicHistory).toMatch(/曾休克）$/)
})

test('without any recognition, there is no dictation', async ({ app, page, screen }) => {
  await page.addInitScript('window.SpeechRecognition = window.webkitSpeechRecognition = undefined')
  await app.open(RECORD)
  await expect(field(screen, '主诉')).toBeVisible()
  await expect(button(screen, '语音输入主诉')).toBeHidden()
})

test('a Chinese PDF is drawn page by page, and a double tap zooms', async ({ app, screen, sandbox }) => {
  const lines = Array.from({ length: 80 }, (_, day) => `第${day + 1}天：体温正常`)
  await app.open(`/pages/inquiry/pdf-view?url=${pdfDocument(sandbox.world, '出院小结', lines)}`)
  const sheet = (number: number) => screen.getByRole('img', { name: `第${number}页` })
  const hasInk = (canvas: HTMLCanvasElement) =>
    canvas
      .getContext('2d')
      ?.getImageData(0, 0, canvas.width, canvas.height / 4)
      .data.some((value, at, all) => value < 100 && at % 4 === 0 && all[at + 3] === 255)
  await expect.poll(() => sheet(1).locator('canvas').evaluate(hasInk)).toBe(true)
  await sheet(4).scrollIntoViewIfNeeded()
  await expect.poll(() => sheet(4).locator('canvas').evaluate(hasInk)).toBe(true)
  await expect(sheet(1).locator('canvas')).toHaveCount(0)

  await sheet(4).dblclick()
  await expect.poll(() => sheet(4).evaluate(({ clientWidth }) => clientWidth)).toBeGreaterThan(700)
  await expect.poll(() => sheet(4).locator('canvas').evaluate(hasInk)).toBe(true)
})

test('a reviewer outside the trial sees its notice, and signs out', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  userOf(sandbox.world, 'pharmacist').firstPharmacist = false
  await app.open('/pages/inquiry/prescription', { as: 'pharmacist' })
  await expect(screen.getByText('当前功能正在内测')).toBeVisible()
  await expect(screen.getByRole('article')).toHaveCount(0)
  await button(screen, '退出登录').click()
  await button(page.getByRole('dialog'), '确定').click()
  await app.expectToast('登出成功')
  await app.expectRoute('pages/login')
})

test('clinics go into the chat in the order of ticking, and a doctor by user id', async ({
  app,
  screen,
  sandbox,
}) => {
  async function openPicker(name: string) {
    await openChat(app, sandbox)
    await button(screen, '更多功能').click()
    await screen.getByRole('button', { name }).click()
  }

  await openPicker('推荐MDT')
  await screen.getByRole('checkbox').last().click()
  await screen.getByRole('searchbox').fill('没有这个')
  await expect(screen.getByText('未搜索到相关团队')).toBeVisible()
  await screen.getByRole('searchbox').fill('')
  await screen.getByRole('checkbox').first().click()
  await expect(screen.getByText('已选：2/2')).toBeVisible()
  await button(screen, '推荐给患者').click()
  await app.expectToast('发送成功')
  await app.expectRoute('pages/inquiry/index')

  await openPicker('推荐个人问诊')
  await screen.getByRole('radio', { name: '林知远' }).click()
  await button(screen, '推荐个人问诊').click()
  await app.expectRoute('pages/inquiry/index')
  await expect
    .poll(() => messagesOf(sandbox.world, roomId(TEAM.main, PATIENT.lung)).slice(-3))
    .toMatchObject(
      [{ teamId: TEAM.mdtJoined }, { teamId: TEAM.mdt }, { userIdFor1v1: 'doctor' }].map((msgExtData) => ({
        msgExtData,
      })),
    )
})

test("the prescription of an expired inquiry still shows its patient's name", async ({
  app,
  screen,
  sandbox,
}) => {
  const { patientId } = requireRow(inquiriesIn(sandbox.world), INQUIRY.expired)
  await app.open(`/pages/inquiry/add-prescription?patientId=${patientId}&tradeId=${INQUIRY.expired}`)
  await expect(screen.getByText('患者信息')).toBeVisible()
  await expect(screen.getByRole('banner')).toContainText(
    requireRow(patientsIn(sandbox.world), patientId).name,
  )
})

test('no drug can be added before the ways to take it have loaded', async ({ app, screen, sandbox }) => {
  await app.open('/pages/user')
  // The fault lasts for many calls, because the page below may call the same path.
  sandbox.control('failNext', { path: '/category/list', times: 99, message: '服务繁忙' })
  await app.visit(REFUSED)
  const retry = button(screen, '重新加载')
  await expect(retry).toBeVisible()
  await expect(button(screen, '添加药品')).toHaveCount(0)
  sandbox.control('clearFaults')
  await retry.click()
  await expect(button(screen, '添加药品')).toBeVisible()
})
