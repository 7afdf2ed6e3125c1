import { allMessages } from '../../sandbox/seed/messages'
import { groupId } from '../../sandbox/seed/patientGroups'
import { PATIENT, teamPatientId, teamPatientsIn } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { membersIn, TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import { removeRows } from '../../sandbox/world'
import type { App } from '../support/app'
import { answer, button, tap, tapLast } from '../support/buttons'
import { fillTeam, managedIn } from '../support/crowd'
import { expect, test } from '../support/journey'
import { tickPatients } from '../support/patientPicker'

const storage = { teamId: TEAM.main }
const THREE = ['林半夏', '杜远志', '石决明']
const THREE_IDS = [PATIENT.bowel, PATIENT.lung, PATIENT.stomach]

/** The patients who got this text, once for each time. */
const receivers = ({ world }: Sandbox, text: string) =>
  allMessages(world)
    .flatMap(({ content, patientId }) => (content === text ? patientId : []))
    .sort()

async function startBatch(app: App, action: string) {
  await app.open('/pages/patient/list', { storage })
  await tap(app.screen, /批量\s*管理/)
  await tapLast(app.screen, action)
}

test('a message reaches the ticked patient alone, whoever matches the search later', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/message/batch?type=Text', { storage })
  await screen.getByRole('textbox').fill('请暂停服药')
  await tap(screen, /发送给谁/)
  await tickPatients(app, '石决明')
  await tap(screen, '确认')
  await expect(screen.getByText('共1人')).toBeVisible()
  requireRow(teamPatientsIn(sandbox.world), teamPatientId(PATIENT.lung, TEAM.main)).remark = '与石决明同病房'
  await tap(screen, '发送')
  await answer(app, '发送')
  await app.expectToast('发送成功')
  expect(receivers(sandbox, '请暂停服药')).toEqual([PATIENT.stomach])
})

test('three patients found by three searches get one message', async ({ app, screen, sandbox }) => {
  await app.open('/pages/patient/message/batch?type=Text', { storage })
  await screen.getByRole('textbox').fill('请按时复查')
  await tap(screen, /发送给谁/)
  await tickPatients(app, ...THREE)
  await tap(screen, '确认')
  await tap(screen, '发送')
  await answer(app, '发送')
  await app.expectToast('发送成功')
  expect(receivers(sandbox, '请按时复查')).toEqual(THREE_IDS)
})

test('three patients found by three searches join one group', async ({ app, screen, sandbox }) => {
  await startBatch(app, '分组标签')
  await tickPatients(app, ...THREE)
  await tap(screen, '添加分组')
  await screen.getByRole('checkbox', { name: '安宁疗护' }).click()
  await tap(screen, '加入分组')
  await app.expectToast('操作成功')
  const grouped = teamPatientsIn(sandbox.world).filter((row) =>
    row.groupIds.includes(groupId('palliative', TEAM.main)),
  )
  expect(grouped.map(({ patientId }) => patientId)).toEqual(expect.arrayContaining(THREE_IDS))
})

test('three patients found by three searches get one plan', async ({ app, screen, sandbox }) => {
  await startBatch(app, '管理计划')
  await tickPatients(app, ...THREE)
  await tap(screen, '下一步')
  await tap(screen, /选择管理计划/)
  await screen.getByRole('option', { name: '康复期体重管理计划' }).click()
  await tap(screen, /跟进医生/)
  await screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
  await tap(screen, '确定')
  await app.expectToast('已向患者成功发放管理计划')
  const [issued] = sandbox.received('/management-plan/patient/bind')
  expect(issued?.bindManagementPlanModel.patientIds?.toSorted()).toEqual(THREE_IDS)
})

test('a follow-up doctor who has left the team must be chosen anew', async ({ app, screen, sandbox }) => {
  await app.open(`/pages/management-plan/add-patient?planId=${PLAN.unused}`, { storage })
  await tap(screen, '添加患者')
  await tickPatients(app, '石决明')
  await tap(screen, '确认')
  const chosen = button(screen, /跟进医生/)
  await chosen.click()
  await screen.getByRole('dialog', { name: '跟进医生' }).getByText('苏婉清').click()
  await expect(chosen).toContainText('苏婉清')
  const isGone = ({ userId, teamId }: { userId?: string; teamId: string }) =>
    userId === 'member' && teamId === TEAM.main
  removeRows(membersIn(sandbox.world), isGone)
  await chosen.click()
  await expect(screen.getByRole('dialog', { name: '跟进医生' }).getByText('苏婉清')).toBeHidden()
  await app.back()
  await expect(chosen).toContainText('请选择')
  await tap(screen, '确定')
  await app.expectToast('请选择跟进医生')
})

test('a forgotten tick is found and taken out, and another team starts without ticks', async ({
  app,
  screen,
}) => {
  await startBatch(app, '更换团队')
  await tickPatients(app, '杜远志', '石决明')
  await tap(screen, '已选择2人')
  await tap(screen, '移除杜远志')
  await expect(screen.getByRole('dialog', { name: '已选择1人' })).toContainText('石决明')
  await tap(screen, '关闭')
  await tap(screen, /肿瘤全程管理组/)
  await screen.getByRole('option', { name: '乳腺肿瘤随访组' }).click()
  await expect(button(screen, '已选择1人')).toBeVisible()
  await answer(app, '换团队')
  await expect(button(screen, '已选择0人')).toBeDisabled()
})

test('“全选” in a team of 70 patients adds all 70 to a group', async ({ app, screen, sandbox }) => {
  fillTeam(sandbox.world, 70)
  await startBatch(app, '分组标签')
  const all = screen.getByRole('checkbox', { name: '全选' })
  await expect(all).toBeEnabled()
  sandbox.control('failNext', { path: '/team/patient/list', message: '服务繁忙' })
  await all.click()
  await app.expectToast('服务繁忙')
  await expect(all).not.toBeChecked()
  await all.click()
  await expect(screen).toContainText(/已选择\s*70\s*人/)
  await tap(screen, '添加分组')
  await screen.getByRole('checkbox', { name: '安宁疗护' }).click()
  await tap(screen, '加入分组')
  await app.expectToast('操作成功')
  expect(
    managedIn(sandbox.world).filter((row) => row.groupIds.includes(groupId('palliative', TEAM.main))),
  ).toHaveLength(70)
})

test('a second choice of patients for a plan adds to the first', async ({ app, screen }) => {
  await app.open(`/pages/management-plan/add-patient?planId=${PLAN.unused}`, { storage })
  for (const name of ['夏青黛', '石决明']) {
    await tap(screen, '添加患者')
    await tickPatients(app, name)
    await tap(screen, '确认')
  }
  for (const name of ['夏青黛', '石决明']) await expect(button(screen, `移除${name}`)).toBeVisible()
})

test('a text may be written to a team that one leads, whatever team is chosen', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/message/batch?type=Text', { storage: { teamId: TEAM.joined } })
  await screen.getByRole('textbox').fill('请按时复查')
  await tap(screen, /发送给谁/)
  await screen.getByRole('option', { name: '乳腺肿瘤随访组' }).click()
  await screen.getByRole('checkbox', { name: '白玉竹' }).click()
  await tap(screen, '确认')
  await tap(screen, '发送')
  await answer(app, '发送')
  await app.expectToast('发送成功')
  expect(receivers(sandbox, '请按时复查')).toEqual([PATIENT.breast])
})

test('a warning is offered to the other patients of its own team', async ({ app, screen }) => {
  await app.open(`/pages/patient/warning/index?patientId=${PATIENT.lung}`, { storage })
  await tap(screen, '添加预警')
  await tap(screen, '添加患者')
  await expect(button(screen, /肿瘤全程管理组/)).toBeDisabled()
  await screen.getByRole('searchbox').fill('林半夏')
  await expect(screen.getByText('暂无数据')).toBeVisible()
  await tickPatients(app, '石决明')
})

test('a picker starts with the filter of the patients tab, and leaves it alone', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/list', { storage })
  await tap(screen, /^分组/)
  await screen.getByRole('checkbox', { name: '术后随访' }).click()
  await tap(screen, '确认')
  await tap(screen, '全部患者')
  await screen.getByRole('option', { name: '我主管的' }).click()
  await expect
    .poll(() => sandbox.received('/team/patient/list').at(-1)?.query)
    .toMatchObject({ isMeSupervisor: true })
  const count = await screen.getByText(/^共\d+名患者$/).textContent()
  await tap(screen, /批量\s*管理/)
  await tapLast(screen, '群发消息')
  await tap(screen, /^图文/)
  await tap(screen, /发送给谁/)
  await expect(screen.getByText(count?.replace('名患者', '条数据') ?? '')).toBeVisible()
  for (let page = 0; page < 3; page++) await app.back()
  await app.expectRoute('pages/patient/list')
  await expect(screen.getByText(count ?? '')).toBeVisible()

  const name = (await screen.getByRole('article').first().getAttribute('aria-label')) ?? ''
  await screen.getByRole('searchbox').fill(name)
  await screen.getByRole('searchbox').press('Enter')
  await expect(screen.getByText('共1名患者')).toBeVisible()
  await tap(screen, /批量\s*管理/)
  await tapLast(screen, '分组标签')
  await expect(screen.getByRole('article')).toContainText(name)
  await tap(screen, '清除')
  await expect(screen.getByRole('article').nth(1)).toBeVisible()
})
