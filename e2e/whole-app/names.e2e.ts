import { issuedCopiesOf } from '../../sandbox/plans/progress'
import { PATIENT, patientsIn } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { TEAM } from '../../sandbox/seed/teams'
import { userOf } from '../../sandbox/seed/users'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import type { App } from '../support/app'
import { answer, button, pickFromMenu, tap } from '../support/buttons'
import { openChat } from '../support/chat'
import { expect, test } from '../support/journey'

const storage = { teamId: TEAM.main }

/** Three 王秀英: 石决明 is 67, 杜远志 63 and 林半夏 58. */
function nameAlike({ world }: Sandbox) {
  for (const id of [PATIENT.stomach, PATIENT.bowel, PATIENT.lung])
    Object.assign(requireRow(patientsIn(world), id), { name: '王秀英', sex: 'Woman' })
}

/** Ticks the namesake whose row contains this text. */
async function tickOne({ screen }: App, text: string) {
  await screen.getByRole('searchbox').fill('王秀英')
  await screen.getByRole('searchbox').press('Enter')
  await expect(screen.getByRole('article')).toHaveCount(3)
  await screen.getByRole('article').filter({ hasText: text }).getByRole('checkbox').click()
}

test('a question about one of three patients of one name says which one', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  nameAlike(sandbox)
  await app.open('/pages/patient/message/batch?type=Text', { storage })
  await screen.getByRole('textbox').fill('请暂停服药')
  await tap(screen, /发送给谁/)
  await tickOne(app, '63岁')
  await tap(screen, '确认')
  await tap(screen, '发送')
  await expect(page.getByRole('dialog')).toContainText('王秀英（63岁）')
  await answer(app, '发送')
  await app.expectToast('发送成功')
  expect(sandbox.received('/im-message/batch-send')[0]?.imMessageBatchList).toEqual([
    { teamId: TEAM.main, patientId: PATIENT.bowel },
  ])

  await app.visit('/pages/patient/warning/patients?handler=plan')
  await tickOne(app, '58岁')
  await tap(screen, '下一步')
  await expect(screen.getByRole('dialog', { name: '确认管理计划' })).toContainText('王秀英（58岁）')
  await tap(screen, /选择管理计划/)
  await screen.getByRole('option', { name: /肺癌靶向治疗/ }).click()
  await tap(screen, /跟进医生/)
  await screen.getByRole('option', { name: '林知远' }).click()
  await tap(screen, '确定')
  await app.expectToast(/^王秀英（58岁）已在执行该管理计划/m)

  await app.open('/pages/patient/warning/patients?handler=group', { storage })
  await tickOne(app, '63岁')
  await tap(screen, '添加分组')
  await expect(screen.getByText('王秀英（63岁）')).toBeVisible()
})

test('among the patients of a plan, the age says whom the doctor takes out', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  nameAlike(sandbox)
  await app.open(`/pages/management-plan/patient-list?planId=${PLAN.chemo}`, { storage })
  await pickFromMenu(screen, '更多操作', '删除')
  await screen.locator('.patient', { hasText: '63岁' }).getByRole('checkbox').click()
  await tap(screen, '下一步')
  await expect(page.getByRole('dialog')).toContainText('王秀英（63岁）')
  await answer(app, '删除')
  await app.expectToast('删除成功！')
  const left = issuedCopiesOf(sandbox.world, PLAN.chemo).map(({ patientId }) => patientId)
  expect(left).toContain(PATIENT.stomach)
  expect(left).not.toContain(PATIENT.bowel)
})

/** 苏婉清 of 肿瘤内科 has a namesake in her team, who is in 放疗科. */
function nameColleaguesAlike({ world }: Sandbox) {
  Object.assign(userOf(world, 'colleague-5').physician ?? {}, { name: '苏婉清', departmentName: '放疗科' })
}

test('of two colleagues of one name, the one who was meant supervises', async ({ app, screen, sandbox }) => {
  nameColleaguesAlike(sandbox)
  await app.open('/pages/team/user-list', { storage })
  await tap(screen, '设置主管医生')
  for (const department of ['肿瘤内科', '放疗科'])
    await screen.getByRole('checkbox', { name: new RegExp(`苏婉清.*${department}`) }).click()
  await tap(screen, '保存')
  await tap(screen, '仅对后续加入团队的患者生效')
  await app.expectRoute('pages/team/user-list')
  await expect(screen.getByText('林知远、苏婉清（放疗科')).toBeVisible()
  const [update] = sandbox.received('/team/supervisorSetting/update')
  expect(update?.supervisorUserIds).toEqual(['doctor', 'colleague-5'])
})

test('of two colleagues of one name, note, patient and plan reach the one who was meant', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  nameColleaguesAlike(sandbox)
  await openChat(app, sandbox)
  const box = screen.getByLabel('消息内容')
  await box.pressSequentially('@')
  await expect(button(screen, /苏婉清（肿瘤内科/)).toBeVisible()
  await tap(screen, /苏婉清（放疗科/)
  await expect(box).toHaveValue(/^@苏婉清\s*$/)
  await box.pressSequentially('请看片子')
  await tap(screen, '发送')
  await expect
    .poll(() => sandbox.received('/im-message/send').at(-1))
    .toMatchObject({ receiveUserId: ['colleague-5'], msgType: 'Transfer' })

  await tap(screen, '变更')
  await screen.getByRole('checkbox', { name: '林知远' }).click()
  await screen.getByRole('checkbox', { name: '苏婉清（放疗科' }).click()
  await tap(screen, '确定')
  await expect(page.getByRole('dialog').last()).toContainText(/苏婉清（放疗科，.+）只能用模板回复患者/)
  await answer(app, '确定')
  await expect(screen.getByText('当前主管医生：苏婉清（放疗科')).toBeVisible()
  expect(sandbox.received('/im/supervisorSetting/update')[0]?.supervisorUserIds).toEqual(['colleague-5'])

  await app.visit(`/pages/management-plan/add-patient?planId=${PLAN.unused}`)
  await tap(screen, /跟进医生/)
  await screen.getByRole('option', { name: '苏婉清（放疗科' }).click()
  await expect(button(screen, /跟进医生/)).toContainText('苏婉清（放疗科')
  await tap(screen, '添加患者')
  await screen.getByRole('checkbox', { name: '夏青黛' }).click()
  await tap(screen, '确认')
  await tap(screen, '确定')
  await app.expectToast('发放成功')
  const [issued] = sandbox.received('/management-plan/patient/bind')
  expect(issued?.bindManagementPlanModel.physicianUserId).toBe('colleague-5')
})
