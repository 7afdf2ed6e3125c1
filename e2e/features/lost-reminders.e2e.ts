import type { Page } from '@playwright/test'
import { dateText, daysAgo, daysAhead } from '../../sandbox/seed/dates'
import { issuedCopy, issuedPlanId, issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { PATIENT, patientsIn } from '../../sandbox/seed/patients'
import { PLAN, plansIn } from '../../sandbox/seed/plans'
import { memberOf, TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { removeRows, type World } from '../../sandbox/world'
import type { App } from '../support/app'
import { answer, pickFromMenu, tap, tapLast } from '../support/buttons'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { patientPage } from '../support/patientPage'
import { pickDay, turnWheel } from '../support/wheels'

/** The plans of 杜远志, who is to return to hospital tomorrow, and of 石决明, whose plan began ten days ago. */
const BOWEL_PLAN = issuedPlanId(PLAN.chemo, PATIENT.bowel)
const STOMACH_PLAN = issuedPlanId(PLAN.chemo, PATIENT.stomach)

/** Removes all other patients from the team's plan. */
function onlyTwo(world: World) {
  const runs = issuedPlansIn(world)
  removeRows(runs, ({ id, planId }) => planId === PLAN.chemo && id !== BOWEL_PLAN && id !== STOMACH_PLAN)
  requireRow(runs, STOMACH_PLAN).beginAt = daysAgo(10, '00:00')
  return requireRow(runs, BOWEL_PLAN)
}

const question = (page: Page) => page.getByRole('dialog').last()
/** What the question says of returns and admissions that may not stay. */
const uncertain = (days: string) => `以下回院或入院可能改期或取消：\n${days}`

async function moveReturn({ screen }: App) {
  await tap(screen, /^化疗开始后3周/)
  const sheet = screen.getByRole('dialog', { name: '节点时间' })
  await turnWheel(sheet, 0, /^18$/)
  await turnWheel(sheet, 1, '天')
  await tap(sheet, '完成')
  await tap(screen, '保存')
}

test('before a node of a plan is moved, the doctor reads which patients would lose a reminder', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  onlyTwo(sandbox.world)
  await app.open(`/pages/management-plan/edit?id=${PLAN.chemo}`)
  // If the patients can't be read, the doctor can go on.
  sandbox.control('failNext', { path: '/management-plan/patient/list', message: '服务繁忙' })
  await screen.getByRole('switch', { name: '同步系统时间' }).click()
  await moveReturn(app)
  await expect(question(page)).toContainText(
    '已关联此模板的患者？若同步，患者的自定义管理计划，将被覆盖。日期已过的任务不会发送，已发送的不会重发。患者的基线时间都将更新为最新的系统时间。不同步',
  )
  await app.back()

  // If the change isn't carried over, the next change warns about the same returns again.
  const loss = uncertain(
    `杜远志（63岁，${dateText(daysAhead(1))}）、石决明（67岁，${dateText(daysAhead(11))}）不同步`,
  )
  await tap(screen, '保存')
  await expect(question(page)).toContainText(loss)
  await answer(app, '不同步')
  await app.expectToast('保存成功')
  await app.open(`/pages/management-plan/edit?id=${PLAN.chemo}`)
  await tap(screen, '保存')
  await expect(question(page)).toContainText(loss)
  await app.back()

  // The same is true if one patient's plan can't be read.
  for (const fault of ['failNext', 'dropNext'] as const) {
    sandbox.control(fault, { path: '/management-plan/patient/node/list' })
    await tap(screen, '保存')
    await expect(question(page)).toContainText(/取消：\n(杜远志|石决明)（\d+岁，[\d-]+）不同步/)
    await app.back()
  }

  // Carrying over would also overwrite a return that only 石决明 has, even if another one was sent early.
  removeRows(issuedPlansIn(sandbox.world), ({ id }) => id === BOWEL_PLAN)
  const tasks = [{ id: 'own-return', taskType: 'BackHospital' as const }]
  const own = { id: 'own', nodeTime: 25, nodeTimeType: 'Day' as const, remarks: [], tasks }
  const { nodes } = requireRow(issuedPlansIn(sandbox.world), STOMACH_PLAN)
  for (const task of nodes.at(-1)?.tasks ?? []) task.outcome = 'sent'
  nodes.push(own)
  await tap(screen, '保存')
  await expect(question(page)).toContainText(uncertain(`石决明（67岁，${dateText(daysAhead(15))}）`))
  await app.back()

  // So is a return that replaces the scale after two weeks.
  nodes.pop()
  Object.assign(nodes.at(-2) ?? {}, { tasks })
  await tap(screen, '保存')
  await expect(question(page)).toContainText(uncertain(`石决明（67岁，${dateText(daysAhead(4))}）`))
})

test("the warning before the patients' plans are updated includes what a colleague has changed", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  onlyTwo(sandbox.world)
  await app.open(`/pages/management-plan/edit?id=${PLAN.chemo}`)
  await expect(screen.getByText('化疗开始后3周')).toBeVisible()
  Object.assign(requireRow(plansIn(sandbox.world), PLAN.chemo).planNodes.at(-1) ?? {}, {
    nodeTimeType: 'Day',
    nodeTime: 18,
  })
  await tap(screen, '保存')
  await expect(question(page)).toContainText(uncertain('杜远志'))
  await answer(app, '确认同步')
  await app.expectToast('保存成功')
  const [{ planNodes = [], ...model } = {}] = sandbox
    .received('/management-plan/update')
    .map((body) => body.model)
  expect(model).toMatchObject({ isSynManagementPlanPatient: true })
  expect(planNodes.at(-1)).toMatchObject({ nodeTime: 18 })
})

test("before the patients' plans are updated, the doctor reads which returns would be lost", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  onlyTwo(sandbox.world)
  const stomach = requireRow(issuedPlansIn(sandbox.world), STOMACH_PLAN)
  const add = (days: number) =>
    stomach.nodes.splice(-2, 0, {
      id: `own-${days}`,
      nodeTime: days,
      nodeTimeType: 'Day',
      remarks: [],
      tasks: [{ id: `return-${days}`, taskType: 'BackHospital' }],
    })
  await app.open(`/pages/management-plan/edit?id=${PLAN.chemo}`)

  // The node is deleted and added again with another day, instead of being moved.
  await screen.getByRole('button', { name: '删除节点' }).last().click()
  await answer(app, '确定')
  await tap(screen, '添加节点')
  const sheet = screen.getByRole('dialog', { name: '节点时间' })
  await turnWheel(sheet, 0, /^18$/)
  await turnWheel(sheet, 1, '天')
  await tap(sheet, '完成')
  await tapLast(screen, '添加任务')
  await screen.getByRole('dialog').getByText('回院提醒').click()
  await tap(screen, '保存')
  const bowel = `杜远志（63岁，${dateText(daysAhead(1))}）`
  await expect(question(page)).toContainText(
    uncertain(`${bowel}、石决明（67岁，${dateText(daysAhead(11))}）不同步`),
  )

  // A colleague adds a return to 石决明's plan while the question is open.
  add(12)
  await answer(app, '确认同步')
  const both = `${bowel}、石决明（67岁，${dateText(daysAhead(2))}、${dateText(daysAhead(11))}）`
  await expect(question(page)).toContainText(both)
  expect(sandbox.received('/management-plan/update')).toEqual([])
  await answer(app, '不同步')
  await app.expectToast('保存成功')

  // The last change wasn't carried over, so any other one may cost the same returns.
  await app.open(`/pages/management-plan/edit?id=${PLAN.chemo}`)
  await tap(screen, '保存')
  await expect(question(page)).toContainText(both)
  await answer(app, '确认同步')
  await app.expectToast('保存成功')
})

test('a carried-over plan names the admission that goes with a return of one patient', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const day = dateText(daysAhead(8))
  const task = { id: 'booked', taskType: 'BackHospital' as const, outcome: 'sent' as const }
  const tasks = [{ ...task, inHospitalDate: `${day} 00:00:00` }]
  const bowel = onlyTwo(sandbox.world)
  bowel.nodes.push({ id: 'own', nodeTime: 20, nodeTimeType: 'Day', remarks: [], tasks })
  // The plan is over, since nothing follows the return.
  Object.assign(bowel, { isCircle: false, beginAt: daysAgo(22, '00:00') })
  await app.open(`/pages/management-plan/edit?id=${PLAN.chemo}`)
  await tap(screen, '保存')
  await expect(question(page)).toContainText(uncertain(`杜远志（63岁，${day}）不同步`))
})

test('whoever issues a plan that is dated by the records reads for whom it is over already', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const { world } = sandbox
  const plan = requireRow(plansIn(world), PLAN.unused)
  // A plan that is repeated counts as running, even if all its days have passed.
  Object.assign(plan, { isSynSystime: true, isCircle: true, planNodes: plan.planNodes.slice(0, 1) })
  requireRow(patientsIn(world), PATIENT.newcomer).diagnosedAt = daysAgo(0, '00:00')
  await app.open(`/pages/management-plan/add-patient?planId=${PLAN.unused}`)
  const chooseDoctor = async () => {
    await tapLast(screen, /跟进医生/)
    await screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
  }
  await chooseDoctor()
  await tapLast(screen, '添加患者')
  for (const name of ['夏青黛', '陈广白']) await screen.getByRole('checkbox', { name }).click()
  await tapLast(screen, '确认')
  await tapLast(screen, '确定')
  const notice = '按病历中的基线时间，陈广白（57岁）的任务均已过期，不会发送'
  await expect(question(page)).toContainText(notice)
  await answer(app, '确定')
  await app.expectToast('发放成功')

  // The notice also comes on the patient's page.
  removeRows(issuedPlansIn(world), ({ planId }) => planId === PLAN.unused)
  await app.open(patientPage(PATIENT.bowel, { source: 'patientList', current: '0' }))
  await tapLast(screen, '发放管理计划')
  await tapLast(screen, /选择管理计划/)
  await screen.getByRole('option', { name: /康复期体重管理计划/ }).click()
  await chooseDoctor()
  await answer(app, '确定')
  await expect(question(page)).toContainText('杜远志（63岁）的任务均已过期，不会发送')
})

test("whoever resumes the team's plan reads whose return has passed", async ({ app, page, sandbox }) => {
  const runs = issuedPlansIn(sandbox.world)
  // Changes the last node for new patients only. The others' own nodes keep their day.
  Object.assign(requireRow(plansIn(sandbox.world), PLAN.chemo).planNodes.at(-1) ?? {}, { nodeTime: 6 })
  await app.open(`/pages/management-plan/detail?id=${PLAN.chemo}`)
  const choose = (name: string) => pickFromMenu(app.screen, '更多操作', name)
  await choose('暂停')
  await expect(question(page)).toContainText(
    '暂停期间到期的任务不会补发。已单独暂停的计划，以后会随模板一起恢复。',
  )
  await answer(app, '确认')
  await app.expectToast('操作成功')

  // Everybody whose return passed in the pause is named, since they have to be called now.
  const waiting = runs.filter(({ planId, beginAt = 0 }) => planId === PLAN.chemo && beginAt > daysAgo(21))
  for (const run of waiting) run.beginAt = daysAgo(25, '00:00')
  await choose('恢复')
  for (const { patientId } of waiting)
    await expect(question(page)).toContainText(requireRow(patientsIn(sandbox.world), patientId).name ?? '')
  await answer(app, '取消')

  const bowel = onlyTwo(sandbox.world)
  await choose('恢复')
  await expect(question(page)).toContainText(
    `以下回院提醒已过期，未发送：\n杜远志（63岁，${dateText(daysAgo(4))}）`,
  )
  await expect(question(page)).not.toContainText('石决明')
  await answer(app, '取消')

  // Resuming is still possible if the tasks can't be read.
  sandbox.control('failNext', { path: '/management-plan/patient/node/list', message: '服务繁忙' })
  await choose('恢复')
  await answer(app, '取消')

  // A colleague has sent the reminder by hand.
  for (const task of bowel.nodes.flatMap(({ tasks }) => tasks)) task.outcome = 'sent'
  await choose('恢复')
  await expect(question(page)).toContainText(/确认恢复？取消确认$/)
  await answer(app, '确认')
  await expect.poll(() => bowel.isPause).toBe(false)
})

test("a patient's own plan says how many tasks an earlier node, a late start or a pause costs", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const bowel = requireRow(issuedPlansIn(sandbox.world), BOWEL_PLAN)
  await app.open(patientPage(PATIENT.bowel, { current: '0' }))
  await pickFromMenu(screen, '计划操作', '编辑')
  // If no node was moved, saving doesn't wait for the tasks.
  const saves = () => sandbox.received('/management-plan/patient/edit-plan')
  await interrupt(sandbox, '/management-plan/patient/node/list', () => tap(screen, '保存'))
  await expect.poll(saves).toHaveLength(1)
  sandbox.control('release')
  await app.expectToast('保存成功')
  await pickFromMenu(screen, '计划操作', '编辑')
  await moveReturn(app)
  await expect(question(page)).toContainText('1个待执行的任务将过期，不会发送，确定保存？')
  await answer(app, '取消')
  expect(saves()).toHaveLength(1)
  await app.back()
  await answer(app, '暂不保存')

  // A new task can also be too late.
  await pickFromMenu(screen, '计划操作', '编辑')
  for (const place of [0, 4]) {
    await screen.getByRole('button', { name: '添加任务' }).nth(place).click()
    await screen.getByRole('radio', { name: '回院提醒' }).click()
  }
  await tap(screen, '保存')
  await expect(question(page)).toContainText('1个新任务的日期已过，确定保存？')
  await answer(app, '取消')
  expect(saves()).toHaveLength(1)

  // A colleague has corrected the baseline, so both new tasks are too late.
  const { beginAt } = bowel
  bowel.beginAt = daysAgo(25, '00:00')
  await tap(screen, '保存')
  await expect(question(page)).toContainText('2个新任务的日期已过，确定保存？')
  await answer(app, '取消')
  bowel.beginAt = beginAt
  await app.back()
  await answer(app, '暂不保存')

  await pickFromMenu(screen, '计划操作', '暂停')
  await app.expectToast('更新成功')
  bowel.beginAt = daysAgo(25, '00:00')
  await pickFromMenu(screen, '计划操作', '恢复')
  await app.expectToast('更新成功，1个任务的日期已过')

  // Resuming a single node reports the same. Until then its title says that it is paused, also if it is folded.
  const node = screen.getByRole('listitem').filter({ hasText: '化疗开始后3周' })
  await pickFromMenu(node, '节点操作', '暂停')
  await app.expectToast('更新成功')
  await expect(node.getByRole('button', { name: /^化疗开始后3周.*已暂停/ })).toBeVisible()
  await pickFromMenu(node, '节点操作', '恢复')
  await app.expectToast('更新成功，1个任务的日期已过')
})

test("whoever deletes a patient's plan, or a return in it, reads which admission goes with it", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const admission = dateText(daysAhead(8))
  const booked = requireRow(issuedPlansIn(sandbox.world), BOWEL_PLAN).nodes.at(-1)?.tasks[0]
  Object.assign(booked ?? {}, { outcome: 'sent', inHospitalDate: `${admission} 00:00:00` })
  await app.open(`/pages/patient/management/edit?id=${BOWEL_PLAN}`)
  await tap(screen, '删除管理计划')
  await expect(question(page)).toContainText(`以下入院预约也将被删除：\n该患者（${admission}）`)
  await answer(app, '取消')
  await tapLast(screen, '删除节点')
  await answer(app, '确定')
  await tap(screen, '保存')
  await expect(question(page)).toContainText(`${admission}的入院预约将被删除，确定保存？`)
})

test('whoever dates a paused plan, or resumes one node of it, reads that nothing goes out', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(patientPage(PATIENT.bowel, { current: '0' }))
  await tap(screen, /基线时间/)
  await pickDay(screen, dateText(daysAhead(6)))
  await expect(question(page)).toContainText('已发送的5个任务不会重发，确定设置？')
  // A colleague pauses the plan meanwhile.
  requireRow(issuedPlansIn(sandbox.world), BOWEL_PLAN).isPause = true
  await answer(app, '确定')
  await app.expectToast('该管理计划已有变化')

  const node = screen.getByRole('listitem').filter({ hasText: '化疗开始后3周' })
  await pickFromMenu(node, '节点操作', '恢复')
  await app.expectToast('更新成功，恢复整个计划后才会发送')

  await tap(screen, /基线时间/)
  await pickDay(screen, dateText(daysAhead(6)))
  await expect(question(page)).toContainText('已发送的5个任务不会重发，确定设置？')
  await answer(app, '确定')
  await app.expectToast('更新成功，恢复整个计划后才会发送')
})

test('after a death a running plan can be ended, and nothing else', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const run = requireRow(issuedPlansIn(sandbox.world), issuedPlanId(PLAN.chemo, PATIENT.dead))
  run.isStop = false
  await app.open(patientPage(PATIENT.dead, { current: '0', source: 'case' }))
  await expect(screen.getByText('系统会结合患者随访情况')).toBeVisible()
  await expect(screen.getByRole('button', { name: '计划操作' })).toBeHidden()

  // Whoever opens the page of a patient who has died is asked to end the plan, until that is done.
  await app.open(patientPage(PATIENT.dead))
  await expect(question(page)).toContainText('秦苍术已去世，但以下管理计划尚未终止')
  await answer(app, '去终止')
  await tapLast(screen, '计划操作')
  await expect(screen.getByRole('menuitem')).toHaveText(['终止'])
  await screen.getByRole('menuitem').click()
  await answer(app, '确定终止')
  await expect(screen.getByRole('button', { name: /化疗周期随访计划/ })).toContainText('已终止')
  expect(run.isStop).toBe(true)
})

test('a death that was recorded by mistake leads to its record', async ({ app, page, screen, sandbox }) => {
  const isDead = () => requireRow(patientsIn(sandbox.world), PATIENT.dead).isDeath
  await app.open(patientPage(PATIENT.dead, { current: '10' }))
  await tap(screen, '添加生存状态记录')
  await screen.getByRole('radio', { name: '生存中' }).click()
  await screen.getByRole('button', { name: '随访日期' }).click()
  await pickDay(screen, dateText(daysAgo(0)))
  await tapLast(screen, '确定')
  await expect(question(page)).toContainText('秦苍术仍为已去世，因为有')
  expect(isDead()).toBe(true)

  await answer(app, '去修改')
  await screen.getByRole('radio', { name: '生存中' }).click()
  await tapLast(screen, '确定')
  await expect(question(page)).toContainText(
    '以下管理计划已终止，不会自动恢复。如因误记死亡而终止，请重新发放：化疗周期随访计划',
  )
  expect(isDead()).toBe(false)
})

test('whoever records a death but may not end plans reads whom to ask', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  memberOf(sandbox.world, TEAM.main, 'member')?.permissions.push('AddLivingState')
  await app.open(patientPage(PATIENT.bowel, { current: '10' }), { as: 'member' })
  await tap(screen, '添加生存状态记录')
  await screen.getByRole('radio', { name: '已死亡' }).click()
  await screen.getByRole('button', { name: '随访日期' }).click()
  await pickDay(screen, dateText(daysAgo(0)))
  await tapLast(screen, '确定')
  await expect(question(page)).toContainText('化疗周期随访计划。您没有终止权限，请联系领衔医生林知远')
  await answer(app, '知道了')
})

test('whoever records a death reads which plans would go on, until all are ended', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  const surgery = requireRow(plansIn(sandbox.world), PLAN.surgery)
  issuedPlansIn(sandbox.world).push(issuedCopy('second', surgery, PATIENT.bowel))
  await app.open(patientPage(PATIENT.bowel, { current: '10' }))
  await tap(screen, '添加生存状态记录')
  await screen.getByRole('radio', { name: '已死亡' }).click()
  await screen.getByRole('button', { name: '随访日期' }).click()
  await pickDay(screen, dateText(daysAgo(0)))
  await tapLast(screen, '确定')
  for (const [ahead, plan] of [
    ['化疗周期随访计划、肿瘤术后康复随访计划', '化疗周期随访计划'],
    ['肿瘤术后康复随访计划', '肿瘤术后康复随访计划'],
  ] as const) {
    await expect(question(page)).toContainText(
      `杜远志已去世，但以下管理计划尚未终止，可能继续发送提醒：${ahead}`,
    )
    await answer(app, '去终止')
    await expect(screen.getByRole('button', { name: plan })).toBeVisible()
    await pickFromMenu(screen, '计划操作', '终止')
    await answer(app, '确定终止')
    await expect(screen.getByRole('button', { name: plan })).toContainText('已终止')
  }
})
