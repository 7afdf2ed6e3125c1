import { issuedCopy, issuedPlanId, issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { allMessages } from '../../sandbox/seed/messages'
import { groupId } from '../../sandbox/seed/patientGroups'
import { PATIENT, patientOf, patientsIn, teamPatientId, teamPatientsIn } from '../../sandbox/seed/patients'
import { PLAN, plansIn } from '../../sandbox/seed/plans'
import { TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import type { App } from '../support/app'
import { answer, button, tap, tapLast } from '../support/buttons'
import { fillTeam, managedIn } from '../support/crowd'
import { expect, test } from '../support/journey'
import { tickPatients } from '../support/patientPicker'

// A team of 285, of whom every tenth has died and every fifth has liver cancer.
const SIZE = 285
const storage = { teamId: TEAM.main }

test.beforeEach(({ sandbox }) =>
  fillTeam(sandbox.world, SIZE, (number) => ({
    isDeath: number % 10 === 0,
    disease: number % 5 === 1 ? '肝癌' : '肺癌',
  })),
)

const namesOf = ({ world }: Sandbox, ids: string[]) => ids.map((id) => patientOf(world, id)?.name).sort()

/** The names of the patients for whom `isMeant` is true. */
const namesWhere = (
  sandbox: Sandbox,
  isMeant: (patient: NonNullable<ReturnType<typeof patientOf>>) => boolean,
) =>
  namesOf(
    sandbox,
    managedIn(sandbox.world).flatMap(({ patientId }) => {
      const patient = patientOf(sandbox.world, patientId)
      return patient && isMeant(patient) ? patientId : []
    }),
  )

const receivers = (sandbox: Sandbox, text: string) =>
  namesOf(
    sandbox,
    allMessages(sandbox.world).flatMap(({ content, patientId }) => (content === text && patientId) || []),
  )

const tickAll = ({ screen }: App) => screen.getByRole('checkbox', { name: '全选' }).click()

/** Starts a message from the shortcut above the list of patients. */
async function startMessage(app: App, text: string) {
  await app.open('/pages/patient/list', { storage })
  await app.screen.getByRole('navigation', { name: '工具' }).getByText('群发消息').click()
  await tap(app.screen, /^图文/)
  await app.screen.getByRole('textbox').fill(text)
  await tap(app.screen, /发送给谁/)
}

test('“全选” reaches everybody, also if a row of the first page leaves meanwhile', async ({
  app,
  screen,
  sandbox,
}) => {
  await startMessage(app, '停诊')
  await expect(screen.getByRole('article').first()).toBeVisible()
  const first = await screen.getByRole('article').first().getAttribute('aria-label')
  await screen.getByRole('checkbox', { name: first ?? '' }).click()
  const gone = managedIn(sandbox.world).find(
    ({ patientId }) => patientOf(sandbox.world, patientId)?.name === first,
  )
  requireRow(teamPatientsIn(sandbox.world), gone?.id).status = 'Transfer'
  await tickAll(app)
  const living = namesWhere(sandbox, ({ isDeath }) => !isDeath)
  await expect(button(screen, `已选择${living.length}人`)).toBeVisible()
  await tap(screen, '确认')
  await tap(screen, '发送')
  await expect(app.page.getByRole('dialog', { name: `发送给${living.length}名患者？` })).toBeVisible()
  await answer(app, '发送')
  await app.expectToast('发送成功')
  expect(receivers(sandbox, '停诊')).toEqual(living)
})

test('a batch message names the filter by which its patients were chosen', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/list', { storage })
  await tap(screen, '全部疾病')
  await screen.getByRole('option', { name: '肝癌' }).click()
  await expect(screen.getByText(/^共\d+名患者$/)).toBeVisible()
  await startMessage(app, '台风停诊')
  const lift = button(screen, '移除“肝癌”')
  await expect(lift).toBeVisible()
  await tickAll(app)
  const isMeant = ({ isDeath, disease }: { isDeath?: boolean; disease?: string }) =>
    !isDeath && disease === '肝癌'
  const meant = namesWhere(sandbox, isMeant)
  await expect(button(screen, `已选择${meant.length}人`)).toBeVisible()
  await lift.click()
  await expect(lift).toBeHidden()
  await tap(screen, '确认')
  await tap(screen, '发送')
  await answer(app, '取消')
  await expect(screen.getByText(`共${meant.length}人`)).toBeVisible()
  await tap(screen, '发送')
  await expect(app.page.getByRole('dialog', { name: `发送给${meant.length}名患者？` })).toBeVisible()
  await answer(app, '取消')

  // A patient without liver cancer is added.
  await tap(screen, /发送给谁/)
  await button(screen, '移除“肝癌”').click()
  await tickPatients(app, '林半夏')
  await tap(screen, '确认')
  await tap(screen, '发送')
  await expect(app.page.getByRole('dialog', { name: `发送给${meant.length + 1}名患者？` })).toBeVisible()
  await answer(app, '发送')
  await app.expectToast('发送成功')
  expect(receivers(sandbox, '台风停诊')).toEqual([...meant, '林半夏'].sort())
})

test('patients who have died can be put into a group, but get no batch message', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/list', { storage })
  await tap(screen, /更多筛选/)
  await tapLast(screen, '已死亡')
  await tapLast(screen, '确认')
  const dead = namesWhere(sandbox, ({ isDeath }) => !!isDeath)
  await expect(screen.getByText(`共${dead.length}名患者`)).toBeVisible()
  await tap(screen, /批量\s*管理/)
  await tapLast(screen, '群发消息')
  await tap(screen, /^图文/)
  await tap(screen, /发送给谁/)
  await expect(button(screen, '移除“已死亡”')).toBeVisible()
  await expect(screen.getByRole('article')).toHaveCount(0)
  for (let page = 0; page < 3; page++) await app.back()

  await tap(screen, /批量\s*管理/)
  await tapLast(screen, '分组标签')
  await tickAll(app)
  await expect(button(screen, `已选择${dead.length}人`)).toBeVisible()
  await tap(screen, '添加分组')
  await screen.getByRole('checkbox', { name: '安宁疗护' }).click()
  await tap(screen, '加入分组')
  await app.expectToast('操作成功')
  const grouped = managedIn(sandbox.world).filter((row) =>
    row.groupIds.includes(groupId('palliative', TEAM.main)),
  )
  expect(
    namesOf(
      sandbox,
      grouped.map(({ patientId }) => patientId),
    ),
  ).toEqual(expect.arrayContaining(dead))
  expect(grouped).toHaveLength(dead.length)
})

/** The patients with a copy of this plan that was not stopped. */
const followers = ({ world }: Sandbox, planId: string) =>
  issuedPlansIn(world).flatMap((run) => (run.planId === planId && !run.isStop ? run.patientId : []))

test('a plan is offered and issued to everybody who does not follow it yet', async ({
  app,
  screen,
  sandbox,
}) => {
  const { world } = sandbox
  const model = issuedPlansIn(world).find(({ planId }) => planId === PLAN.targeted)
  if (!model) throw new Error('nobody follows the plan')
  const others = managedIn(world).filter(
    ({ patientId }) => patientId.startsWith('patient-extra') && !patientOf(world, patientId)?.isDeath,
  )
  // Sixty patients follow the plan without a baseline, and one has stopped.
  others.slice(0, 61).forEach(({ patientId }, index) =>
    issuedPlansIn(world).push({
      ...model,
      id: `run-${index}`,
      patientId,
      beginAt: undefined,
      isStop: index === 60,
    }),
  )
  const before = followers(sandbox, PLAN.targeted)
  const living = namesWhere(sandbox, ({ isDeath }) => !isDeath)
  const offered = living.filter((name) => !namesOf(sandbox, before).includes(name))
  await app.open(`/pages/management-plan/patient-list?planId=${PLAN.targeted}`, { storage })
  await tap(screen, '更多操作')
  await app.page.getByRole('menuitem', { name: '添加' }).click()
  await tap(screen, /跟进医生/)
  await screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
  await tap(screen, '添加患者')
  await tickAll(app)
  await expect(button(screen, `已选择${offered.length}人`)).toBeVisible()
  await tap(screen, '确认')
  // A colleague has just issued the plan to one of the patients.
  const last = others.at(-1)
  issuedPlansIn(world).push({ ...model, id: 'run-of-colleague', patientId: last?.patientId ?? '' })
  const { name, age } = requireRow(patientsIn(world), last?.patientId ?? '')
  await tap(screen, '确定')
  const notice = `${name}（${age}岁）已在执行该管理计划，发放给其余${offered.length - 1}人？`
  await expect(app.page.getByRole('dialog').last()).toContainText(notice)
  // Another patient dies while the question is open.
  const dead = requireRow(patientsIn(world), others.at(-2)?.patientId ?? '')
  dead.isDeath = true
  await answer(app, '发放')
  await app.expectToast(`${dead.name}（${dead.age}岁）已去世，已从名单中移除`)
  await tap(screen, '确定')
  await app.expectToast('发放成功')
  const [issued] = sandbox.received('/management-plan/patient/bind')
  expect(namesOf(sandbox, issued?.bindManagementPlanModel.patientIds ?? [])).toEqual(
    offered.filter((each) => each !== name && each !== dead.name),
  )
})

test('who follows a plan already is named, and the others get it', async ({ app, screen, sandbox }) => {
  // 石决明 follows another plan with the same name.
  const { planName } = requireRow(plansIn(sandbox.world), PLAN.targeted)
  const namesake = { ...requireRow(plansIn(sandbox.world), PLAN.surgery), id: 'plan-namesake', planName }
  plansIn(sandbox.world).push(namesake)
  issuedPlansIn(sandbox.world).push(issuedCopy('run-of-namesake', namesake, PATIENT.stomach))
  const run = requireRow(issuedPlansIn(sandbox.world), issuedPlanId(PLAN.targeted, PATIENT.lung))
  run.isPause = true
  await app.open('/pages/patient/list', { storage })
  await tap(screen, /批量\s*管理/)
  await tapLast(screen, '管理计划')
  await tickPatients(app, '林半夏', '石决明', '夏青黛')
  await tap(screen, '下一步')
  await tap(screen, /选择管理计划/)
  await screen.getByRole('option', { name: /靶向/ }).first().click()
  await tap(screen, /跟进医生/)
  await screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
  await tap(screen, '确定')
  const notice = '林半夏（58岁）已在执行该管理计划，但已暂停或未设置基线，发放给其余2人？'
  await expect(app.page.getByRole('dialog').last()).toContainText(notice)
  run.isPause = false
  requireRow(patientsIn(sandbox.world), PATIENT.newcomer).isDeath = true
  await answer(app, '发放')
  await app.expectToast('夏青黛（39岁）已去世，已从名单中移除')
  await tap(screen, '确定')
  await expect(app.page.getByRole('dialog').last()).toContainText(
    '林半夏（58岁）已在执行该管理计划，发放给其余1人？',
  )
  await answer(app, '发放')
  await app.expectToast('已向患者成功发放管理计划')
  const [issued] = sandbox.received('/management-plan/patient/bind')
  expect(issued?.bindManagementPlanModel.patientIds).toEqual([PATIENT.stomach])
})

test('a transfer names who has left meanwhile and keeps its reason; the dead can go', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/list', { storage })
  await tap(screen, /批量\s*管理/)
  await tapLast(screen, '更换团队')
  await tickPatients(app, '夏青黛', '石决明', '秦苍术')
  await app.back()
  await answer(app, '继续选择')
  await tap(screen, '下一步')
  await tap(screen, /^消化道肿瘤管理组/)
  await screen.getByRole('textbox', { name: '转移原因' }).fill('就近治疗')
  requireRow(teamPatientsIn(sandbox.world), teamPatientId(PATIENT.newcomer, TEAM.main)).status = 'Transfer'
  await tap(screen, '确认转移')
  await app.expectToast('夏青黛（39岁）已离开团队，已从名单中移除')
  await expect(screen.getByRole('article')).toHaveCount(2)
  await tap(screen, '确认转移')
  await app.expectToast('申请成功')
  const [sent] = sandbox.received('/team/patient/transfer/add')
  expect(sent?.model).toMatchObject({ reason: '就近治疗', patientIds: [PATIENT.stomach, PATIENT.dead] })
})

test('a patient of several teams is told apart by the team, in the list and in the chat', async ({
  app,
  screen,
}) => {
  await app.open('/pages/patient/list', { storage })
  await tap(screen, /肿瘤全程管理组/)
  await screen.getByRole('option', { name: '全部团队' }).click()
  await screen.getByRole('searchbox').fill('叶紫苏')
  await screen.getByRole('searchbox').press('Enter')
  await expect(screen.getByRole('article')).toHaveCount(2)
  for (const name of ['乳腺肿瘤随访组', '肿瘤全程管理组']) {
    const row = screen.getByRole('article').filter({ hasText: `团队：${name}` })
    await row.getByRole('button', { name: '联系患者' }).click()
    await expect(screen.getByRole('banner')).toContainText(name)
    await app.back()
  }
})
