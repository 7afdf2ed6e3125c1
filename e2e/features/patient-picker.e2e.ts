import { PLAN } from '../../sandbox/seed/plans'
import { TEAM } from '../../sandbox/seed/teams'
import type { App } from '../support/app'
import { button, tapLast } from '../support/buttons'
import { fillTeam } from '../support/crowd'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'

const PICKER = '/pages/patient/warning/patients'
const LIST = '/team/patient/list'
const storage = { teamId: TEAM.main }

async function startBatch(app: App, action: string) {
  await app.open('/pages/patient/list', { storage })
  await tapLast(app.screen, /批量\s*管理/)
  await tapLast(app.screen, action)
  await app.expectRoute('pages/patient/warning/patients')
}

test('a plan is issued with the plans and doctors of the team picked @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await startBatch(app, '管理计划')
  // A group that was chosen for one team does not hide the patients of the next team.
  await tapLast(app.screen, '分组')
  await screen.getByRole('checkbox', { name: '化疗中' }).click()
  await tapLast(screen.getByRole('dialog'), '确认')
  await tapLast(app.screen, /肿瘤全程管理组/)
  await screen.getByRole('option', { name: '乳腺肿瘤随访组' }).click()
  await screen.getByRole('checkbox', { name: '王银杏' }).click()
  await tapLast(app.screen, '下一步')
  await tapLast(app.screen, /选择管理计划/)
  await screen.getByRole('option', { name: '乳腺癌术后随访计划' }).click()
  await tapLast(app.screen, /跟进医生/)
  await screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
  await tapLast(app.screen, '确定')
  await app.expectToast('已向患者成功发放管理计划')
  await app.expectRoute('pages/patient/list')

  const issued = { managementPlanId: PLAN.breast, teamId: TEAM.paid }
  expect(sandbox.received('/management-plan/patient/bind')).toMatchObject([
    { bindManagementPlanModel: issued },
  ])
  for (const path of ['/management-plan/list', '/team/user/list'] as const)
    expect(sandbox.received(path).at(-1)?.query?.teamId).toBe(TEAM.paid)
})

test('picked patients go on to the change of team', async ({ app, screen }) => {
  await startBatch(app, '更换团队')
  await screen.getByRole('checkbox', { name: '石决明' }).click()
  await tapLast(app.screen, '下一步')
  await tapLast(app.screen, /^消化道肿瘤管理组/)
  await app.expectRoute('pages/patient/manage/team/confirm')
  await expect(screen.getByRole('article')).toHaveText([/石决明/])
})

test('a search finds patients of any state, and a tap opens one', async ({ app, screen, sandbox }) => {
  await app.open(`${PICKER}?handler=search`, { storage })
  await screen.getByRole('searchbox').fill('林半夏')
  await expect(screen.getByRole('article')).toHaveCount(1)
  await expect(screen.getByRole('checkbox')).toHaveCount(0)
  expect(sandbox.received(LIST).at(-1)?.query).toMatchObject({
    isDeath: null,
    statusList: ['Bind', 'Transfer', 'UnBind'],
  })
  await screen.getByText('林半夏').click()
  await app.expectRoute('pages/patient/detail')
})

test('no patient is asked for in a team where the right is missing', async ({ app, screen, sandbox }) => {
  await app.open(`${PICKER}?handler=plan&teamPermissionList=MaintainManagementPlan`, {
    as: 'member',
    storage,
  })
  await expect(screen.getByRole('button', { name: '选择团队' })).toHaveAttribute('aria-expanded', 'true')
  await expect(screen.getByRole('option', { name: /肿瘤全程管理组/ })).toBeHidden()
  expect(sandbox.received(LIST)).toEqual([])
})

test('nobody is ticked whom the text in the search box does not find', async ({ app, screen, sandbox }) => {
  await app.open(`${PICKER}?handler=group`, { storage })
  const search = screen.getByRole('searchbox')
  const all = screen.getByRole('checkbox', { name: '全选' })
  await search.fill('肺癌')
  await expect(screen.getByRole('article').first()).toContainText('肺癌')
  await interrupt(sandbox, LIST, () => search.fill('胃癌'))
  await expect(screen.getByRole('article')).toHaveCount(0)
  await expect(all).toBeDisabled()
  sandbox.control('release', {})
  await all.click()
  await expect(button(screen, '已选择1人')).toBeVisible()
})

test('“全选” ticks no more patients than the opening page can take', async ({ app, screen, sandbox }) => {
  fillTeam(sandbox.world, 210)
  await app.open(`${PICKER}?handler=batch`, { storage })
  const all = screen.getByRole('checkbox', { name: '全选' })
  await all.click()
  await app.expectToast('最多选择200个')
  await expect(button(screen, '已选择200人')).toBeVisible()
  await all.click()
  await expect(button(screen, '已选择0人')).toBeVisible()
})

test('whoever may not send to patients is told so', async ({ app, screen }) => {
  await app.open('/pages/patient/warning/patients_select?handler=batch&teamPermissionList=CustomReply', {
    as: 'member',
  })
  await expect(screen.getByText('您还没有操作权限，请联系领衔医生')).toBeVisible()
})
