import type { Locator } from '@playwright/test'
import { PATIENT, patientsIn, teamPatientId, teamPatientOf } from '../../sandbox/seed/patients'
import { TEAM, teamsIn } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { answer, button } from '../support/buttons'
import { openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { openTab, patientPage } from '../support/patientPage'

const storage = { isShowTip: 'true' }
const userPlatform = { dataManageTeamId: TEAM.dataManage, teamPermissionEnumList: ['AddPatient'] }
const moduleTabs = (screen: Locator) => screen.getByRole('navigation', { name: '病历模块' }).getByRole('tab')

test('a changed remark, group and tag show on the page and in the list @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  const REMARK = '二线 & 复查 #2 = 50%'
  const row = screen.getByRole('article', { name: '夏青黛' })
  await app.open('/pages/patient/list', { storage })
  await row.getByText('夏青黛').click()
  await expect(moduleTabs(screen)).toHaveCount(11)

  await screen.getByText('暂无，请点击编辑备注信息').click()
  await screen.getByLabel('患者备注').fill(REMARK)
  sandbox.control('failNext', { path: '/patient/remark-update', message: '服务繁忙' })
  await button(screen, '保存').click()
  await app.expectToast('服务繁忙')
  await app.back()
  await answer(app, '立即保存')
  await app.expectRoute('pages/patient/detail')

  await button(screen, '分组：').click()
  await screen.getByRole('checkbox', { name: '术后随访' }).click()
  await button(screen, '确定').click()
  await button(screen, '标签：').click()
  await button(screen, '外地患者').click()
  await button(screen, '确定').click()
  await app.expectRoute('pages/patient/detail')
  for (const text of [REMARK, '术后随访', '外地患者'])
    await expect(screen.locator('header').last()).toContainText(text)

  sandbox.control('failNext', { path: '/team/patient/list' })
  await button(screen, '备注：').click()
  await expect(button(screen, '保存')).toBeHidden()
  await button(screen, '重新加载').click()
  await expect(screen.getByLabel('患者备注')).toHaveValue(REMARK)
  expect(decodeURIComponent(screen.page().url())).not.toContain(REMARK)
  await button(screen, '返回').click()
  await app.expectRoute('pages/patient/detail')
  await app.back()
  for (const text of [REMARK, '术后随访', '外地患者']) await expect(row).toContainText(text)
})

test('a change of groups goes to the patient on the screen, not to the one of an earlier chat', async ({
  app,
  screen,
  sandbox,
}) => {
  await openChat(app, sandbox, { patient: PATIENT.lung, storage })
  await button(screen, '返回').click()
  const schedule = screen.getByRole('region', { name: '我的日程' })
  await schedule.getByRole('tab', { name: '今日入院' }).click()
  await schedule.getByRole('button', { name: /杜远志/ }).click()

  const own = teamPatientId(PATIENT.bowel, TEAM.main)
  const rowOf = (patientId: string) => JSON.stringify(teamPatientOf(sandbox.world, TEAM.main, patientId))
  const before = rowOf(PATIENT.lung)
  await expect(screen.getByText('肝转移进展，拟换二线方案')).toBeVisible()
  await button(screen, '分组：').click()
  await screen.getByRole('checkbox', { name: '术后随访' }).click()
  await button(screen, '确定').click()
  await expect(screen.locator('header').last()).toContainText(/杜远志.*术后随访/)
  expect(rowOf(PATIENT.lung)).toBe(before)
  await button(screen, '更多').click()
  await screen.getByRole('menuitem', { name: '更换管理团队' }).click()
  expect(await app.stored('teamPatients')).toContain(own)
})

test('a "tavio://" link opens its patient in the doctor’s team, and back leads home', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  await app.open('/pages/home', { storage })
  await page.goto('about:blank')
  const address = `/pages/patient/detail?patientId=${PATIENT.bowel}`
  await page.goto(`/?link=${encodeURIComponent(`tavio://${address}`)}`)
  await expect(screen.locator('header').last()).toContainText(/杜远志.*外地患者/s)
  await expect(screen.getByRole('list', { name: '病程轴' })).toContainText('乙状结肠腺癌')
  const overview = sandbox.received('/patient/medical-record/getPatientOverviewData')
  expect(overview).toMatchObject([{ teamId: TEAM.main }])
  await openTab(screen, '基因检测')
  await button(screen, '提醒患者上传').click()
  await answer(app, '留在本页')
  expect(sandbox.received('/patientMedicalRemindRecord/addBatch')).toMatchObject([{ teamId: TEAM.main }])
  await button(screen, '返回').click()
  await app.expectRoute('pages/home')
})

test('in a deleted team the records can be read, but not the group, tags or remark changed', async ({
  app,
  screen,
  sandbox,
}) => {
  requireRow(teamsIn(sandbox.world), TEAM.main).deleted = true
  await app.open(patientPage(PATIENT.lung), { storage })
  await expect(screen.getByRole('list', { name: '病程轴' })).toContainText('肺腺癌')
  await expect(screen.getByRole('button', { name: /^(分组|标签)：/ })).toHaveCount(0)
  await button(screen, '备注：').click()
  await expect(screen.getByLabel('患者备注')).toBeDisabled()
})

test('who only came for an inquiry has no group, tag or remark to change', async ({ app, screen }) => {
  // This is the address that the home page opens.
  await app.open(`/pages/inquiry/index?team_id=${TEAM.personal}&patient_id=${PATIENT.lung}&source=home`, {
    storage,
  })
  await button(screen, '病历详情').click()
  await expect(screen.getByRole('list', { name: '病程轴' })).toContainText('肺腺癌')
  await expect(screen.getByText('未设置')).toHaveCount(3)
  await expect(screen.getByRole('button', { name: /^(分组|标签|备注)：/ })).toHaveCount(0)
})

test('a patient who has left or died cannot be reminded', async ({ app, screen, sandbox }) => {
  const cases = [
    [PATIENT.transferred, '已转移', '联系患者', 0],
    [PATIENT.unbound, '已解绑', '联系患者', 0],
    [PATIENT.dead, '已死亡', '聊天记录', 1],
  ] as const
  for (const [patientId, mark, footer, menus] of cases) {
    await app.open(patientPage(patientId), { storage })
    await button(screen, '病历概览').click()
    await expect(screen.getByText(mark)).toBeVisible()
    await expect(button(screen, footer)).toBeVisible()
    await expect(button(screen, '更多')).toHaveCount(menus)
    await expect(screen.getByRole('button', { name: /提醒患者上传|提醒记录|^设置/ })).toHaveCount(0)
  }

  await app.open(patientPage(PATIENT.newcomer))
  await button(screen, '提醒患者上传').click()
  await screen.getByRole('checkbox', { name: '治疗' }).click()
  requireRow(patientsIn(sandbox.world), PATIENT.newcomer).isDeath = true
  await button(screen, '发送').click()
  await app.expectToast('患者已去世')
  expect(sandbox.received('/patientMedicalRemindRecord/addBatch')).toEqual([])
})

test('a member without the rights is refused a reminder and offered no team change', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(patientPage(PATIENT.newcomer), { as: 'member' })
  await button(screen, '提醒患者上传').click()
  await app.expectToast('您还没有操作权限，请联系领衔医生')
  await button(screen, '更多').click()
  await expect(screen.getByRole('menuitem')).toHaveText(['在线客服咨询'])
  expect(sandbox.received('/patientMedicalRemindRecord/getGeneralTypeList')).toEqual([])
})

test('an order, a transfer review and a case file each get their own form of the page', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(patientPage(PATIENT.lung, { source: 'order' }), { storage })
  await expect(moduleTabs(screen)).toHaveCount(10)
  await openTab(screen, '检查')
  await expect(screen.getByText('检查项目')).toBeVisible()
  await expect(screen.getByRole('button', { name: /备注|联系患者|自定义预警|提醒患者上传/ })).toHaveCount(0)
  expect(sandbox.received('/patient/medical-record/list')).toEqual([])

  const review = { filter: 'transApply', synchroConfigs: 'ImRecord', showRemark: 'true' }
  await app.open(patientPage(PATIENT.newcomer, review))
  await expect(moduleTabs(screen)).toHaveCount(9)
  await expect(button(screen, '【肿瘤全程管理组】 的聊天记录')).toBeVisible()
  await screen.getByText('未设置').click()
  await expect(screen.getByLabel('患者备注')).toBeDisabled()
  expect(sandbox.received('/patient/medical-record/getPatientOverviewData')).toEqual([
    { patientId: PATIENT.newcomer, teamId: '' },
  ])

  await app.open(patientPage(PATIENT.newcomer, { source: 'case' }))
  await button(screen, '生成病例讨论文件').click()
  await app.expectToast('当前患者暂无病例，可提醒患者及时上传资料')
})

test('the evaluation reminder leads to its tab until it is muted', async ({ app, screen }) => {
  await app.open(patientPage(PATIENT.stomach), { storage })
  await button(screen, '立即评价').click()
  await expect(screen.getByRole('tab', { name: '疗效评价' })).toHaveAttribute('aria-selected', 'true')
  await openTab(screen, '概览')
  await button(screen, '不再提醒').click()
  await button(screen, '更多资料').click()
  await screen.getByRole('tab', { name: '基础档案' }).click()
  await expect(screen.getByText('就诊人父亲')).toBeVisible()
  await app.back()
  await button(screen, '病历概览').click()
  await expect(screen.getByText('展示病历模块')).toBeVisible()
  await expect(screen.getByRole('alertdialog')).toHaveCount(0)
  expect(await app.stored('QM-not-remind-time')).toContain(PATIENT.stomach)
})

test('overview settings apply to the chosen teams, and never before they have loaded', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(patientPage(PATIENT.newcomer))
  await expect(button(screen, '设置')).toBeVisible()
  sandbox.control('failNext', { path: '/team/get' })
  await button(screen, '设置').click()
  await expect(button(screen, '重新加载')).toBeVisible()
  await expect(button(screen, '确定')).toHaveCount(0)
  await button(screen, '重新加载').click()

  await button(screen, '量表').click()
  await screen.getByRole('checkbox', { name: '全选（1/5）' }).click()
  await screen.getByRole('checkbox', { name: '乳腺肿瘤随访组' }).click()
  await expect(screen.getByRole('checkbox', { name: '全选（4/5）' })).not.toBeChecked()
  await button(screen, '确定').click()
  await expect(screen.getByText('展示病历模块：8')).toBeVisible()
  const shown = (teamId: string) =>
    teamsIn(sandbox.world).find(({ id }) => id === teamId)?.generalTypes?.length
  expect([TEAM.main, TEAM.digestive, TEAM.paid].map(shown)).toEqual([8, 8, 9])
})

test('the statistics follow the chosen team and disease', async ({ app, screen, sandbox }) => {
  await app.open('/pages/patient/team-chart')
  await expect(screen.getByRole('img', { name: 'E-PRO气泡图' })).toContainText('乏力')
  await button(screen, '全部疾病').click()
  await screen.getByRole('option', { name: '肺癌', exact: true }).click()
  await expect(screen.getByRole('img', { name: 'OS曲线' })).toBeVisible()
  await button(screen, /^肿瘤全程管理组/).click()
  await screen.getByRole('option', { name: '乳腺肿瘤随访组' }).click()
  await expect
    .poll(() => sandbox.received('/team/charts').at(-1))
    .toEqual({ allTeam: null, teamIds: [TEAM.paid], diseases: ['肺癌'] })
  await expect(screen.getByText(/^暂无.*数据$/)).toHaveCount(3)
  expect(await app.stored('teamId')).not.toBe(TEAM.paid)
})

test('a data manager works in the data-management team', async ({ app, screen, sandbox }) => {
  await app.open(`/pages/dataManage/detail?patientId=${PATIENT.lung}`, {
    as: 'dataManager',
    storage: { ...storage, userPlatform },
  })
  await expect(moduleTabs(screen)).toHaveCount(7)
  await expect(screen.getByRole('list', { name: '病程轴' })).not.toContainText('基因检测')
  await openTab(screen, '原始病历图片')
  await expect(button(screen, '上传病历')).toBeVisible()

  await button(screen, '备注：').click()
  await screen.getByLabel('患者备注').fill('缺出院小结')
  await button(screen, '保存').click()
  await app.expectRoute('pages/dataManage/detail')
  const remarkIn = (teamId: string) => teamPatientOf(sandbox.world, teamId, PATIENT.lung)?.remark
  expect([TEAM.dataManage, TEAM.main].map(remarkIn)).toEqual(['缺出院小结', '皮疹2级，复诊时留意'])
})

test('a data manager switches to a project’s plan, then reads a gene test', async ({ app, screen, page }) => {
  await app.open(`/pages/dataManage/detail?patientId=${PATIENT.longName}&source=patientList`, {
    as: 'dataManager',
    storage: { ...storage, userPlatform },
  })
  await page.getByRole('button', { name: '立即切换' }).click()
  await expect(screen.getByRole('tabpanel')).toContainText('研究数据采集计划')
  await expect(screen.getByText('系统会结合患者随访情况')).toBeVisible()
  await expect(screen.getByRole('tab', { selected: true })).toHaveCount(0)

  await openTab(screen, '基因检测')
  await screen.getByRole('button', { name: '查看详情' }).last().click()
  await app.expectRoute('pages/dataManage/recorddetail/geneDetail')
  await expect(screen).toContainText(/ALK.*阳性/)
  await expect(screen.locator('[data-text]').first()).toBeAttached()
})
