import { patientsIn } from '../../sandbox/seed/patients'
import { membersIn, membersOf, TEAM, teamsIn } from '../../sandbox/seed/teams'
import { FILED, userOf } from '../../sandbox/seed/users'
import { answer, button, tap } from '../support/buttons'
import { tickDoctor } from '../support/fields'
import { expect, test } from '../support/journey'
import { openOnTop } from '../support/openOnTop'

test('a nurse creates one team, is added to another, and finds both @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/team/list', { as: 'teamlessNurse' })
  await tap(screen, '创建')
  await screen.getByLabel('团队名称').fill('造口护理组')
  await tap(screen, '开始设置团队信息')
  await app.expectRoute('pages/team/create-team')
  await tap(screen, '关闭')
  await screen.getByRole('radio', { name: '是', exact: true }).click()
  await tap(screen, /^造口护理组.*编辑/)
  await expect(screen.locator('[aria-current=step]')).toContainText('收费情况')

  await app.open(`/pages/team/add-team-user?id=${TEAM.main}&teamType=PatientManager`)
  await tickDoctor(screen, '叶单宁')
  await tap(screen, '添加')
  await app.expectToast('邀请成功')
  expect(membersOf(sandbox.world, TEAM.main).map(({ userId }) => userId)).toContain('teamlessNurse')

  await app.open('/pages/team/list', { as: 'teamlessNurse' })
  await expect(button(screen, /^造口护理组.*编辑/)).toBeVisible()
  await expect(button(screen, /^肿瘤全程管理组.*查看/)).toBeVisible()
})

test('a nurse in a new care group can admit its first patient and chat at once', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/physician/business-card', { as: 'teamless' })
  await expect(screen).toContainText('患者扫码后暂不能报到')
  await app.visit('/pages/management-plan/list')
  await tap(screen, '立即创建')
  await screen.getByLabel('团队名称').fill('康复随访组')
  await tap(screen, '开始设置团队信息')
  await app.expectRoute('pages/team/create-team')
  const teamId = teamsIn(sandbox.world).find(({ teamName }) => teamName === '康复随访组')?.id
  await app.open(`/pages/team/add-team-user?id=${teamId}&teamType=PatientManager`, { as: 'teamless' })
  await tickDoctor(screen, '叶单宁')
  await tap(screen, '添加')
  await app.expectToast('邀请成功')

  sandbox.control('patientChecksIn', { name: '钟紫草', doctor: 'teamless' })
  await app.open('/pages/patient/request-list', { as: 'teamlessNurse' })
  await screen.getByRole('checkbox', { name: '钟紫草' }).click()
  await tap(screen, '同意，下一步')
  await tap(screen, /管理团队/)
  await screen.getByRole('option', { name: /康复随访组/ }).click()
  await tap(screen, '确认通过')
  await expect(screen.getByRole('checkbox', { name: '钟紫草' })).toBeHidden()
  const patient = patientsIn(sandbox.world).find(({ name }) => name === '钟紫草')?.id
  await app.open(`/pages/inquiry/index?team_id=${teamId}&patient_id=${patient}`, {
    as: 'teamlessNurse',
    storage: { 'search_im_step1-guide': 'true' },
  })
  await screen.getByLabel('消息内容').fill('您好，今天就可以出院')
  await tap(screen, '发送')
  await expect.poll(() => sandbox.received('/im-message/send')).toHaveLength(1)

  await app.open('/pages/message/index', { as: 'teamlessNurse' })
  await expect(screen).toContainText('您好，今天就可以出院')
})

test('a nurse who may admit nobody is told so, and not that there is no team', async ({
  app,
  screen,
  sandbox,
}) => {
  for (const seat of membersIn(sandbox.world)) if (seat.userId === 'nurse') seat.permissions = []
  await app.open('/pages/patient/request-list', { as: 'nurse' })
  await screen.getByRole('checkbox', { name: '金樱子' }).click()
  await tap(screen, '同意，下一步')
  await tap(screen, /管理团队/)
  await expect(screen.getByRole('dialog', { name: '选择团队' })).toContainText(
    '您还没有操作权限，请联系领衔医生',
  )
})

test('a nurse with teams is told that receiving patients is for doctors', async ({ app, screen, page }) => {
  const expectNotice = async () => {
    await expect(page.getByRole('dialog')).toContainText('接诊和订单仅对医生开放')
    await answer(app, '知道了')
  }
  await app.open('/pages/home', { as: 'nurse' })
  for (const entry of ['个人问诊', 'MDT问诊', '随访服务包']) {
    await tap(screen, entry)
    await expectNotice()
  }
  await expect(button(screen, '立即开通')).toHaveCount(0)
  await app.open('/pages/user', { as: 'nurse' })
  for (const entry of ['订单列表', '接诊设置']) {
    await tap(screen, entry)
    await expectNotice()
  }
  // The page that shows a new team doesn't lead there either.
  await openOnTop(
    app.page,
    'pages/team/create-team-success',
    '/pages/team/create-team-success?chargeType=Charge',
  )
  await expect(button(screen, '返回首页')).toBeVisible()
  await expect(button(screen, '去设置')).toHaveCount(0)
  await app.visit('/pages/user/onlineReceive?current=2')
  await expect(screen).toContainText('接诊和订单仅对医生开放')
  await expect(button(screen, '立即签署')).toHaveCount(0)
})

test('a nurse with 备案 gets from the home to the reception settings', async ({ app, screen, sandbox }) => {
  Object.assign(userOf(sandbox.world, 'nurse').physician ?? {}, FILED)
  await app.open('/pages/home', { as: 'nurse' })
  await tap(screen, '立即开通')
  await expect(button(screen, '立即签署')).toBeVisible()
})
