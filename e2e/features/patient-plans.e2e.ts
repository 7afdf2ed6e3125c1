import type { Locator } from '@playwright/test'
import { rewritingIn } from '../../sandbox/engine/faults'
import { dateText, daysAgo, daysAhead } from '../../sandbox/seed/dates'
import { issuedPlanId, issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { PATIENT, patientsIn, teamPatientOf } from '../../sandbox/seed/patients'
import { PLAN, plansIn } from '../../sandbox/seed/plans'
import { TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { removeRows } from '../../sandbox/world'
import type { App } from '../support/app'
import { answer, pickFromMenu, tap, tapLast } from '../support/buttons'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { currentTab, openTab, patientPage } from '../support/patientPage'
import { secondPhone } from '../support/phones'
import { pickDay } from '../support/wheels'

const LUNG_PLAN = issuedPlanId(PLAN.targeted, PATIENT.lung)

const openPlans = (app: App, patientId: string, more: Record<string, string> = {}) =>
  app.open(patientPage(patientId, { source: 'patientList', current: '0', ...more }))

test('a plan is issued, given its baseline, paused, resumed and stopped @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await openPlans(app, PATIENT.newcomer)
  await tapLast(screen, '自定义发放')
  await tapLast(screen, /选择管理计划/)
  await screen.getByRole('option', { name: /肿瘤术后康复随访计划/ }).click()
  await tapLast(screen, /跟进医生/)
  await screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
  const membership = teamPatientOf(sandbox.world, TEAM.main, PATIENT.newcomer)
  Object.assign(membership ?? {}, { status: 'Transfer' })
  await answer(app, '确定')
  await app.expectToast('患者已离开团队')
  Object.assign(membership ?? {}, { status: 'Bind' })
  // If the list can't be loaded after the plan was issued, the page doesn't claim that there is no plan.
  const bind = '/management-plan/patient/bind'
  await interrupt(sandbox, bind, () => answer(app, '确定'))
  // The page doesn't load the plan's other patients, who may be a thousand.
  const list = '/management-plan/patient/list'
  expect(sandbox.received(list).filter(({ query }) => query?.planId)).toEqual([])
  sandbox.control('failNext', { path: list })
  sandbox.control('release')
  const nodes = '/management-plan/patient/node/list'
  await interrupt(sandbox, nodes, () => tapLast(screen, '重新加载'))
  await expect(screen.getByRole('progressbar')).toBeVisible()
  // The dialog that opens meanwhile closes the tooltip, and gets the first tap.
  await tap(screen, '未完成说明')
  await expect(screen.getByRole('tooltip')).toBeVisible()
  sandbox.control('release')

  await answer(app, '立即设置')
  await expect(screen.getByRole('tooltip')).toHaveCount(0)
  await tapLast(screen.getByRole('dialog', { name: '基线时间' }), '完成')
  await expect(screen.getByText('执行时长：0天')).toBeVisible()

  const head = screen.getByRole('button', { name: /肿瘤术后康复随访计划/ })
  await pickFromMenu(screen, '计划操作', '暂停')
  await expect(head).toContainText('已暂停')
  await pickFromMenu(screen, '计划操作', '恢复')
  await expect(head).toContainText('进行中')
  await pickFromMenu(screen, '计划操作', '终止')
  await expect(app.page.getByRole('dialog')).toContainText(/\S+：肿瘤术后康复随访计划\s+终止后不能恢复/)
  await answer(app, '确定终止')
  await expect(head).toContainText('已终止')
  await expect(screen.getByRole('button', { name: /计划操作|节点操作|发送/ })).toHaveCount(0)
})

test('a node gets a remark, a return is booked and a task is sent again', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  await openPlans(app, PATIENT.lung)
  const node = screen.getByRole('listitem').filter({ hasText: '靶向开始后2个月' })
  await pickFromMenu(node, '节点操作', '备注')
  await screen
    .getByRole('dialog', { name: /仅自己可见/ })
    .getByRole('textbox')
    .fill('加查肝功能')
  await answer(app, '确定')
  await expect(node.getByText('加查肝功能')).toBeVisible()

  const other = await secondPhone(browser, sandbox)
  await openPlans(other, PATIENT.lung)
  const sameNode = other.screen.getByRole('listitem').filter({ hasText: '靶向开始后2个月' })
  for (const [phone, row] of [
    [app, node],
    [other, sameNode],
  ] as const)
    await pickFromMenu(row, '节点操作', '备注').then(() =>
      phone.screen.getByRole('textbox', { name: '备注' }).fill(phone === app ? '加查肾功能' : '加查血常规'),
    )
  await answer(other, '确定')
  await expect(sameNode.getByText('加查血常规')).toBeVisible()
  await answer(app, '确定')
  await expect(page.getByRole('dialog').last()).toContainText('加查血常规')
  await answer(app, '换成我的')
  await expect(node.getByText('加查肾功能')).toBeVisible()
  await tapLast(node, '删除备注')
  await answer(app, '取消')
  await expect(node.getByText('加查肾功能')).toBeVisible()
  await tapLast(node, '删除备注')
  await answer(app, '确定')
  await expect(node.getByText('加查肾功能')).toBeHidden()

  await tapLast(node, '发送')
  await answer(app, '确定')
  await tapLast(node, '重发')
  await expect(app.page.getByText('已经下发过该任务')).toBeVisible()
  await answer(app, '确定')
  await expect.poll(() => sandbox.received('/management-plan/patient/task/resend')).toHaveLength(2)

  await tapLast(node, '确认发送')
  // In January, it is easy to forget the wheel of the year.
  await tapLast(node, '入院时间')
  const past = dateText(daysAgo(360))
  await pickDay(screen, past)
  await expect(page.getByRole('dialog').last()).toContainText(`入院时间${past}早于今天，确定保存？`)
  await answer(app, '取消')
  await tapLast(node, '入院时间')
  await answer(app, '完成')
  await expect(node.getByText('预约时间：')).toBeVisible()
})

test('nothing of a plan reaches a patient who has died while the doctor was at it', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const patient = requireRow(patientsIn(sandbox.world), PATIENT.lung)
  await openPlans(app, PATIENT.lung)
  const node = screen.getByRole('listitem').filter({ hasText: '靶向开始后2个月' })
  await tapLast(node, '发送')
  await expect(page.getByText('是否确定要继续发送？')).toBeVisible()
  patient.isDeath = true
  await answer(app, '确定')
  await app.expectToast('患者已去世')

  patient.isDeath = false
  await openPlans(app, PATIENT.lung)
  await tapLast(screen, /^基线时间/)
  patient.isDeath = true
  await pickDay(screen, dateText(daysAgo(58)))
  await app.expectToast('患者已去世')

  // Pausing and resuming the plan of a patient who has died is refused, too.
  const issued = requireRow(issuedPlansIn(sandbox.world), LUNG_PLAN)
  const pauseAndResume = async (menu: string, within: Locator) => {
    patient.isDeath = false
    await openPlans(app, PATIENT.lung)
    await pickFromMenu(within, menu, '暂停')
    await app.expectToast('更新成功')
    patient.isDeath = true
    await pickFromMenu(within, menu, '恢复')
    await app.expectToast('患者已去世')
  }
  await pauseAndResume('计划操作', screen)
  expect(issued.isPause).toBe(true)
  issued.isPause = false
  await pauseAndResume('节点操作', node)
  expect(issued.nodes.some(({ isPause }) => isPause)).toBe(true)

  patient.isDeath = false
  await openPlans(app, PATIENT.lung)
  await pickFromMenu(screen, '计划操作', '编辑')
  await screen.getByRole('button', { name: '添加任务' }).last().click()
  await screen.getByRole('radio', { name: '回院提醒' }).click()
  patient.isDeath = true
  await tapLast(screen, '保存')
  await app.expectToast('患者已去世')
  for (const path of ['task/resend', 'update-begin-time', 'edit-plan'] as const)
    expect(sandbox.received(`/management-plan/patient/${path}`)).toEqual([])
})

test('a link scrolls to its node, where a return is put off and a sent form reaches the chat', async ({
  app,
  screen,
  sandbox,
}) => {
  await openPlans(app, PATIENT.lung, { targetId: LUNG_PLAN, subTargetId: `${LUNG_PLAN}-${PLAN.targeted}-3` })
  const node = screen.getByRole('listitem').filter({ hasText: '靶向开始后2个月' })
  const top = async (target: Locator) => (await target.boundingBox())?.y ?? NaN
  await expect(node).toBeInViewport({ ratio: 0.9 })
  expect(await top(node)).toBeGreaterThan((await top(screen.getByRole('tablist'))) + 40)

  await tapLast(node, '延后发送')
  // The wheels start at the task's day.
  await expect(screen.locator('.van-picker-column__item--selected')).toHaveText(
    dateText(daysAgo(-1))
      .split('-')
      .map((part) => new RegExp(`^${part}`)),
  )
  await pickDay(screen, dateText(daysAgo(-9)))
  await expect(node).toContainText(`${dateText(daysAgo(-7))}开始提醒`)

  const scale = node.getByRole('article').filter({ hasText: '皮疹症状评估' })
  await tapLast(scale, '发送')
  await answer(app, '确定')
  await tapLast(scale, '皮疹症状评估')
  await app.expectRoute('pages/management-plan/scale-record-detail')
  await expect(screen).toContainText('皮疹')
  await app.back()
  await tapLast(screen, '联系患者')
  await expect(screen.getByRole('log').getByRole('article').last()).toContainText('皮疹症状评估')
  expect(sandbox.received('/management-plan/patient/task/resend')).toHaveLength(1)
})

test('a member without the rights can neither pause a plan, send a task nor issue a plan', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(patientPage(PATIENT.lung, { current: '0' }), { as: 'member' })
  await pickFromMenu(screen, '计划操作', '暂停')
  await app.expectToast('您还没有操作权限，请联系领衔医生')
  await tapLast(screen, '发送')
  await tapLast(screen, '发放管理计划')
  await expect(app.page.getByRole('dialog')).toHaveCount(0)
  expect(sandbox.received('/management-plan/patient/update-pause-status')).toEqual([])
})

test('the baseline is taken from the records, and recommendations are muted', async ({
  app,
  screen,
  sandbox,
}) => {
  await openPlans(app, PATIENT.stomach)
  await answer(app, '立即设置')
  await answer(app, '同步')
  await expect(screen.getByText('实际开始时间')).toBeVisible()
  expect(
    requireRow(issuedPlansIn(sandbox.world), issuedPlanId(PLAN.chemo, PATIENT.stomach)).beginAt,
  ).toBeDefined()

  await tapLast(screen, '本月不再提醒')
  await expect(screen.getByText('推荐管理计划')).toBeHidden()
})

test('the date of a baseline taken from the records is shown after it has been set', async ({
  app,
  page,
  sandbox,
}) => {
  const path = '/management-plan/patient/get-systime'
  sandbox.control('answerNext', { path, json: '{"success":true,"data":true}' })
  await openPlans(app, PATIENT.stomach)
  await answer(app, '立即设置')
  await expect(page.getByRole('dialog')).toContainText('是否同步更新患者在系统保存的执行基线时间？')
  await answer(app, '同步')
  const set = () =>
    requireRow(issuedPlansIn(sandbox.world), issuedPlanId(PLAN.chemo, PATIENT.stomach)).beginAt
  await expect.poll(set).toBeDefined()
  await app.expectToast(new RegExp(`更新成功，基线时间为${dateText(set())}，\\d个任务的日期已过`))
})

test('an edited remark takes the place of the former one, also where the server keeps both', async ({
  app,
  screen,
  sandbox,
}) => {
  const remarks = requireRow(issuedPlansIn(sandbox.world), LUNG_PLAN).nodes[3]?.remarks ?? []
  let kept = [...remarks]
  rewritingIn(sandbox.world).rewrite = (reply, path) => {
    if (path === '/management-plan/patient/node/remark/add') remarks.unshift(...kept)
    kept = [...remarks]
    return reply
  }
  await openPlans(app, PATIENT.lung)
  const node = screen.getByRole('listitem').filter({ hasText: '靶向开始后2个月' })
  await pickFromMenu(node, '节点操作', '备注')
  await screen.getByRole('textbox', { name: '备注' }).fill('加查肝功能')
  sandbox.control('failNext', { path: '/management-plan/patient/node/remark/delete', message: '服务繁忙' })
  await answer(app, '确定')
  await app.expectToast('服务繁忙')
  await screen.getByRole('textbox', { name: '备注' }).fill('加查肾功能')
  await answer(app, '确定')
  await app.expectToast('添加成功')
  await expect(node).toContainText('加查肾功能')
  expect(remarks.map(({ remark }) => remark)).toEqual(['加查肾功能'])
})

test('a baseline that would end the plan is set only after a question', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const issued = requireRow(issuedPlansIn(sandbox.world), LUNG_PLAN)
  const setBaseline = async (day: string) => {
    await tapLast(screen, /^基线时间/)
    await pickDay(screen, day)
  }
  const begun = dateText(daysAgo(59))
  const wrong = dateText(daysAgo(59 + 365))
  await openPlans(app, PATIENT.lung)
  await setBaseline(wrong)
  await expect(page.getByRole('dialog')).toContainText(
    `基线时间设为${wrong}后，6个待执行的任务将过期，不会发送，确定设置？`,
  )
  await answer(app, '取消')
  // A later baseline starts the plan again, for the next course of the treatment.
  await setBaseline(dateText(daysAhead(7)))
  await expect(page.getByRole('dialog')).toContainText('已发送的5个任务不会重发')
  await answer(app, '取消')
  expect(dateText(issued.beginAt)).toBe(begun)

  await setBaseline(wrong)
  await answer(app, '确定')
  await expect(screen.getByRole('button', { name: /肺癌靶向治疗随访计划/ })).toContainText('已结束')
  const second = { ...issued, id: 'second-run', beginAt: undefined }
  issuedPlansIn(sandbox.world).push(second)
  const refusal = '该患者正在执行同一管理计划，不能再更改已结束的计划'
  await tapLast(screen, /^基线时间/)
  await app.expectToast(refusal)
  await expect(page.getByText(refusal)).toBeHidden()

  // A plan that a colleague has made from the same template counts as the same plan.
  plansIn(sandbox.world).push({ ...issued.plan, id: 'copy' })
  second.planId = 'copy'
  await tapLast(screen, /^基线时间/)
  await app.expectToast(refusal)

  second.isStop = true
  await setBaseline(begun)
  await expect(screen.getByRole('button', { name: /肺癌靶向治疗随访计划/ })).toContainText('进行中')
})

/** Issues 免疫治疗不良反应监测计划, and comes back to the patient. */
async function issueRecommended(app: App) {
  const { screen } = app
  await openPlans(app, PATIENT.stomach)
  await tapLast(screen, '查看并发放')
  await tapLast(screen, '发放管理计划')
  await tapLast(screen, '保存并发放管理计划')
  await tapLast(screen, /跟进医生/)
  await screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
  await answer(app, '确定')
  await app.expectRoute('pages/patient/detail-management-recommend')
  await app.back()
}

test('a recommended plan shows beside an older one once it is issued, and asks for its baseline', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  requireRow(issuedPlansIn(sandbox.world), issuedPlanId(PLAN.chemo, PATIENT.stomach)).beginAt = daysAgo(5)
  await issueRecommended(app)
  await expect(page.getByText('免疫治疗不良反应监测计划 未设置基线时间，是否立即设置？')).toBeVisible()
  await answer(app, '立即设置')
  // The records give an old date, with which the whole plan would be over at once.
  await expect(page.getByRole('dialog')).toContainText(
    /系统保存的执行基线时间为\d{4}-\d\d-\d\d，是否同步？同步后，没有待发送的任务。/,
  )
  await answer(app, '取消')
  await tapLast(screen.getByRole('dialog', { name: '基线时间' }), '完成')
  await expect(screen.getByRole('button', { name: /免疫治疗不良反应监测计划/ })).toContainText('进行中')
  await expect(screen.getByText('执行时长：0天')).toBeVisible()
})

test("a patient's first plan loads on the way back from the recommended ones", async ({
  app,
  screen,
  sandbox,
}) => {
  removeRows(issuedPlansIn(sandbox.world), ({ patientId }) => patientId === PATIENT.stomach)
  await issueRecommended(app)
  await expect(screen.getByRole('button', { name: /免疫治疗不良反应监测计划/ })).toBeVisible()
  // The short timeout matters: the message would disappear by itself after a second.
  await expect(screen.getByText('暂时无法显示内容')).toBeHidden({ timeout: 100 })
})

test("a project's plan opens the tab “管理计划” and is offered once", async ({ app, screen, sandbox }) => {
  await openPlans(app, PATIENT.longName, { current: '' })
  await expect(app.page.getByText('该患者已加入肺癌真实世界研究，当前已有管理计划，是否切换？')).toBeVisible()
  await answer(app, '立即切换')
  await expect(screen.getByRole('button', { name: /肺癌真实世界研究访视计划/ })).toBeVisible()
  expect(sandbox.received('/management-plan/patient/remind')).toHaveLength(1)
})

test("a project's plan waits if the doctor has come for another tab", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const replied = page.waitForResponse('**/management-plan/patient/remind')
  await openPlans(app, PATIENT.longName, { current: '9' })
  await replied
  await openTab(screen, '管理计划')
  await expect(page.getByRole('dialog')).toContainText('是否切换？')
  expect(sandbox.received('/management-plan/patient/remind')).toHaveLength(2)
})

test("who switches to a project's plan reads that the former one goes on, unless it has ended", async ({
  app,
  page,
  screen,
}) => {
  const question = page.getByRole('dialog')
  const note = '原计划仍会继续；如不需要，请在原计划中终止。'
  await openPlans(app, PATIENT.longName)
  await expect(question).toContainText(`是否切换？\n${note}`)
  await answer(app, '立即切换')

  await tapLast(screen, /肺癌真实世界研究访视计划/)
  await screen.getByRole('option', { name: /肺癌靶向治疗随访计划/ }).click()
  await pickFromMenu(screen, '计划操作', '终止')
  await answer(app, '确定终止')
  await expect(question).toContainText('是否切换？')
  await expect(question).not.toContainText('原计划')
})

test('a project without a plan of its own, or with the one that shows, is not offered', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  let id: string | undefined
  rewritingIn(sandbox.world).rewrite = (reply, path) =>
    path === '/management-plan/patient/remind' ? { data: { id, projectLabel: '肺癌真实世界研究' } } : reply
  for (id of [undefined, issuedPlanId(PLAN.targeted, PATIENT.lung)]) {
    await openPlans(app, PATIENT.lung)
    await expect(screen.getByRole('button', { name: /靶向/ }).first()).toBeVisible()
    await page.waitForLoadState('networkidle')
    await expect(page.getByRole('dialog')).toHaveCount(0)
  }
  expect(sandbox.received('/management-plan/patient/remind')).toHaveLength(2)
})

test("a late offer of a project's plan waits for the doctor to come back to the plans", async ({
  app,
  screen,
  sandbox,
}) => {
  await interrupt(sandbox, '/management-plan/patient/list', () =>
    openPlans(app, PATIENT.longName, { current: '' }),
  )
  await expect(currentTab(screen)).toContainText('概览')
  await openTab(screen, '诊断')
  sandbox.control('release')
  await app.page.waitForLoadState('networkidle')
  await expect(currentTab(screen)).toContainText('诊断')
  await openTab(screen, '管理计划')
  await answer(app, '立即切换')
  await expect(screen.getByRole('button', { name: /肺癌真实世界研究访视计划/ })).toBeVisible()
})

test("a project's plan is offered also to a doctor who looked elsewhere when it was found", async ({
  app,
  screen,
  sandbox,
}) => {
  const remind = '/management-plan/patient/remind'
  await interrupt(sandbox, remind, () => openPlans(app, PATIENT.longName))
  await tapLast(screen, '更多资料')
  await app.expectRoute('pages/patient/info')
  sandbox.control('release')
  await app.page.waitForLoadState('networkidle')
  await app.back()
  await answer(app, '立即切换')
  await expect(screen.getByRole('button', { name: /肺癌真实世界研究访视计划/ })).toBeVisible()
})

test("a project's tag given to one patient does not change the tab on another patient's page", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/contact', { storage: { isShowTip: 'true' } })
  await app.visit(patientPage(PATIENT.bowel))
  await tapLast(screen, '标签：')
  await tapLast(screen, /^肺癌真实世界研究/)
  await tapLast(screen, '确定')
  const changes = '/team/patient/isPresent'
  await interrupt(sandbox, changes, () => answer(app, '确认入组'))
  for (const route of ['pages/patient/detail', 'pages/contact'] as const) {
    await app.back()
    await app.expectRoute(route)
  }
  await app.visit(patientPage(PATIENT.stomach))
  await expect(currentTab(screen)).toContainText('概览')
  sandbox.control('release')
  await page.waitForLoadState('networkidle')
  await expect(currentTab(screen)).toContainText('概览')
})

test("a project's tag turns the page to the plans, and a voice task stops when they are left", async ({
  app,
  screen,
}) => {
  await openPlans(app, PATIENT.bowel, { current: '1' })
  // A tag that is no project's brings no plan, so the page stays on its tab.
  await tapLast(screen, '标签：')
  await tapLast(screen, '外地患者')
  await tapLast(screen, '确定')
  await app.expectRoute('pages/patient/detail')
  await expect(currentTab(screen)).toContainText('概览')

  await tapLast(screen, '标签：')
  await tapLast(screen, /^肺癌真实世界研究/)
  await tapLast(screen, '确定')
  await answer(app, '确认入组')
  await expect(screen.getByRole('tab', { name: '管理计划' })).toHaveAttribute('aria-selected', 'true')
  await expect(screen.getByText('系统会结合患者随访情况')).toBeVisible()

  await openPlans(app, PATIENT.lung)
  await tapLast(screen, /^播放语音/)
  await expect(screen.getByRole('button', { name: /^停止语音/ })).toBeVisible()
  await tapLast(screen, '更多资料')
  await app.expectRoute('pages/patient/info')
  await expect(app.page.locator('[aria-label^=停止语音]')).toHaveCount(0, { timeout: 1500 })
})

test('the plan that was chosen last is the one that stops', async ({ app, screen, sandbox }) => {
  await openPlans(app, PATIENT.lung, { planPatientId: issuedPlanId(PLAN.surgery, PATIENT.lung) })
  await tapLast(screen, /肿瘤术后康复随访计划/)
  await screen.getByRole('option', { name: /肺癌靶向治疗随访计划/ }).click()
  await pickFromMenu(screen, '计划操作', '终止')
  await answer(app, '确定终止')
  await expect(screen.getByRole('button', { name: /肺癌靶向治疗随访计划/ })).toContainText('已终止')
  expect(sandbox.received('/management-plan/patient/update-stop-status')).toEqual([
    { id: LUNG_PLAN, isStop: true },
  ])
})

test('a plan that a colleague has ended or deleted does not seem to pause', async ({
  app,
  screen,
  sandbox,
}) => {
  await openPlans(app, PATIENT.lung)
  const head = screen.getByRole('button', { name: /肺癌靶向治疗随访计划/ })
  await expect(head).toContainText('进行中')
  requireRow(issuedPlansIn(sandbox.world), LUNG_PLAN).isStop = true
  await pickFromMenu(screen, '计划操作', '暂停')
  await app.expectToast('该管理计划已有变化')
  await expect(head).toContainText('已终止')

  requireRow(issuedPlansIn(sandbox.world), LUNG_PLAN).isStop = false
  await openPlans(app, PATIENT.lung)
  await expect(head).toContainText('进行中')
  removeRows(issuedPlansIn(sandbox.world), ({ id }) => id === LUNG_PLAN)
  await pickFromMenu(screen, '计划操作', '暂停')
  await expect(app.page.getByText('该管理计划已被删除')).toBeVisible()
  expect(sandbox.received('/management-plan/patient/update-pause-status')).toEqual([])
})

test('a task that went out once is not sent again from a plan that a colleague has ended', async ({
  app,
  screen,
  sandbox,
}) => {
  await openPlans(app, PATIENT.lung)
  await tapLast(screen, /靶向开始后1个月/)
  await tapLast(screen.getByRole('listitem').filter({ hasText: '靶向开始后1个月' }), '发送')
  requireRow(issuedPlansIn(sandbox.world), LUNG_PLAN).isStop = true
  await answer(app, '确定')
  await app.expectToast('该管理计划已有变化')
  expect(sandbox.received('/management-plan/patient/task/resend')).toEqual([])
})

test('the chosen plan is shown again, and a deleted one is announced', async ({ app, screen, sandbox }) => {
  await openPlans(app, PATIENT.lung)
  await tapLast(screen, /肺癌靶向治疗随访计划/)
  await screen.getByRole('option', { name: /肿瘤术后康复随访计划/ }).click()
  await expect(screen.getByText('出院后1年')).toBeVisible()
  await tapLast(screen, '更多资料')
  await app.expectRoute('pages/patient/info')
  await app.back()
  await expect(screen.getByText('出院后1年')).toBeVisible()
  await pickFromMenu(screen, '节点操作', '修改')
  await tapLast(screen, '保存')
  await expect(screen.getByRole('button', { name: /肿瘤术后康复随访计划/ })).toBeVisible()

  const isGone = app.page.getByText('该管理计划已被删除')
  await openPlans(app, PATIENT.lung, { planPatientId: LUNG_PLAN })
  await pickFromMenu(screen, '计划操作', '编辑')
  await tapLast(screen, '删除管理计划')
  await answer(app, '确定')
  await expect(screen.getByText('出院后1年')).toBeVisible()
  await expect(isGone).toBeHidden()

  // A plan that a colleague has deleted is announced.
  await tapLast(screen, '更多资料')
  removeRows(issuedPlansIn(sandbox.world), ({ patientId }) => patientId === PATIENT.lung)
  await app.back()
  await expect(isGone).toBeVisible()
})

for (const patientId of [PATIENT.transferred, PATIENT.unbound, PATIENT.dead]) {
  test(`the plans of ${patientId} can only be read and ended`, async ({ app, page, screen, sandbox }) => {
    for (const issued of issuedPlansIn(sandbox.world))
      if (issued.patientId === patientId) delete issued.beginAt
    await openPlans(app, patientId)
    await expect(screen.getByText('系统会结合患者随访情况')).toBeVisible()
    // The page doesn't ask for the missing baseline.
    await expect.poll(() => sandbox.received('/management-plan/patient/remind')).not.toHaveLength(0)
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(screen.getByRole('button', { name: /节点操作|发送|重发|发放|基线时间/ })).toHaveCount(0)
  })
}

test('a node takes every kind of task, and only confirmed picks', async ({ app, screen, page }) => {
  await app.open(`/pages/management-plan/edit?id=${PLAN.unused}`)
  const node = screen.getByRole('listitem').filter({ hasText: '确诊后2年' })
  const picks = [
    ['量表', 'scale', [{ id: 'a', title: '未确认' }]],
    ['量表', 'scale_mass', [{ id: 'a', title: '甲', formType: 'Scale' }]],
    ['问卷', 'questionnaire_mass', [{ id: 'b', title: '乙' }]],
    ['患教', 'patientEducation_mass', [{ id: 'c', title: '丙' }]],
    ['提醒', 'remind', { title: '丁', type: 'Text' }],
    ['病历上传提醒', 'remind', { title: '戊', type: 'Text' }],
  ] as const
  for (const [type, key, value] of picks) {
    await tapLast(node, '添加任务')
    await screen.getByRole('dialog').getByText(type, { exact: true }).click()
    await expect(screen).not.toHaveAttribute('data-route', 'pages/management-plan/edit')
    await page.evaluate(([name, text]) => localStorage.setItem(name, text), [
      key,
      JSON.stringify(value),
    ] as const)
    await app.back()
    await app.expectRoute('pages/management-plan/edit')
    await expect.poll(() => app.stored(key)).toBeUndefined()
  }
  await expect(node.getByRole('heading')).toHaveText([
    '回院提醒',
    '症状量表',
    '问卷',
    '患教',
    '提醒',
    '病历上传提醒',
  ])
})
