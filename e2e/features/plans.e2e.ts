import type { Permission } from '@/common/permissions'
import { rewritingIn } from '../../sandbox/engine/faults'
import { issuedCopiesOf } from '../../sandbox/plans/progress'
import { dateText, daysAgo } from '../../sandbox/seed/dates'
import { issuedCopy, issuedPlanId, issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { PATIENT } from '../../sandbox/seed/patients'
import { PLAN, planSharesIn, plansIn, templateId } from '../../sandbox/seed/plans'
import { memberOf, TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import { removeRows } from '../../sandbox/world'
import type { App, Start } from '../support/app'
import { answer, pickFromMenu, tapLast } from '../support/buttons'
import { openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { patientPage } from '../support/patientPage'
import { secondPhone } from '../support/phones'

const NO_PERMISSION = '您还没有操作权限，请联系领衔医生'

const openList = (app: App, as: Start['as'] = 'doctor') => app.open('/pages/management-plan/list', { as })

const fromMenu = ({ screen }: App, name: string) => pickFromMenu(screen, '更多操作', name)

async function chooseDoctor({ screen }: App, name: string) {
  await tapLast(screen, /跟进医生/)
  await screen.getByRole('dialog', { name: '跟进医生' }).getByText(name).click()
}

test('a plan is made from a template, changed and saved once @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await openList(app)
  await tapLast(screen, '新建管理计划')
  await screen.getByPlaceholder('搜索关键字').fill('免疫')
  await screen.getByPlaceholder('搜索关键字').press('Enter')
  await expect(screen.getByText('化疗周期随访计划')).toBeHidden()
  await tapLast(screen, /免疫治疗不良反应监测计划/)
  await screen.getByLabel('管理计划名称').fill(' 免疫随访')

  await tapLast(screen, '添加节点')
  await answer(app, '完成')
  await app.expectToast('存在相同的节点')
  await screen.getByRole('button', { name: '删除节点' }).first().click()
  await answer(app, '确定')
  await tapLast(screen, '添加节点')
  await answer(app, '完成')
  await tapLast(screen, '添加为我的管理计划')
  await app.expectToast('节点任务不能为空')

  await screen.getByRole('button', { name: '添加任务' }).first().click()
  await screen.getByRole('dialog').getByText('回院提醒').click()
  await tapLast(screen, '添加为我的管理计划')
  await expect(app.page.getByText('已将此管理计划添加至肿瘤全程管理组的我的管理计划内')).toBeVisible()
  await answer(app, '去查看')
  await expect(screen.getByRole('button', { name: /免疫随访/ })).toContainText('待启用')

  await app.back()
  await tapLast(screen, '添加为我的管理计划')
  await expect(app.page.getByText('添加成功')).toBeVisible()
  const saved = plansIn(sandbox.world).filter((plan) => plan.planName === '免疫随访')
  expect(saved).toMatchObject([{ teamId: TEAM.main, refId: templateId('immune'), basicTimeType: 'T5_1' }])
  expect(saved[0]?.planNodes[0]).toMatchObject({
    nodeTime: 0,
    planNodeTaskList: [{ taskType: 'BackHospital' }],
  })
})

test('a plan made while picking patients belongs to their team', async ({ app, screen }) => {
  await app.open('/pages/patient/warning/patients?handler=plan', { storage: { teamId: TEAM.main } })
  await tapLast(screen, /肿瘤全程管理组/)
  await screen.getByRole('option', { name: '乳腺肿瘤随访组' }).click()
  await screen.getByRole('checkbox', { name: '王银杏' }).click()
  await tapLast(screen, '下一步')
  await tapLast(screen, /选择管理计划/)
  await tapLast(screen, '新建管理计划')
  await tapLast(screen, /化疗周期随访计划/)
  await screen.getByLabel('管理计划名称').fill('乳腺化疗随访')
  await tapLast(screen, '添加为我的管理计划')
  await expect(screen.getByRole('option', { name: '乳腺化疗随访' })).toBeVisible()
})

async function addTask({ screen }: App, kind: string) {
  await screen.getByRole('button', { name: '添加任务' }).first().click()
  await screen.getByRole('dialog').getByText(kind, { exact: true }).click()
}

test('a node takes every kind of task; no pick goes to the chat below', async ({ app, screen, sandbox }) => {
  await openChat(app, sandbox)
  await app.visit('/pages/management-plan/edit')
  await screen.getByLabel('管理计划名称').fill('全程随访')
  await tapLast(screen, '添加节点')
  await app.expectToast('请先选择基准时间')
  await tapLast(screen, /设置基线/)
  await screen.getByRole('dialog').getByText('出院').click()
  await tapLast(screen, '添加节点')
  await answer(app, '完成')

  await addTask(app, '量表')
  await screen.getByRole('checkbox', { name: '皮疹' }).check()
  await app.back()
  await app.expectRoute('pages/management-plan/edit')
  await addTask(app, '量表')
  await expect(screen).toContainText('已选择量表：0张')
  await screen.getByRole('checkbox', { name: '腹泻' }).check()
  await screen.getByRole('tab', { name: '公共量表' }).click()
  await screen.getByRole('checkbox', { name: '疼痛数字评分' }).check()
  await tapLast(screen, '确认选择')
  await addTask(app, '问卷')
  await screen.getByRole('tab', { name: '公共问卷' }).click()
  await screen.getByRole('checkbox', { name: '服药情况问卷' }).check()
  await tapLast(screen, '确认选择')
  // Choosing the same article again adds no second task.
  for (let time = 0; time < 2; time += 1) {
    await addTask(app, '患教')
    await screen.getByRole('checkbox', { name: '术后康复锻炼指南' }).check()
    await tapLast(screen, '确定')
  }
  await addTask(app, '回院提醒')
  for (const [kind, text] of [
    ['提醒', '化疗后注意事项'],
    ['病历上传提醒', '来院复查请看这两张图'],
  ] as const) {
    await addTask(app, kind)
    await screen.getByText(text).click()
    await answer(app, '确定')
    await app.expectRoute('pages/management-plan/edit')
  }
  await tapLast(screen, '保存')
  await app.expectRoute('pages/inquiry/index')

  const [saved] = plansIn(sandbox.world).filter((plan) => plan.planName === '全程随访')
  expect(saved?.planNodes[0]?.planNodeTaskList).toMatchObject([
    { taskType: 'Scale', targetId: 'form-diarrhoea' },
    { taskType: 'CommonScale', targetId: 'form-pain' },
    { taskType: 'Questionnaire', targetId: 'form-medication' },
    { taskType: 'PatientEducation', content: '术后康复锻炼指南' },
    { taskType: 'BackHospital' },
    { taskType: 'Remind', contentType: 'Voice', title: '化疗后注意事项', extData: { voiceLength: 4 } },
    { taskType: 'MedicalRecordReminder', extData: { pictureUrl: [expect.any(String), expect.any(String)] } },
  ])
  await expect(screen.getByRole('log')).not.toContainText(/疼痛数字评分|术后康复锻炼指南/)
})

test('plans of one name are told apart where one is issued', async ({ app, screen, sandbox }) => {
  for (const id of [PLAN.surgery, PLAN.unused]) requireRow(plansIn(sandbox.world), id).planName = '术后随访'
  await app.open(patientPage(PATIENT.newcomer, { current: '0' }))
  await tapLast(screen, '自定义发放')
  await tapLast(screen, /选择管理计划/)
  const count = issuedCopiesOf(sandbox.world, PLAN.surgery).length
  await expect(screen.getByRole('option', { name: /肺癌靶向治疗/ })).not.toContainText('进行中')
  await expect(screen.getByRole('option', { name: /术后随访/ })).toHaveText([
    `术后随访进行中，${count}名患者`,
    '术后随访待启用，0名患者',
  ])
  await screen.getByRole('option', { name: /待启用/ }).click()
  await expect(screen.getByRole('dialog', { name: '确认管理计划' })).toContainText('待启用')
})

test('a plan that a colleague pauses meanwhile is given to no patient', async ({ app, screen, sandbox }) => {
  const plan = requireRow(plansIn(sandbox.world), PLAN.surgery)
  await app.open(patientPage(PATIENT.newcomer, { current: '0' }))
  await tapLast(screen, '自定义发放')
  await tapLast(screen, /选择管理计划/)
  await screen.getByRole('option', { name: plan.planName }).click()
  await chooseDoctor(app, '林知远')
  plan.status = 'Paused'
  await answer(app, '确定')
  await app.expectToast('该管理计划已暂停，启用后方可发放')

  plan.status = 'InProgress'
  await answer(app, '确定')
  await app.expectToast('已向患者成功发放管理计划')
  expect(sandbox.received('/management-plan/patient/bind')).toHaveLength(1)
})

test("patients are added from the plan's team, and only once", async ({ app, screen, sandbox }) => {
  await app.open(`/pages/management-plan/patient-list?planId=${PLAN.unused}`)
  await fromMenu(app, '添加')
  await chooseDoctor(app, '林知远')
  await tapLast(screen, '确定')
  await app.expectToast('请先选择患者')

  await tapLast(screen, '添加患者')
  await expect(screen.getByRole('button', { name: /肿瘤全程管理组/ })).toBeDisabled()
  for (const name of ['夏青黛', '陈广白']) await screen.getByRole('checkbox', { name }).click()
  await tapLast(screen, '确认')
  await tapLast(screen, '移除陈广白')
  await tapLast(screen, '确定')
  await expect(screen.getByRole('button', { name: /夏青黛/ })).toContainText('未设置基线')
  expect(issuedCopiesOf(sandbox.world, PLAN.unused)).toMatchObject([
    { patientId: PATIENT.newcomer, teamId: TEAM.main },
  ])

  await fromMenu(app, '添加')
  await tapLast(screen, '添加患者')
  await expect(screen.getByRole('checkbox', { name: '陈广白' })).not.toBeChecked()
  await expect(screen.getByRole('checkbox', { name: '夏青黛' })).toBeHidden()
})

test('a change reaches the patients only when the doctor says so @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  const nodeCounts = () => new Set(issuedCopiesOf(sandbox.world, PLAN.chemo).map(({ nodes }) => nodes.length))
  await app.open(`/pages/management-plan/detail?id=${PLAN.chemo}`)

  for (const [choice, left, ofPatients] of [
    ['不同步', 4, 5],
    ['确认同步', 3, 3],
  ] as const) {
    await fromMenu(app, '修改')
    await tapLast(screen, /管理计划内容/)
    await app.expectToast('基准时间不能修改')
    await tapLast(screen, '删除节点')
    await answer(app, '确定')
    await tapLast(screen, '保存')
    const followers = issuedCopiesOf(sandbox.world, PLAN.chemo).length
    await expect(app.page.getByRole('dialog')).toContainText(`已关联此模板的${followers}名患者`)
    await answer(app, choice)
    await expect(screen.getByText(`${left}个`)).toBeVisible()
    expect(nodeCounts()).toEqual(new Set([ofPatients]))
  }
})

test('a plan is switched, paused and shared; only an idle one is deleted', async ({
  app,
  screen,
  sandbox,
}) => {
  await openList(app)
  await tapLast(screen, /肺癌靶向治疗随访计划/)

  const systemTime = screen.getByRole('switch', { name: '同步系统时间' })
  await systemTime.click()
  await answer(app, '取消')
  await expect(systemTime).not.toBeChecked()
  await systemTime.click()
  await answer(app, '确定')
  await expect(systemTime).toBeChecked()

  await fromMenu(app, '暂停')
  await answer(app, '确认')
  await expect(screen.getByText('已暂停')).toBeVisible()

  await fromMenu(app, '分享')
  await tapLast(screen, '分享')
  await app.expectToast('请先选择分享团队')
  await expect(screen.getByText('肿瘤全程管理组')).toBeHidden()
  await screen.getByRole('checkbox', { name: /乳腺肿瘤随访组/ }).click()
  await tapLast(screen, '分享')
  await app.expectRoute('pages/management-plan/detail')
  expect(planSharesIn(sandbox.world)[0]).toMatchObject({ planId: PLAN.targeted, teamId: TEAM.paid })

  await fromMenu(app, '删除')
  await expect(app.page.getByText('该管理计划正在执行中,暂时无法删除')).toBeVisible()
  await answer(app, '确定')
  await app.back()

  await tapLast(screen, /康复期体重管理计划/)
  sandbox.control('failNext', { path: '/management-plan/isInProgress', message: '服务繁忙' })
  await fromMenu(app, '删除')
  await app.expectToast('服务繁忙')
  await fromMenu(app, '删除')
  await expect(app.page.getByText('确定删除该管理计划？')).toBeVisible()
  // A colleague adds a node after the page was opened.
  const { planNodes } = requireRow(plansIn(sandbox.world), PLAN.unused)
  planNodes.push({ ...planNodes[0], id: 'theirs', nodeTime: 5, nodeTimeType: 'Year' })
  await answer(app, '确定')
  await app.expectToast('该管理计划已有变化')
  await expect(screen.getByText('4个')).toBeVisible()
  await fromMenu(app, '删除')
  await answer(app, '确定')
  await app.expectRoute('pages/management-plan/list')
  await expect(screen.getByText('康复期体重管理计划')).toBeHidden()

  await app.visit('/pages/message/sys?messageType=SharePlan')
  await app.expectRoute('pages/message/sys')
  await screen.getByText('肺癌靶向治疗随访计划').click()
  await tapLast(screen, '添加为我的管理计划')
  await expect(app.page.getByText('已将此管理计划添加至乳腺肿瘤随访组')).toBeVisible()
  await interrupt(sandbox, '/team/get', () => answer(app, '去查看'))
  await expect(screen.getByRole('button', { name: /肺癌靶向治疗随访计划/ })).toBeVisible()
  await app.back()
  sandbox.control('release')
  await app.page.waitForLoadState('networkidle')
  await app.expectRoute('pages/management-plan/edit')
})

test('a late answer about one plan asks nothing on the next', async ({ app, screen, sandbox }) => {
  await openList(app)
  await tapLast(screen, /康复期体重管理计划/)
  await interrupt(sandbox, '/management-plan/isInProgress', () => fromMenu(app, '删除'))
  await app.back()
  await tapLast(screen, /肿瘤术后康复随访计划/)
  await expect(screen.getByText('数据统计')).toBeVisible()
  sandbox.control('release')
  await fromMenu(app, '修改')
  await expect(screen.getByLabel('管理计划名称')).toHaveValue('肿瘤术后康复随访计划')
  await expect(app.page.getByRole('dialog')).toHaveCount(0)
})

test('a half-built plan outlives the back key and a refused save', async ({ app, screen, sandbox }) => {
  const plan = requireRow(plansIn(sandbox.world), PLAN.unused)
  Object.assign(plan.planNodes[0] ?? {}, { nodeTimeType: 'Day', nodeTime: -3 })
  await app.open(`/pages/management-plan/edit?id=${PLAN.unused}`)
  await tapLast(screen, '确诊前3天')
  await answer(app, '完成')
  await expect(screen.getByText('确诊前3天')).toBeVisible()

  await screen.getByLabel('管理计划名称').fill('体重与营养')
  sandbox.control('failNext', { path: '/management-plan/update', message: '服务繁忙' })
  await app.back()
  await answer(app, '保存并离开')
  await app.expectToast('服务繁忙')
  await expect(screen.getByLabel('管理计划名称')).toHaveValue('体重与营养')
  await tapLast(screen, '保存')
  await expect.poll(() => plan.planName).toBe('体重与营养')
})

test('a plan that is being edited stays with its doctor, though the lead takes away the right to it', async ({
  app,
  screen,
  sandbox,
}) => {
  const name = screen.getByLabel('管理计划名称')
  const member = memberOf(sandbox.world, TEAM.main, 'member')
  member?.permissions.push('UpdateManagementPlan')
  await app.open(`/pages/management-plan/edit?id=${PLAN.unused}`, { as: 'member' })
  await name.fill('体重与营养')
  member?.permissions.pop()
  // On this page, the app learns that the right was taken away.
  await app.visit(`/pages/team/user-list?teamId=${TEAM.main}`)
  await expect(screen.getByLabel('团队名称')).toHaveValue('肿瘤全程管理组')
  await app.back()
  await tapLast(screen, '保存')
  await app.expectToast(NO_PERMISSION)
  await expect(name).toHaveValue('体重与营养')
  expect(sandbox.received('/management-plan/update')).toEqual([])
})

test('patients are followed by visit status and removed', async ({ app, screen, sandbox }) => {
  await openList(app)
  await screen
    .getByRole('button', { name: /访视偏离/ })
    .first()
    .click()
  await expect(screen.getByRole('button', { name: /林半夏/ })).toContainText('访视偏离')
  expect(sandbox.received('/management-plan/patient/list4Sort').at(-1)).toMatchObject({
    query: { planId: PLAN.targeted, followUpStatus: 'Level2', beginTime: '', status: '' },
    sort: { beginTime: 'DESC' },
  })

  await fromMenu(app, '删除')
  await tapLast(screen, '下一步')
  await app.expectToast('请先选择患者')
  await screen.getByRole('checkbox', { name: '林半夏' }).click()
  await tapLast(screen, '下一步')
  await answer(app, '删除')
  await app.expectRoute('pages/management-plan/patient-list')
  await expect(screen.getByText('林半夏')).toBeHidden()

  await app.open(`/pages/management-plan/patient-list?planId=${PLAN.paused}`)
  await expect(screen.getByText('已暂停').first()).toBeVisible()
  await fromMenu(app, '添加')
  await answer(app, '去启用')
  await app.expectRoute('pages/management-plan/detail')
})

test('of several issued plans of one patient, only the ticked one is deleted', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const runs = issuedPlansIn(sandbox.world)
  const current = requireRow(runs, issuedPlanId(PLAN.targeted, PATIENT.lung))
  const begin = daysAgo(800, '00:00')
  runs.unshift(
    { ...current, id: 'ended-run', beginAt: begin },
    { ...current, id: 'stopped-run', isStop: true },
  )
  await app.open(`/pages/management-plan/select-patient-list?planId=${PLAN.targeted}`)
  for (const place of [0, 1]) await screen.getByRole('checkbox', { name: '林半夏' }).nth(place).click()
  await screen.getByRole('checkbox', { name: /^欧阳/ }).click()
  // A colleague was quicker with one of them.
  removeRows(runs, ({ id }) => id === 'stopped-run')
  await tapLast(screen, '下一步')
  await expect(page.getByRole('dialog')).toContainText(
    `仅删除所选的这一次，患者的其他执行记录保留：林半夏（58岁，基线时间${dateText(begin)}）`,
  )
  await answer(app, '删除')
  await app.expectToast('删除成功！')
  const left = issuedCopiesOf(sandbox.world, PLAN.targeted).map(({ id }) => id)
  expect(left).toContain(current.id)
  expect(left).not.toContain('ended-run')
  expect(left).not.toContain(issuedPlanId(PLAN.targeted, PATIENT.longName))
})

test("a patient's finished plan can still be read after the team has deleted its own", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const plan = requireRow(plansIn(sandbox.world), PLAN.unused)
  const run = { ...issuedCopy('old-run', plan, PATIENT.lung), beginAt: daysAgo(900) }
  issuedPlansIn(sandbox.world).push(run)
  await app.open(`/pages/management-plan/detail?id=${PLAN.unused}`)
  await fromMenu(app, '删除')
  await expect(page.getByRole('dialog')).toContainText('确定删除该管理计划？')
  await answer(app, '确定')
  await app.expectToast('删除成功！')
  await app.visit(patientPage(PATIENT.lung, { current: '0', planPatientId: run.id }))
  await expect(screen.getByRole('button', { name: /康复期体重管理计划/ })).toContainText('已结束')
  await expect(screen.getByText('确诊后2年')).toBeVisible()
  sandbox.control('failNext', { path: '/management-plan/get', message: '服务繁忙' })
  await tapLast(screen, /^基线时间/)
  await app.expectToast('服务繁忙')
  await tapLast(screen, /^基线时间/)
  await app.expectToast('团队已删除该管理计划，不能再更改基线时间')
})

const RECOMMENDED = `/pages/patient/detail-management-recommend?patientId=${PATIENT.stomach}&teamId=${TEAM.main}`

test('a recommended template is saved once and issued, also after a failure', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(RECOMMENDED)
  await tapLast(screen, '发放管理计划')
  await tapLast(screen, '保存并发放管理计划')
  await answer(app, '取消')
  await tapLast(screen, '保存并发放管理计划')
  await expect(screen.getByRole('dialog')).toContainText('免疫治疗不良反应监测计划')
  await answer(app, '确定')
  await app.expectToast('请选择跟进医生')

  await chooseDoctor(app, '苏婉清')
  sandbox.control('failNext', { path: '/management-plan/patient/bind', message: '服务繁忙' })
  await answer(app, '确定')
  await app.expectToast('服务繁忙')
  await answer(app, '确定')
  await app.expectToast('已向患者成功发放管理计划')
  await app.expectRoute('pages/patient/detail-management-recommend')
  await expect(screen.getByText('免疫治疗不良反应监测计划')).toBeHidden()

  expect(sandbox.received('/management-plan/add')).toHaveLength(1)
  expect(issuedPlansIn(sandbox.world)[0]).toMatchObject({
    patientId: PATIENT.stomach,
    physicianUserId: 'member',
  })
})

test('a recommendation that two colleagues take up at once gives the patient one plan', async ({
  app,
  browser,
  sandbox,
}) => {
  const colleague = await secondPhone(browser, sandbox)
  for (const phone of [app, colleague]) {
    await phone.open(RECOMMENDED)
    await tapLast(phone.screen, '发放管理计划')
    await phone.expectRoute('pages/management-plan/edit')
  }
  for (const phone of [colleague, app]) {
    await tapLast(phone.screen, '保存并发放管理计划')
    await chooseDoctor(phone, '苏婉清')
    await answer(phone, '确定')
    await phone.expectToast(
      phone === colleague ? '已向患者成功发放管理计划' : '石决明（67岁）已在执行该管理计划',
    )
  }
  expect(sandbox.received('/management-plan/patient/bind')).toHaveLength(1)
})

test('a plan whose sharing got no reply is not shared again unasked', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await openList(app)
  await tapLast(screen, /肿瘤术后康复随访计划/)
  await fromMenu(app, '分享')
  await screen.getByRole('checkbox', { name: /乳腺肿瘤随访组/ }).click()
  await loseReply(page, '/management-plan/share')
  await tapLast(screen, '分享')
  await app.expectToast('可能已提交成功')
  await tapLast(screen, '分享')
  await expect(page.getByRole('dialog')).toContainText('分享的管理计划可能已经送达')
  await answer(app, '暂不发送')
  expect(planSharesIn(sandbox.world).filter(({ planId }) => planId === PLAN.surgery)).toHaveLength(1)
})

/** The server may leave out from which of the team's plans a patient's own plan was made. */
function leaveOutOrigins({ world }: Sandbox) {
  const withoutOrigin = (name: string, value: object) =>
    name === 'managementPlan' ? { ...value, id: undefined } : value
  rewritingIn(world).rewrite = (reply) => JSON.parse(JSON.stringify(reply, withoutOrigin))
}

test('a plan that is over can begin again, also where it does not name its team plan', async ({
  app,
  screen,
  sandbox,
}) => {
  requireRow(issuedPlansIn(sandbox.world), issuedPlanId(PLAN.targeted, PATIENT.lung)).beginAt = daysAgo(900)
  leaveOutOrigins(sandbox)
  await app.open(patientPage(PATIENT.lung, { current: '0' }))
  await tapLast(screen, /^基线时间/)
  await expect(screen.getByRole('dialog', { name: '基线时间' })).toBeVisible()
})

test('whoever issues a plan that the patient has got meanwhile finds it on the page', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(patientPage(PATIENT.newcomer, { current: '0' }))
  await tapLast(screen, '自定义发放')
  await tapLast(screen, /选择管理计划/)
  await screen.getByRole('option', { name: /肿瘤术后康复随访计划/ }).click()
  const plan = requireRow(plansIn(sandbox.world), PLAN.surgery)
  issuedPlansIn(sandbox.world).unshift(issuedCopy('theirs', plan, PATIENT.newcomer))
  leaveOutOrigins(sandbox)
  await chooseDoctor(app, '苏婉清')
  await answer(app, '确定')
  await app.expectToast('夏青黛（39岁）已在执行该管理计划')
  await expect(screen.getByText('暂无管理计划')).toBeHidden()
})

test("a patient's own plan is edited without touching the team's", async ({ app, screen, sandbox }) => {
  const id = issuedPlanId(PLAN.targeted, PATIENT.lung)
  await app.open(`/pages/patient/management/detail?id=${id}`, { storage: { teamId: TEAM.main } })
  await fromMenu(app, '修改')
  await tapLast(screen, '删除节点')
  await answer(app, '确定')
  await tapLast(screen, '保存')
  await expect(screen.getByText('5个')).toBeVisible()
  expect(requireRow(plansIn(sandbox.world), PLAN.targeted).planNodes).toHaveLength(6)

  await screen.getByRole('switch', { name: '暂停' }).click()
  await expect(screen.getByText('已暂停')).toBeVisible()
  await fromMenu(app, '删除')
  await answer(app, '确定')
  await app.expectToast('删除成功！')
})

test('a member without the right is refused', async ({ app, screen, sandbox }) => {
  await openList(app, 'member')
  await tapLast(screen, '新建管理计划')
  await app.expectToast(NO_PERMISSION)

  await tapLast(screen, /康复期体重管理计划/)
  await tapLast(screen, '更多操作')
  await expect(screen.getByRole('menuitem')).toHaveText(['修改', '删除'])
  await screen.getByRole('menuitem', { name: '删除' }).click()
  await answer(app, '确定')
  await fromMenu(app, '修改')
  await screen.getByRole('switch', { name: '同步系统时间' }).click()
  await expect(app.page.getByRole('dialog')).toBeHidden()
  await app.expectRoute('pages/management-plan/detail')

  await app.visit(`/pages/management-plan/edit?id=${PLAN.unused}`)
  await expect(screen.getByText(NO_PERMISSION)).toBeVisible()
  await app.expectRoute('pages/management-plan/detail')
  expect(sandbox.received('/management-plan/delete')).toEqual([])
})

interface Refusal {
  address: string
  /** The permission that the member needs to get this far. */
  granted?: Permission
  attempt: (app: App) => Promise<void>
  /** How many popups stay open after the refusal. */
  popups?: number
}

const REFUSALS: Record<string, Refusal> = {
  'pause a plan': {
    address: `/pages/management-plan/detail?id=${PLAN.targeted}`,
    async attempt(app) {
      await fromMenu(app, '暂停')
      await answer(app, '确认')
    },
  },
  'share a plan': {
    address: `/pages/management-plan/detail?id=${PLAN.targeted}`,
    granted: 'shareManagementPlan',
    attempt: (app) => fromMenu(app, '分享'),
  },
  'choose a template': {
    address: '/pages/management-plan/select-list',
    attempt: ({ screen }) => tapLast(screen, /免疫治疗不良反应监测计划/),
  },
  'start a plan from the issue popup': {
    address: patientPage(PATIENT.newcomer, { current: '0' }),
    granted: 'MaintainManagementPlan',
    popups: 2,
    async attempt({ screen }) {
      await tapLast(screen, '自定义发放')
      await tapLast(screen, /选择管理计划/)
      await tapLast(screen, '新建管理计划')
    },
  },
  "edit a patient's own plan": {
    address: `/pages/patient/management/detail?id=${issuedPlanId(PLAN.targeted, PATIENT.lung)}`,
    attempt: (app) => fromMenu(app, '修改'),
  },
  'issue from the editor': {
    address: `/pages/management-plan/edit?templateId=${templateId('immune')}&source=recommend&patientId=${PATIENT.stomach}&teamId=${TEAM.main}`,
    granted: 'UpdateManagementPlan',
    attempt: ({ screen }) => tapLast(screen, '保存并发放管理计划'),
  },
}

for (const [action, { address, granted, attempt, popups = 0 }] of Object.entries(REFUSALS)) {
  test(`a member without the right cannot ${action}`, async ({ app, screen, sandbox }) => {
    if (granted) memberOf(sandbox.world, TEAM.main, 'member')?.permissions.push(granted)
    await app.open(address, { as: 'member', storage: { teamId: TEAM.main } })
    const routes = await app.routes()
    await attempt(app)

    await app.expectToast(NO_PERMISSION)
    expect(await app.routes()).toEqual(routes)
    expect(sandbox.received('/management-plan/status/update')).toEqual([])
    await expect(screen.getByRole('dialog')).toHaveCount(popups)
  })
}
