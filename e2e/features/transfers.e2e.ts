import type { Locator } from '@playwright/test'
import { teamPatientView } from '../../sandbox/patients'
import { dateText, daysAgo } from '../../sandbox/seed/dates'
import { issuedCopy, issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { messagesOf } from '../../sandbox/seed/messages'
import {
  PATIENT,
  patientsIn,
  teamPatientId,
  teamPatientOf,
  teamPatientsIn,
} from '../../sandbox/seed/patients'
import { PLAN, plansIn } from '../../sandbox/seed/plans'
import { roomId } from '../../sandbox/seed/rooms'
import { membersIn, TEAM } from '../../sandbox/seed/teams'
import { TRANSFER, transfersIn } from '../../sandbox/seed/transfers'
import { SETTING, warningSettingsIn } from '../../sandbox/seed/warnings'
import { requireRow } from '../../sandbox/serve'
import { settingsOf } from '../../sandbox/warnings'
import type { World } from '../../sandbox/world'
import { removeRows } from '../../sandbox/world'
import { backgroundBriefly, setHidden } from '../support/app'
import { answer, button, pickFromMenu, tap, tapLast } from '../support/buttons'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { openOnTop } from '../support/openOnTop'
import { patientPage } from '../support/patientPage'
import { secondPhone } from '../support/phones'
import { pickDay } from '../support/wheels'

const REQUESTS = '/pages/team/transfer/transfer-request'
const TARGET = 'pages/patient/manage/team/select-team-or-doctor'
const AUDIT = '/team/patient/transfer/request/audit'

const nameOf = (world: World, id: string) => requireRow(patientsIn(world), id).name
const rowOf = (screen: Locator, name: string) => screen.getByRole('listitem', { name })

const leaving = (world: World, teamId: string, ...patientIds: string[]) => ({
  teamPatients: JSON.stringify(
    teamPatientsIn(world)
      .filter((row) => row.teamId === teamId && patientIds.includes(row.patientId))
      .map((row) => teamPatientView(world, row)),
  ),
})

test('one check-in is passed and one refused; the list and the counter follow @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  sandbox.control('patientChecksIn', { name: '钟紫草', doctor: 'member' })
  await app.open('/pages/patient/list', { storage: { teamId: TEAM.main } })
  const counter = screen.getByRole('button', { name: /患者报到/ })
  await expect(counter).toContainText('5')
  await counter.click()

  await tap(screen, '拒绝')
  await app.expectToast('请先选择患者')
  await screen.getByRole('checkbox', { name: '金樱子' }).click()
  await screen.getByRole('checkbox', { name: '钟紫草' }).click()
  await app.expectToast('仅支持选择同一医生的多个患者批量审批')
  await expect(screen.getByRole('checkbox', { checked: true })).toHaveCount(1)
  // The sheet is closed before the teams have loaded. They must not open their picker after that.
  await interrupt(sandbox, '/team/list', () => tap(screen, '同意，下一步'))
  await interrupt(sandbox, '/team/list', () => tap(screen, /管理团队/))
  await tap(screen, '取消')
  sandbox.control('release', {})
  await tap(screen, '同意，下一步')
  await tap(screen, '确认通过')
  await app.expectToast('请先选择团队')
  await tap(screen, /管理团队/)
  await screen.getByRole('option', { name: '肿瘤全程管理组(默认)' }).click()
  await tap(screen, '确认通过')
  await expect(screen.getByRole('article')).toHaveCount(4)

  await screen.getByRole('checkbox', { name: '钟紫草' }).click()
  await tap(screen, '拒绝')
  await expect(app.page.getByRole('dialog')).toContainText('确定拒绝钟紫草的报到？')
  await answer(app, '确定')
  await expect(screen.getByRole('article')).toHaveCount(3)
  await screen.getByRole('tab', { name: '已拒绝' }).click()
  await tap(screen.getByRole('article', { name: '钟紫草' }), '查看详情')
  await app.expectToast('暂无该患者的查看权限')

  await app.back()
  await expect(counter).toContainText('3')
  await expect(screen.getByRole('article', { name: '金樱子' })).toBeVisible()
})

test("a check-in is refused from the patient's page, whose bar then goes", async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/request-list')
  const waiting = screen.getByRole('article')
  await expect(waiting).toHaveCount(4)
  for (const box of await screen.getByRole('checkbox').all()) await box.click()
  await tap(screen.getByRole('article', { name: '金樱子' }), '查看详情')
  await app.expectRoute('pages/patient/detail')
  await tap(screen, '拒绝')
  await answer(app, '确定')
  await app.expectToast('审核成功')
  await expect(screen.getByRole('button', { name: '同意，下一步' })).toBeHidden()
  expect(teamPatientOf(sandbox.world, TEAM.main, PATIENT.waiting)?.status).toBe('Rejected')

  // The other patients are still ticked, and are refused together.
  await app.back()
  await expect(waiting).toHaveCount(3)
  await tap(screen, '拒绝')
  await answer(app, '确定')
  await expect(screen.getByText('暂无报到患者或全部审核完成')).toBeVisible()
})

test("a check-in accepted on the patient's page leaves that page open, in the patient's new team", async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/request-list')
  await tap(screen.getByRole('article', { name: '金樱子' }), '查看详情')
  await tap(screen, '同意，下一步')
  await tap(screen, /管理团队/)
  await screen.getByRole('option', { name: '消化道肿瘤管理组' }).click()
  await tap(screen, '确认通过')
  await expect(button(screen, '联系患者')).toBeVisible()
  expect(sandbox.received('/patient/get').at(-1)).toMatchObject({ teamId: TEAM.digestive })
  await app.back()
  await app.expectRoute('pages/patient/request-list')
})

test('a doctor transfers two patients; the receiver passes one and refuses one; both see it @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  const { world } = sandbox
  const [passed, refused] = [nameOf(world, 'patient-37'), nameOf(world, 'patient-38')]
  await app.open('/pages/patient/list', { storage: { teamId: TEAM.main } })
  await tap(screen, /批量\s*管理/)
  await tap(screen, '更换团队')
  await app.expectRoute('pages/patient/warning/patients')
  await tap(screen, /^肿瘤全程管理组/)
  await screen.getByRole('option', { name: '消化道肿瘤管理组' }).click()
  for (const name of [passed, refused]) await screen.getByRole('checkbox', { name }).click()
  await tap(screen, '下一步')
  await screen.getByRole('tab', { name: '选择医生' }).click()
  await screen.getByRole('searchbox').fill('苏婉清')
  await tap(screen, /^苏婉清/)
  await expect(screen.getByText('苏婉清')).toBeVisible()
  await screen.getByRole('article', { name: passed }).getByText(passed).click()
  for (const name of ['聊天记录', '患者标签']) await screen.getByRole('switch', { name }).click()
  await tap(screen, '确认转移')
  await app.expectRoute('pages/patient/list')
  expect(await app.stored('teamPatients')).toBeUndefined()
  expect(sandbox.received('/team/patient/transfer/add')).toMatchObject([
    {
      model: {
        toTeamUserId: 'member',
        fromTeamId: TEAM.digestive,
        patientIds: expect.arrayContaining(['patient-37', 'patient-38']),
        synchroConfigs: ['PatientTag', 'ImRecord'],
        reason: null,
        imPatientStatus: false,
        imPatientContent: expect.stringContaining('消化道肿瘤管理组'),
      },
    },
  ])

  await app.open(REQUESTS, { as: 'member' })
  await tap(rowOf(screen, refused), '拒绝')
  await tap(screen, '确定')
  await app.expectToast('拒绝原因必填！')
  await screen.getByRole('textbox').fill('病情不在本组范围')
  await tap(screen, '确定')
  await expect(rowOf(screen, refused)).toBeHidden()

  removeRows(membersIn(world), ({ teamId, userId }) => teamId === TEAM.paid && !userId)
  await tap(rowOf(screen, passed), '通过审核')
  await tap(screen, /^乳腺肿瘤随访组/)
  await app.expectToast('请尽快设置医助或者联系平台分配医助')
  await tap(screen, /^肿瘤全程管理组/)
  await tap(screen, '不同步')
  await app.expectRoute('pages/team/transfer/transfer-request')
  await expect(rowOf(screen, passed)).toBeHidden()
  expect(sandbox.received(AUDIT).at(-1)).toMatchObject({ teamId: TEAM.main, synchroConfigs: ['ImRecord'] })
  expect(teamPatientOf(world, TEAM.main, 'patient-37')?.status).toBe('Bind')
  expect(messagesOf(world, roomId(TEAM.main, 'patient-37')).at(-1)).toMatchObject({
    msgType: 'ImRecord',
    msgExtData: { fromTeamId: TEAM.digestive },
  })

  await tap(screen, '待审核')
  await screen.getByRole('menuitem', { name: '全部' }).click()
  await expect(rowOf(screen, passed)).toContainText('已通过')

  await app.open('/pages/message/sys?messageType=TeamPatientTransfer')
  await screen.getByText('转移申请已拒绝').first().click()
  await expect(screen.locator('[role=article][aria-current=true]')).toContainText(refused)
  await expect(rowOf(screen, passed)).toContainText('已通过')
  await expect(rowOf(screen, refused)).toContainText('拒绝原因：病情不在本组范围')
})

test('a patient with a follow-up package cannot be transferred', async ({ app, screen, sandbox }) => {
  await app.open('/pages/contact', {
    storage: leaving(sandbox.world, TEAM.main, PATIENT.lung, PATIENT.stomach),
  })
  await openOnTop(app.page, TARGET, `/${TARGET}?nowTeamId=${TEAM.main}`)
  await tap(screen, /^消化道肿瘤管理组/)
  await expect(screen.getByRole('dialog')).toContainText('患者 林半夏 有服务中或待确认随访服务包订单')
  await tap(screen, '已知晓')
  await app.expectRoute('pages/patient/manage/team/confirm')
  await expect(screen.getByRole('article')).toHaveText([/石决明/])

  // Another team, for the same patients: nobody is named a second time.
  await app.page.goBack()
  await app.expectRoute(TARGET)
  await tap(screen, /^乳腺肿瘤随访组/)
  await app.expectRoute('pages/patient/manage/team/confirm')
  await expect(screen.getByRole('article')).toHaveText([/石决明/])
})

test('whoever transfers a patient who has died is asked before the family is told of it', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const row = teamPatientId(PATIENT.stomach, TEAM.main)
  const route = `teamId=${TEAM.digestive}&fromTeamId=${TEAM.main}&transferType=TEAM&teamPatientIds=${row}`
  await app.open(`/pages/patient/manage/team/confirm?${route}`)
  const inform = screen.getByRole('checkbox', { name: '知会患者' })
  await inform.click()
  await expect(screen.getByText('您的随访将由')).toBeVisible()
  // A colleague has just recorded the patient's death.
  requireRow(patientsIn(sandbox.world), PATIENT.stomach).isDeath = true
  await button(screen, '确认转移').click()
  await expect(page.getByRole('dialog')).toContainText('石决明（67岁）已去世，此通知会发给家属，确定转移？')
  await answer(app, '取消')
  await inform.click()
  await screen.getByRole('switch', { name: '管理计划' }).click()
  await button(screen, '确认转移').click()
  await app.expectToast('申请成功')
  expect(sandbox.received('/team/patient/transfer/add')).toMatchObject([
    { model: { imPatientStatus: false } },
  ])
})

test('the old team can end a plan that stays with it after the move', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  const question = page.getByRole('dialog').last()
  const row = teamPatientId(PATIENT.stomach, TEAM.main)
  const route = `doctorId=member&fromTeamId=${TEAM.main}&transferType=PHYSICIAN&teamPatientIds=${row}`
  await app.open(`/pages/patient/manage/team/confirm?${route}`)
  await expect(
    screen.getByText('未同步的管理计划仍由本团队执行；已暂停的计划同步后，需由新团队恢复'),
  ).toBeVisible()
  await button(screen, '确认转移').click()
  await app.expectToast('申请成功')
  await app.visit(patientPage(PATIENT.stomach))

  const receiver = await secondPhone(browser, sandbox)
  await receiver.open(REQUESTS, { as: 'member' })
  await tap(rowOf(receiver.screen, '石决明'), '通过审核')
  await tap(receiver.screen, /^乳腺肿瘤随访组/)
  await answer(receiver, '确定')
  await receiver.expectToast('审核成功')

  await backgroundBriefly(page)
  await expect(question).toContainText(
    '石决明已离开团队，但以下管理计划尚未终止，可能继续发送提醒：化疗周期随访计划',
  )
  await answer(app, '去终止')
  await tap(screen, '计划操作')
  await expect(screen.getByRole('menuitem')).toHaveText(['终止'])
  await screen.getByRole('menuitem').click()
  await answer(app, '确定终止')
  await expect(screen.getByRole('button', { name: /化疗周期随访计划/ })).toContainText('已终止')
})

test('whoever passes a patient who has died meanwhile is asked first', async ({
  app,
  browser,
  page,
  screen,
  sandbox,
}) => {
  const name = nameOf(sandbox.world, 'patient-47')
  await app.open(REQUESTS)
  await tap(rowOf(screen, name), '通过审核')

  const giver = await secondPhone(browser, sandbox)
  await giver.open(patientPage('patient-47', { teamId: TEAM.outside, current: '10' }), { as: 'colleague-2' })
  await tap(giver.screen, '添加生存状态记录')
  await giver.screen.getByRole('radio', { name: '已死亡' }).click()
  await tap(giver.screen, /^随访日期/)
  await pickDay(giver.screen, dateText(daysAgo(0)))
  await tapLast(giver.screen, '确定')
  await expect.poll(() => requireRow(patientsIn(sandbox.world), 'patient-47').isDeath).toBe(true)

  const question = page.getByRole('dialog').filter({
    hasText: new RegExp(`${name}（\\d+岁）已去世，家属可能会收到转移通知，确定通过？`),
  })
  await tap(screen, '确认同步')
  await tap(question, '取消')
  expect(sandbox.received(AUDIT)).toEqual([])
  await tap(rowOf(screen, name), '通过审核')
  await tap(screen, '确认同步')
  await tap(question, '确定')
  await expect(rowOf(screen, name)).toBeHidden()
})

test('a reason that was begun for one receiver is not given to another', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const confirm = 'pages/patient/manage/team/confirm'
  const transferTo = (teamId: string) =>
    openOnTop(page, confirm, `/${confirm}?transferType=TEAM&fromTeamId=${TEAM.main}&teamId=${teamId}`)
  const reason = screen.getByLabel('转移原因')
  await app.open('/pages/contact', { storage: leaving(sandbox.world, TEAM.main, PATIENT.stomach) })
  await transferTo(TEAM.digestive)
  await reason.fill('消化道肿瘤组更合适')
  await screen.getByRole('switch', { name: '聊天记录' }).click()
  await setHidden(page, true)
  await app.restart()
  await transferTo(TEAM.paid)
  await expect(screen.getByRole('article')).toHaveText([/石决明/])
  await expect(reason).toHaveValue('')
  await expect(screen.getByRole('switch', { name: '聊天记录' })).not.toBeChecked()
  await app.restart()
  await transferTo(TEAM.digestive)
  await expect(reason).toHaveValue('消化道肿瘤组更合适')
})

test('a transfer keeps its patient, whoever is looked at meanwhile', async ({ app, screen }) => {
  await app.open('/pages/contact', { storage: { isShowTip: 'true' } })
  for (const patientId of [PATIENT.stomach, PATIENT.bowel]) {
    await app.visit(patientPage(patientId))
    await app.expectRoute('pages/patient/detail')
    await pickFromMenu(screen, '更多', '更换管理团队')
    await app.expectRoute(TARGET)
  }
  for (const route of ['pages/patient/detail', TARGET] as const) {
    await app.back()
    await app.expectRoute(route)
  }
  await tap(screen, /^消化道肿瘤管理组/)
  await expect(screen.getByRole('article')).toHaveText([/石决明/])

  await screen.getByLabel('转移原因').fill('患者搬家')
  await app.back()
  await answer(app, '放弃')
  await app.expectRoute(TARGET)
})

test("on the patient's page a too old app is offered the update, and a pass goes on in the new team", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const { world } = sandbox
  const name = nameOf(world, 'patient-47')
  const plan = issuedCopy(
    'running',
    { ...requireRow(plansIn(world), PLAN.chemo), teamId: TEAM.outside },
    'patient-47',
  )
  issuedPlansIn(world).push(plan)
  const limit = requireRow(warningSettingsIn(world), SETTING.marker)
  Object.assign(limit, { teamId: TEAM.outside, patientId: 'patient-47' })
  requireRow(transfersIn(world), TRANSFER.toTeam).synchroConfigs.push('EarlyWarningSetting')
  sandbox.control('transferNeedsNewerApp', { on: true })
  await app.open(REQUESTS)
  await tap(rowOf(screen, name), '患者详情')
  await app.expectRoute('pages/patient/detail')
  await tap(screen, '通过审核')
  await tap(screen, '确认同步')
  await tap(page.getByRole('dialog').filter({ hasText: '请升级APP至最新版本' }), '取消')

  sandbox.control('transferNeedsNewerApp', { on: false })
  await tap(screen, '通过审核')
  await screen.getByRole('checkbox', { name: '患者标签' }).click()
  await tap(screen, '确认同步')
  await expect(button(screen, '联系患者')).toBeVisible()
  expect(sandbox.received('/patient/get').at(-1)).toMatchObject({ teamId: TEAM.main })
  expect(sandbox.received(AUDIT).at(-1)).toMatchObject({
    synchroConfigs: ['ManagementPlan', 'Remark', 'EarlyWarningSetting'],
  })
  expect(plan).toMatchObject({ teamId: TEAM.main, planId: PLAN.chemo })
  expect(settingsOf(world, { teamId: TEAM.main, patientId: 'patient-47' })).toMatchObject([
    { keyIndicators: limit.keyIndicators },
  ])
  await app.back()
  await expect(screen.getByText('共处理患者:3人')).toBeVisible()
})

test('once a team is deleted nobody is passed into it', async ({ app, screen, sandbox }) => {
  const { world } = sandbox
  const transfer = requireRow(transfersIn(world), TRANSFER.toTeam)
  const [first] = transfer.entries
  transfer.toTeamId = TEAM.empty
  for (const entry of transfer.entries) entry.status = 'Rejected'

  await app.open('/pages/team/list', { storage: { teamId: TEAM.empty } })
  await app.visit('/pages/team/user-list')
  await tap(screen, '删除团队')
  await answer(app, '确定')
  await app.expectRoute('pages/team/list')

  Object.assign(first ?? {}, { status: 'Submit' })
  await app.visit(REQUESTS)
  const row = rowOf(screen, nameOf(world, 'patient-47'))
  await tap(row, '通过审核')
  await tap(screen, '确认同步')
  await app.expectToast('该团队已删除，只能拒绝')
  await tap(row, '拒绝')
  await screen.getByRole('textbox').fill('团队已删除')
  await tap(screen, '确定')
  await expect(row).toBeHidden()
})

test('a request beyond the first page is found, though the waiting count fails', async ({
  app,
  screen,
  sandbox,
}) => {
  const all = transfersIn(sandbox.world)
  const ended = requireRow(all, TRANSFER.ended)
  all.push(...Array.from({ length: 12 }, (_, at) => ({ ...ended, id: `newer-${at}`, createdAt: Date.now() })))
  sandbox.control('failNext', { path: '/team/patient/transfer/non-checked', message: '服务繁忙' })
  await app.open(`${REQUESTS}?current=1&transferId=${TRANSFER.toTeam}`, {
    storage: { openMoreId: TRANSFER.toTeam },
  })
  const card = screen.locator('[role=article][aria-current=true]')
  await expect(card).toBeInViewport({ ratio: 0.5 })
  await expect(card.getByRole('listitem')).toHaveCount(3)
  await tap(card, '全部患者')
  await expect(card.getByRole('listitem')).toHaveCount(2)
  expect(await app.stored('openMoreId')).toBeUndefined()
})

test('requests that load late do not change the tab that the doctor has chosen', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await interrupt(sandbox, '/team/patient/transfer/non-checked', () => app.open(REQUESTS))
  await screen.getByText(/^共转出患者/).click()
  sandbox.control('release', {})
  await expect(screen.getByRole('tab', { name: /我接管的/ })).toContainText('2')
  await page.waitForLoadState('networkidle')
  await expect(screen.getByRole('tab', { name: '我转出的' })).toHaveAttribute('aria-selected', 'true')
})

test('after a failed binding the typed patient is not added again', async ({ app, screen, sandbox }) => {
  await app.open('/pages/patient/bind-team?teamUserId=colleague-1')
  await screen.getByRole('radio', { name: '我是患者/家属' }).click()
  await screen.getByLabel('姓名').fill('钟紫草')
  await screen.getByLabel('身份证号').fill('000000 19600101 000x')
  await screen.getByLabel('手机号码').fill('13600009999')
  sandbox.control('failNext', { path: '/team/patient/bind', message: '服务繁忙' })
  await tap(screen, '下一步')
  await app.expectToast('服务繁忙')
  await tap(screen, '下一步')
  await app.expectToast('绑定成功')
  expect(sandbox.received('/patient/add')).toMatchObject([{ model: { idCard: '00000019600101000X' } }])
})
