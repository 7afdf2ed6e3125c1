import { adverseEventsIn } from '../../sandbox/seed/adverseEvents'
import { formRecordsIn } from '../../sandbox/seed/forms'
import { PATIENT, patientsIn, teamPatientOf } from '../../sandbox/seed/patients'
import { replyTemplatesIn } from '../../sandbox/seed/replyTemplates'
import { memberOf, membersIn, TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { removeRows } from '../../sandbox/world'
import { backgroundBriefly, setHidden, type Start } from '../support/app'
import { answer, button, tap } from '../support/buttons'
import { pickFromPlusMenu, openChat, speak } from '../support/chat'
import { enlargeText } from '../support/flaws'
import { expect, test } from '../support/journey'
import { loseReply } from '../support/network'
import { secondPhone } from '../support/phones'

const lead: Start = { storage: { teamId: TEAM.main } }
const RECORD = '/pages/management-plan/scale-record-detail'

test('a scale is found, made a favourite and sent; unconfirmed ticks are not @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox, { patient: PATIENT.bowel })
  await pickFromPlusMenu(app, '量表')
  await screen.getByRole('tab', { name: '公共量表' }).click()
  await screen.getByRole('searchbox').fill('疼痛')
  await expect(screen.getByRole('checkbox')).toHaveCount(1)
  await screen.getByRole('button', { name: '疼痛数字评分' }).click()
  await screen.getByRole('button', { name: '添加为我的量表' }).click()
  await expect(screen.getByRole('button', { name: '移除我的量表' })).toBeVisible()
  await app.back()
  await screen.getByRole('tab', { name: '我的量表' }).click()
  await screen.getByRole('checkbox', { name: '疼痛数字评分' }).check()
  await screen.getByRole('button', { name: '确认发送' }).click()
  await app.expectToast('发送成功')
  await expect(screen).toContainText('已选择量表：0张')

  await screen.getByRole('button', { name: '清除' }).click()
  await screen.getByRole('checkbox', { name: '皮疹' }).check()
  await app.back()
  await app.expectRoute('pages/inquiry/index')
  await expect(screen.getByText('疼痛数字评分（NRS）')).toBeVisible()
  const sent = formRecordsIn(sandbox.world).filter(
    (row) => row.patientId === PATIENT.bowel && row.status === 'Init',
  )
  expect(sent).toMatchObject([{ formId: 'form-pain' }])
  expect(await app.stored('scale')).toBeUndefined()
})

test('a symptom report shows only the questions that apply, and is answered with a text @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/im/symptom-scale-list?patientId=${PATIENT.lung}`, lead)
  await expect(screen).toContainText('共1个患者，3条反馈')
  await screen
    .getByRole('article')
    .filter({ hasText: '腹泻' })
    .getByRole('button', { name: '去处理' })
    .click()
  await expect(screen.getByRole('heading', { level: 3 })).toHaveText([
    /^1\./,
    /^2\./,
    /^3\./,
    '4.相关照片或报告',
  ])
  const reply = screen.getByPlaceholder('请输入干预内容')
  await expect(reply).toHaveValue(/^腹泻属于轻度反应/)

  await reply.fill('请多补水')
  await app.page.context().setOffline(true)
  await tap(screen, '确认发送')
  await app.expectToast('回复未发送')
  await app.page.context().setOffline(false)
  sandbox.control('failNext', { path: '/form/record/reply-update' })
  await screen.getByRole('button', { name: '确认发送' }).click()
  await app.expectToast('服务繁忙')
  await screen.getByRole('button', { name: '确认发送' }).click()
  await expect(screen).toContainText('共1个患者，2条反馈')
  expect(sandbox.received('/form/record/reply-update')[1]).toMatchObject({
    reply: '请多补水',
    msgExtData: null,
  })

  await screen.getByRole('button', { name: '待处理' }).click()
  await screen.getByRole('option', { name: '已处理' }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  await expect(screen).toContainText('医生回复：请多补水')
  await screen.getByRole('article').getByRole('button', { name: '已处理' }).click()
  await expect(reply).not.toBeEditable()
  await expect(screen.getByRole('button', { name: '确认发送' })).toBeHidden()
})

test('a scale that a colleague has answered shows that answer, and takes no second one', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const reply = screen.getByPlaceholder('请输入干预内容')
  const answerAsColleague = (id: string) =>
    Object.assign(requireRow(formRecordsIn(sandbox.world), id), { reply: '继续服药', msgType: 'Text' })
  const expectAnswered = async () => {
    await expect(reply).toHaveValue('继续服药')
    await expect(reply).not.toBeEditable()
    await expect(button(screen, '确认发送')).toBeHidden()
  }
  await app.open(`${RECORD}?id=form-record-1`, lead)
  await reply.fill('停用奥希替尼')
  await setHidden(page, true)
  await app.restart()
  answerAsColleague('form-record-1')
  await app.visit(`${RECORD}?id=form-record-1`)
  await expect(page.getByRole('dialog')).toContainText('您的回复未发送')
  await answer(app, '关闭')
  await expectAnswered()

  await app.visit(`${RECORD}?id=form-record-2`)
  await reply.fill('停用奥希替尼')
  answerAsColleague('form-record-2')
  await tap(screen, '确认发送')
  await expect(page.getByRole('dialog')).toContainText('您的回复未发送')
  await answer(app, '关闭')
  await expectAnswered()
  expect(sandbox.received('/form/record/reply-update')).toEqual([])
})

test('a report that a later one has overtaken is answered only after a question, or ignored', async ({
  app,
  browser,
  screen,
  sandbox,
}) => {
  const dialog = app.page.getByRole('dialog')
  const overtaken = () => requireRow(formRecordsIn(sandbox.world), 'form-record-2')
  await app.open(`/pages/im/symptom-scale-list?patientId=${PATIENT.lung}`, lead)
  await tap(screen.getByRole('article').filter({ hasText: '腹泻' }), '去处理')
  await expect(screen.getByPlaceholder('请输入干预内容')).toHaveValue(/^腹泻属于轻度反应/)
  await expect(screen).toContainText(/时间：\d{4}-\d\d-\d\d \d\d:\d\d/)

  // The patient sends another report, which a colleague answers at once.
  const later = sandbox.control('reportSymptom', { formId: 'form-diarrhoea', grade: 3 })
  const colleague = await secondPhone(browser, sandbox)
  await colleague.open(`${RECORD}?id=${later}`, lead)
  await tap(colleague.screen, '确认发送')
  await colleague.expectToast('保存成功')

  await tap(screen, '确认发送')
  await expect(dialog).toContainText(
    /林半夏\d+月\d+日 \d\d:\d\d又反馈了腹泻，仍要回复\d+月\d+日 \d\d:\d\d的这条吗？/,
  )
  await answer(app, '取消')
  expect(overtaken()).toMatchObject({ physicianProcStatus: 'Pending' })
  await tap(screen, '确认发送')
  await answer(app, '忽略这条')
  await app.expectRoute('pages/im/symptom-scale-list')
  await expect(screen.getByRole('article').filter({ hasText: '腹泻' })).toHaveCount(0)
  expect(overtaken()).toMatchObject({ physicianProcStatus: 'Ignore' })

  await app.visit(`${RECORD}?id=form-record-5`)
  await tap(screen, '确认发送')
  await answer(app, '仍要回复')
  await app.expectToast('保存成功')
  expect(sandbox.received('/form/record/reply-update')).toMatchObject([
    { id: later },
    { id: 'form-record-5' },
  ])
})

test('a voice reply needs a title to become a template', async ({ app, screen, sandbox }) => {
  await app.open(`${RECORD}?id=form-record-1`, lead)
  await screen.getByRole('radio', { name: '语音' }).click()
  await speak(app)
  await app.expectToast('录制完成')
  await screen.getByRole('button', { name: '确认发送' }).click()
  await app.expectToast("'保存到模板'请输入语音标题")
  await screen.getByLabel('语音标题').fill('皮疹护理')
  await screen.getByRole('button', { name: '确认发送' }).click()
  await app.expectToast('保存成功')
  await app.expectRoute('pages/home')
  expect(requireRow(formRecordsIn(sandbox.world), 'form-record-1')).toMatchObject({
    msgType: 'Voice',
    reply: expect.stringContaining('/oss/'),
    voiceTime: expect.any(Number),
  })
  expect(replyTemplatesIn(sandbox.world).at(-1)).toMatchObject({
    title: '皮疹护理',
    templateFromType: 'Scale',
  })
})

test('a voice reply that arrived although its answer got lost is not called unsent', async ({
  app,
  page,
  screen,
}) => {
  await app.open(`${RECORD}?id=form-record-1`, lead)
  await screen.getByRole('radio', { name: '语音' }).click()
  await speak(app)
  await screen.getByLabel('语音标题').fill('皮疹护理')
  await loseReply(page, '/form/record/reply-update')
  await tap(screen, '确认发送')
  await app.expectToast('可能已提交成功')
  await expect(button(screen, '确认发送')).toBeHidden()
  await expect(screen).not.toContainText('未发送')
})

test('the whole suggested reply stands above its button, on any screen', async ({ app, page, screen }) => {
  const text = screen.getByPlaceholder('请输入干预内容')
  const send = screen.getByRole('button', { name: '确认发送' })
  for (const width of [375, 320])
    for (const times of [1, 1.35]) {
      await page.setViewportSize({ width, height: width === 320 ? 568 : 812 })
      await app.open(`/pages/im/symptom-scale-list?patientId=${PATIENT.lung}`, lead)
      await screen.getByRole('button', { name: '去处理' }).first().click()
      await expect(text).toHaveValue(/./)
      await enlargeText(screen, times)
      await send.evaluate((button) => button.scrollIntoView({ block: 'end' }))
      await expect(text, `${width} px, ${times} times`).toBeInViewport({ ratio: 1 })
      const [field, button] = [await text.boundingBox(), await send.boundingBox()]
      expect((field?.y ?? NaN) + (field?.height ?? NaN)).toBeLessThan(button?.y ?? NaN)
    }
})

test('a reply of blanks is refused, and back asks before one is lost', async ({ app, screen, sandbox }) => {
  await app.open('/pages/im/symptom-scale-list', lead)
  await app.visit(`${RECORD}?id=form-record-1`)
  const text = screen.getByPlaceholder('请输入干预内容')
  await text.fill('  ')
  await screen.getByRole('button', { name: '确认发送' }).click()
  await app.expectToast('回复内容不能为空')
  await text.fill('继续观察')
  await app.page.goBack()
  await answer(app, '继续填写')
  await tap(screen, '选择模板')
  await screen.getByText('症状较上次加重').click()
  await answer(app, '确定')
  await expect(app.page.getByText('用模板替换已填写的内容？')).toBeVisible()
  await answer(app, '取消')
  await expect(text).toHaveValue('继续观察')
  await app.page.goBack()
  await answer(app, '放弃')
  await app.expectRoute('pages/im/symptom-scale-list')
  expect(sandbox.received('/form/record/reply-update')).toEqual([])
})

test('a doctor without the right to write can answer a report only from a template', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`${RECORD}?id=form-record-1`, { as: 'member', storage: { teamId: TEAM.main } })
  await screen.getByPlaceholder('请输入干预内容').click()
  await app.expectToast('您没有自定义回复权限，请选择模板')
  await screen.getByRole('button', { name: '选择模板' }).click()
  await app.expectRoute('pages/reply-template/list')
  await screen.getByText('症状较上次加重').click()
  await screen.getByRole('dialog').getByRole('button', { name: '确定' }).click()
  await app.expectRoute('pages/management-plan/scale-record-detail')
  await setHidden(app.page, true)
  await app.restart()
  await app.visit(`${RECORD}?id=form-record-1`)
  await screen.getByRole('button', { name: '确认发送' }).click()
  await app.expectToast('保存成功')
  await app.expectRoute('pages/home')
  expect(sandbox.received('/form/record/reply-update')).toMatchObject([
    { reply: expect.stringContaining('症状较上次加重'), saveToTemplate: false },
  ])
})

test('a right that is given or taken counts on the open page, and what was written can still be read', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const member = memberOf(sandbox.world, TEAM.main, 'member')
  const text = screen.getByPlaceholder('请输入干预内容')
  await app.open(`${RECORD}?id=form-record-1`, { as: 'member', storage: { teamId: TEAM.main } })
  await expect(text).not.toBeEditable()
  member?.permissions.push('CustomReply')
  await backgroundBriefly(page)
  await text.fill('请多补水')
  member?.permissions.splice(0)
  await tap(screen, '确认发送')
  await app.expectToast('您没有自定义回复权限，请选择模板')
  await expect(text).not.toBeEditable()
  await expect(text).toHaveValue('请多补水')
  expect(sandbox.received('/form/record/reply-update')).toEqual([])

  removeRows(membersIn(sandbox.world), (seat) => seat === member)
  await backgroundBriefly(page)
  const notice = page.getByRole('dialog')
  await expect(notice).toContainText('您已无权回复该患者，您的回复未发送')
  await expect(notice).toContainText('请多补水')
  await expect(text).toBeHidden()
})

test('a scale that takes no reply says why, or shows what was replied', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(`${RECORD}?id=form-record-11`, lead)
  await expect(screen.getByText('该反馈已失效，不能回复')).toBeVisible()
  Object.assign(teamPatientOf(sandbox.world, TEAM.main, PATIENT.stomach) ?? {}, { status: 'Transfer' })
  await backgroundBriefly(page)
  await expect(screen.getByText('患者已离开团队，不能回复')).toBeVisible()
  requireRow(patientsIn(sandbox.world), PATIENT.stomach).isDeath = true
  await backgroundBriefly(page)
  await expect(screen.getByText('患者已去世，不能回复')).toBeVisible()
  await tap(screen, '忽略这条')
  await app.expectRoute('pages/home')
  expect(requireRow(formRecordsIn(sandbox.world), 'form-record-11').physicianProcStatus).toBe('Ignore')

  requireRow(formRecordsIn(sandbox.world), 'form-record-11').reply = '请口服补液盐'
  await app.visit(`${RECORD}?id=form-record-11`)
  await expect(screen.getByPlaceholder('请输入干预内容')).toHaveValue('请口服补液盐')
  await expect(screen).not.toContainText('不能回复')
})

test('an answer to a report is not sent if the patient has died meanwhile', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`${RECORD}?id=form-record-1`, lead)
  await screen.getByPlaceholder('请输入干预内容').fill('今天就到医院就诊')
  requireRow(patientsIn(sandbox.world), PATIENT.lung).isDeath = true
  await tap(screen, '确认发送')
  await expect(screen.getByText('患者已去世，不能回复')).toBeVisible()
  expect(sandbox.received('/form/record/reply-update')).toEqual([])
})

test('feedback is ignored for one patient, or for what the filter shows', async ({ app, screen }) => {
  const shown = screen.getByText(/共\d+个患者，\d+条反馈/)
  const ignoreAll = async () => {
    await screen.getByRole('button', { name: '全部忽略' }).click()
    await expect(screen).toContainText('暂无数据')
  }
  const choose = async (current: string, next: string) => {
    await screen.getByRole('button', { name: current }).click()
    await screen.getByRole('option', { name: next, exact: true }).click()
    await screen.getByRole('button', { name: '确定' }).click()
  }
  await app.open('/pages/im/symptom-scale-list', lead)
  const all = await shown.textContent()
  await choose('AE情况', '已记录')
  await expect(shown).not.toHaveText(all ?? '')
  await ignoreAll()
  await choose('已记录', '未记录')
  await expect(screen.getByRole('article', { name: '林半夏' }).first()).toBeVisible()

  await app.open(`/pages/im/symptom-scale-list?patientId=${PATIENT.lung}`)
  await ignoreAll()
  await app.open('/pages/im/symptom-scale-list')
  await expect(screen.getByRole('article', { name: '白玉竹' }).first()).toBeVisible()
  await expect(screen.getByRole('article', { name: '林半夏' })).toBeHidden()
})

test('a reported symptom becomes an adverse event, which its row then opens', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/im/symptom-scale-list?patientId=${PATIENT.lung}`, lead)
  const row = screen.getByRole('article').filter({ hasText: '腹泻' })
  await row.getByRole('button', { name: '记录AE' }).click()
  for (const name of ['是否SAE', '是否与药物相关']) {
    await screen.getByRole('group', { name }).getByRole('button', { name: '否' }).click()
  }
  await screen.getByRole('button', { name: '提交' }).click()
  await row.getByRole('button', { name: 'AE详情' }).click()
  await app.expectRoute('pages/patient/add-ae')
  expect(sandbox.received('/aeRecord/create')).toMatchObject([
    { aeName: '腹泻', type: 'SymptomFeedback', patientId: PATIENT.lung },
  ])
})

test('a reported symptom can be merged into an adverse event that was entered by hand', async ({
  app,
  screen,
  sandbox,
}) => {
  const report = formRecordsIn(sandbox.world).find(
    ({ patientId, form }) => patientId === PATIENT.lung && form?.indications?.includes('腹泻'),
  )
  const byHand = { type: '', fromId: '', patientId: PATIENT.lung, teamId: TEAM.main }
  const startDate = (report?.occurrenceTime || report?.completionTime)?.slice(0, 10)
  adverseEventsIn(sandbox.world).push({ ...byHand, id: 'by-hand', aeName: '腹泻', startDate })
  await app.open(`/pages/im/symptom-scale-list?patientId=${PATIENT.lung}`, lead)
  const row = screen.getByRole('article').filter({ hasText: '腹泻' })
  await tap(row, '记录AE')
  for (const name of ['是否SAE', '是否与药物相关']) await tap(screen.getByRole('group', { name }), '否')
  await tap(screen, '提交')
  await answer(app, '合并到已有的那条')
  await tap(row, 'AE详情')
  await app.expectRoute('pages/patient/add-ae')
  expect(sandbox.received('/aeRecord/create')).toEqual([])
})
