import type { Locator } from '@playwright/test'
import { groupId } from '../../sandbox/seed/patientGroups'
import { PATIENT, teamPatientOf, teamPatientsIn } from '../../sandbox/seed/patients'
import { memberOf, TEAM } from '../../sandbox/seed/teams'
import { button } from '../support/buttons'
import { fillTeam } from '../support/crowd'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { tickPatients } from '../support/patientPicker'

const LIST = '/team/patient/list'
const TAB = '/pages/patient/list'
const storage = { teamId: TEAM.main }

const rowsOf = (screen: Locator) => screen.getByRole('article')
const namesOf = (screen: Locator) => rowsOf(screen).evaluateAll((rows) => rows.map((row) => row.ariaLabel))

/** Scrolls on by a screen. Its rows are drawn in the frame after the scroll, and a busy machine is late with that. */
const scrollOn = (screen: Locator) =>
  screen.locator('main').evaluate(async (list) => {
    list.scrollBy(0, list.clientHeight)
    for (let frame = 0; frame < 2; frame++) await new Promise(requestAnimationFrame)
  })

async function pick(screen: Locator, entry: RegExp, option: string) {
  await button(screen, entry).click()
  await screen.getByRole('option', { name: option }).click()
}

test('starts on the default team, and scrolling loads every page once @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(TAB)
  const managed = teamPatientsIn(sandbox.world).filter(
    (row) => row.teamId === TEAM.main && row.status === 'Bind',
  )
  await expect(screen.getByText(`共${managed.length}名患者`)).toBeVisible()
  await expect(button(screen, '肿瘤全程管理组(默认)')).toBeVisible()
  // Only the rows near the screen are drawn.
  const seen = new Set<string | null>()
  await expect(async () => {
    for (const name of await namesOf(screen)) seen.add(name)
    await scrollOn(screen)
    expect(seen.size).toBe(managed.length)
  }).toPass({ intervals: [50] })
  expect(sandbox.received(LIST).flatMap(({ page = 1 }) => (page > 1 ? page : []))).toEqual([2, 3])

  await button(screen, '回到顶部').click()
  await expect(button(screen, '我的名片')).toBeInViewport()
  await pick(screen, /全部患者/, '我主管的')
  const supervised = managed.filter((row) => row.supervisorUserIds.includes('doctor'))
  await expect(screen.getByText(`共${supervised.length}名患者`)).toBeVisible()
})

test('while all teams are chosen, a patient of two teams is listed with each', async ({ app, screen }) => {
  await app.open(TAB)
  await pick(screen, /肿瘤全程管理组/, '全部团队')
  await screen.getByPlaceholder(/搜索/).fill('叶紫苏')
  await expect(rowsOf(screen)).toHaveCount(2)
  await expect(rowsOf(screen).getByText(/肿瘤全程管理组|乳腺肿瘤随访组/)).toHaveCount(2)
})

test('every filter narrows the list, and together too @main-road', async ({ app, screen, sandbox }) => {
  await app.open(TAB, { storage })
  await pick(screen, /全部疾病/, '肺癌')
  await expect(rowsOf(screen).first()).toContainText('肺癌')
  await expect(rowsOf(screen).filter({ hasNotText: '肺癌' })).toHaveCount(0)

  await button(screen, '分组(0)').click()
  await screen.getByRole('checkbox', { name: '靶向治疗' }).click()
  await button(screen, '确认').click()
  await button(screen, '标签(0)').click()
  await button(screen, '重点关注').click()
  await button(screen, '确认').click()

  await button(screen, '更多筛选(2)').click()
  await button(screen, 'EGFR').click()
  await button(screen, '女').click()
  await screen.getByLabel('最小年龄').fill('58')
  await screen.getByLabel('最长年龄').fill('20')
  await button(screen, '确认').click()
  await expect(screen.getByRole('alert')).toHaveText('最长年龄不能小于最小年龄')
  await screen.getByLabel('最长年龄').fill('58')
  await button(screen, '确认').click()
  await expect.poll(() => namesOf(screen)).toEqual(['林半夏'])
  expect(sandbox.received(LIST).at(-1)?.query).toMatchObject({
    diseases: ['肺癌'],
    patientGroupIds: [groupId('targeted', TEAM.main)],
    patientTagIds: [groupId('watched', TEAM.main)],
    tagGroups: [{ tagIds: ['EGFR'] }, { tagIds: ['Woman'] }, { ageBegin: 58, ageEnd: 58 }],
  })

  // Groups and tags belong to a team, so changing the team clears them. Other filters stay until they are reset.
  await pick(screen, /肿瘤全程管理组/, '乳腺肿瘤随访组')
  await expect(screen.getByText('暂无患者')).toBeVisible()
  await expect(button(screen, '分组(0)')).toBeVisible()
  await expect(screen.getByText('筛选条件：肺癌、更多筛选')).toBeVisible()
  await button(screen, '重置').last().click()
  await pick(screen, /^全部疾病/, '乳腺癌')
  // The text has a space and a full stop, as after dictation.
  await screen.getByRole('searchbox').fill('白 玉竹。')
  await expect.poll(() => namesOf(screen)).toEqual(['白玉竹'])
})

test('bar and drawer show the same diseases, and a stored one applies after a restart', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(TAB, { storage: { ...storage, filterIllnessId: '4' } })
  await expect.poll(() => namesOf(screen)).toEqual(['石决明'])
  await button(screen, /更多筛选/).click()
  await button(screen.getByRole('dialog'), '胃癌').click()
  await button(screen.getByRole('dialog'), '肺癌').click()
  await button(screen, 'EGFR').click()
  await button(screen, '确认').click()
  await expect(rowsOf(screen).first()).toContainText('肺癌')

  // The chosen gene is cleared, since no patient with this disease has it and its drawer doesn't offer it.
  await pick(screen, /^肺癌/, '结直肠癌')
  await expect(screen.getByText('共5名患者')).toBeVisible()
  const asked = () => sandbox.received(LIST).at(-1)?.query
  expect(asked()).toMatchObject({ diseases: ['结直肠癌'], tagGroups: [] })

  await button(screen, /更多筛选/).click()
  await button(screen, '女').click()
  await button(screen, '确认').click()
  await expect.poll(asked).toMatchObject({ tagGroups: [{ tagIds: ['Woman'] }] })
  await expect(screen.getByRole('dialog')).toBeHidden()
  await button(screen, '重置').click()
  await expect.poll(asked).toMatchObject({ diseases: ['结直肠癌'], tagGroups: [] })
  await expect(button(screen, '重置')).toBeHidden()
})

test('a filter by group includes patients who have left the team', async ({ app, screen }) => {
  await app.open(TAB, { storage })
  const count = screen.getByText(/^共\d+名患者$/)
  const managed = await count.textContent()
  const statuses = screen.getByRole('region', { name: '管理状态' })
  const chosen = statuses.locator('[aria-pressed=true]')
  await button(screen, /更多筛选/).click()
  await button(statuses, '已转移').click()
  await button(screen, '关闭').click()
  for (const widened of [true, false]) {
    await button(screen, /^分组/).click()
    if (widened) await screen.getByRole('checkbox', { name: '化疗中' }).click()
    else await button(screen, '重置').click()
    await button(screen, '确认').click()
    await button(screen, /更多筛选/).click()
    await expect(chosen).toHaveText(widened ? ['管理中', '已转移', '已解绑'] : ['管理中', '已转移'])
    if (!widened) await button(statuses, '已转移').click()
    await button(screen, '关闭').click()
  }
  await expect(count).toHaveText(managed ?? '')
  await expect(button(screen, '重置')).toBeHidden()
})

test('ages apply on closing the drawer, and not in the wrong order', async ({ app, screen, sandbox }) => {
  await app.open(TAB, { storage })
  const asked = () => sandbox.received(LIST).at(-1)?.query?.tagGroups
  await button(screen, /更多筛选/).click()
  await screen.getByLabel('最小年龄').fill('60-70')
  await button(screen, '确认').click()
  await expect(screen.getByLabel('最小年龄')).toBeFocused()
  await screen.getByLabel('最小年龄').fill('60')
  await button(screen, '关闭').click()
  await expect.poll(asked).toMatchObject([{ ageBegin: 60 }])
  await button(screen, '更多筛选(2)').click()
  await screen.getByLabel('最长年龄').fill('20')
  await button(screen, '关闭').click()
  await expect.poll(asked).toEqual([])
  await expect(button(screen, '更多筛选(1)')).toBeVisible()
})

test('the drawer keeps its drugs, and takes a range of days by two taps or by one', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(TAB, { storage })
  await button(screen, /更多筛选/).click()
  for (const drug of ['奥希替尼', '阿来替尼']) {
    await button(screen, '请输入关键字搜索药物').click()
    await button(screen, drug).click()
    await button(screen, '确定').click()
    await expect(screen.getByRole('dialog', { name: '选择药物' })).toBeHidden()
  }
  const days = screen.getByRole('region', { name: '绑定时间' }).getByRole('button').first()
  await days.click()
  await button(screen, '上个月').click()
  for (const day of ['3', '12']) await button(screen, day).click()
  await button(screen, '完成').click()
  await expect(days).toHaveText(/-03 ～ .*-12/)
  await days.click()
  await button(screen, '过去一周').click()
  await button(screen, '完成').click()
  await button(screen, '确认').click()
  await expect.poll(() => namesOf(screen)).toEqual([expect.stringContaining('欧阳')])
  expect(sandbox.received(LIST).at(-1)?.query?.tagGroups?.[1]?.tagIds).toEqual(['奥希替尼', '阿来替尼'])
})

test('a slow or failing server leaves no former rows and no endless spinner', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(TAB, { storage })
  await expect(rowsOf(screen)).toHaveCount(10)
  await interrupt(sandbox, LIST, () => pick(screen, /肿瘤全程管理组/, '乳腺肿瘤随访组'))
  await expect(rowsOf(screen)).toHaveCount(0)
  await pick(screen, /乳腺肿瘤随访组/, '消化道肿瘤管理组')
  await expect(rowsOf(screen)).toHaveCount(5)
  const late = app.page.waitForResponse((reply) => reply.url().endsWith(LIST))
  sandbox.control('release', {})
  await late
  await expect(screen.getByText('共5名患者')).toBeVisible()

  sandbox.control('dropNext', { path: LIST })
  await pick(screen, /消化道肿瘤管理组/, '乳腺肿瘤随访组')
  await button(screen, '重新加载').click()
  await expect(rowsOf(screen)).toHaveCount(9)
})

test('two batch actions are refused to a member until the rights are given', async ({
  app,
  screen,
  sandbox,
}) => {
  const batch = async (name: string) => {
    await button(screen, /批量\s*管理/).click()
    await button(screen.getByRole('dialog'), name).click()
  }
  await app.open(TAB, { as: 'member', storage })
  for (const name of ['管理计划', '更换团队']) {
    await batch(name)
    await app.expectToast('您还没有操作权限，请联系领衔医生！')
    await app.expectRoute('pages/patient/list')
  }
  memberOf(sandbox.world, TEAM.main, 'member')?.permissions.push('MaintainManagementPlan')
  await batch('管理计划')
  await app.expectRoute('pages/patient/warning/patients')
})

test('patients picked in another team join a group of that team', async ({ app, screen, sandbox }) => {
  await app.open(TAB, { storage })
  await button(screen, /批量\s*管理/).click()
  await button(screen, '分组标签').click()
  await app.expectRoute('pages/patient/warning/patients')
  await button(screen, '添加分组').click()
  await app.expectToast('请先选择患者')
  await pick(screen, /肿瘤全程管理组/, '乳腺肿瘤随访组')
  await screen.getByRole('checkbox', { name: '白玉竹' }).click()
  await button(screen, '添加分组').click()
  await screen.getByRole('checkbox', { name: '安宁疗护' }).click()
  await button(screen, '加入分组').click()

  await app.expectRoute('pages/patient/list')
  await expect(button(screen, /肿瘤全程管理组/)).toBeVisible()
  expect(teamPatientOf(sandbox.world, TEAM.paid, PATIENT.breast)?.groupIds).toContain(
    groupId('palliative', TEAM.paid),
  )
})

test('the picker for a warning leaves out its patients and adds to them', async ({ app, screen }) => {
  const applied = { id: 'earlier', patientId: PATIENT.lung }
  await app.open(TAB, { storage: { ...storage, excludePatients: [PATIENT.lung], applyPatients: [applied] } })
  await app.visit('/pages/patient/warning/patients?handler=warning')
  for (const name of ['林半夏', '秦苍术']) {
    await screen.getByRole('searchbox').fill(name)
    await expect(screen.getByText('暂无数据')).toBeVisible()
  }
  await tickPatients(app, '杜远志')
  await button(screen, '确定').click()
  await app.expectRoute('pages/patient/list')
  expect(await app.stored('applyPatients')).toMatchObject([applied, { patientId: PATIENT.bowel }])
  await expect.poll(() => app.stored('excludePatients')).toBeUndefined()
})

test('a plan is issued to the patients ticked in the picker', async ({ app, screen, sandbox }) => {
  await app.open(TAB, { storage })
  await app.visit('/pages/patient/warning/patients?handler=plan&teamPermissionList=MaintainManagementPlan')
  await screen.getByRole('checkbox', { name: '夏青黛' }).click()
  await button(screen, '下一步').click()
  await button(screen, /^选择管理计划/).click()
  await screen.getByRole('option').first().click()
  await button(screen, /跟进医生/).click()
  await screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
  await button(screen.getByRole('dialog', { name: '确认管理计划' }), '确定').click()
  await app.expectToast('已向患者成功发放管理计划')
  await app.expectRoute('pages/patient/list')
  expect(sandbox.received('/management-plan/patient/bind')).toMatchObject([
    { bindManagementPlanModel: { patientIds: [PATIENT.newcomer], teamId: TEAM.main } },
  ])
})

test("back from a patient's page, only that row is loaded again", async ({ app, screen, sandbox }) => {
  await app.open(TAB, { storage })
  await expect(button(screen, '肿瘤全程管理组(默认)')).toBeVisible()
  await expect(rowsOf(screen)).toHaveCount(10)
  const row = screen.getByRole('article', { name: (await namesOf(screen))[7] ?? '', exact: true })
  await button(row, '查看详情').click()
  await app.expectRoute('pages/patient/detail')
  const scrolled = () =>
    app.page.locator('[data-route="pages/patient/list"] main').evaluate((main) => main.scrollTop)
  const place = await scrolled()
  const opened = await app.stored('currentPatientId')
  await button(screen, /^分组/).click()
  await screen.getByRole('checkbox', { name: '安宁疗护' }).click()
  await button(screen, '确定').click()
  await app.expectRoute('pages/patient/detail')
  await app.back()

  await app.expectRoute('pages/patient/list')
  await expect(row).toContainText('安宁疗护')
  await expect(row).toBeInViewport()
  expect(await scrolled()).toBe(place)
  // A further page may come at any time.
  const first = sandbox.received(LIST).filter(({ page }) => page === 1)
  expect(first.at(-1)?.query).toHaveProperty('patientId', opened)
})

test('a long list is as long on the return to it, and goes on without gaps', async ({
  app,
  screen,
  sandbox,
}) => {
  fillTeam(sandbox.world, 120)
  await app.open(TAB, { storage })
  const main = screen.locator('main')
  const pages = () => sandbox.received(LIST).map(({ page }) => page)
  await expect(async () => {
    await scrollOn(screen)
    expect(pages()).toContain(9)
  }).toPass({ intervals: [50] })
  const place = () => main.evaluate((list) => list.scrollTop)
  const before = await place()

  await app.visit('/pages/patient/manage/group/index')
  await expect(button(screen, '新增分组')).toBeVisible()
  await app.back()
  await expect.poll(() => pages().at(-1)).toBeLessThan(9)
  expect(await place()).toBeCloseTo(before, -2)

  const seen = new Set<string | null>()
  await main.evaluate((list) => list.scrollTo(0, 0))
  // Until the first rows are drawn, those from further down are read.
  await expect(rowsOf(screen).first()).toBeInViewport()
  await expect(async () => {
    for (const name of await namesOf(screen)) seen.add(name)
    await scrollOn(screen)
    expect(seen.size).toBe(120)
  }).toPass({ intervals: [50] })
})

test("a remark changed through a link also shows in the patient's row of the list", async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(TAB, { storage })
  await button(screen.getByRole('article', { name: '陈广白' }), '查看详情').click()
  await app.expectRoute('pages/patient/detail')
  await app.visit(`/pages/patient/remark?patientId=${PATIENT.newcomer}&teamId=${TEAM.main}&isPermission=true`)
  await screen.getByLabel('患者备注').fill('对青霉素过敏')
  await button(screen, '保存').click()
  await app.expectRoute('pages/patient/detail')
  await app.back()
  await expect(screen.getByRole('article', { name: '夏青黛' })).toContainText('对青霉素过敏')
  expect(sandbox.received(LIST).at(-1)?.query).not.toHaveProperty('patientId')
})

test("a group renamed from one patient's page has its new name in every row", async ({ app, screen }) => {
  await app.open(TAB, { storage })
  const members = rowsOf(screen).filter({ hasText: '靶向治疗' })
  await expect(members).toHaveCount(3)
  await button(screen.getByRole('article', { name: '陈广白' }), '查看详情').click()
  await button(screen, /^分组/).click()
  await button(screen, '分组管理').click()
  const group = screen.getByRole('group', { name: '靶向治疗' })
  await button(group, '更多操作').click()
  await button(group, '编辑').click()
  await screen.getByRole('dialog').getByRole('textbox').fill('靶向用药')
  await button(screen.getByRole('dialog'), '确定').click()
  await app.expectToast('修改成功')
  for (const route of [
    'pages/patient/manage/group/group',
    'pages/patient/detail',
    'pages/patient/list',
  ] as const) {
    await app.back()
    await app.expectRoute(route)
  }
  await expect(rowsOf(screen).filter({ hasText: '靶向用药' })).toHaveCount(3)
  await expect(members).toHaveCount(0)
})

test('whoever was admitted is in the list at the next look, and whoever left the group is not', async ({
  app,
  screen,
}) => {
  const tabBar = screen.getByRole('navigation', { name: '主导航' })
  const muted = JSON.stringify({ [PATIENT.stomach]: Date.now() })
  await app.open(TAB, { storage: { ...storage, isShowTip: 'true', 'QM-not-remind-time': muted } })
  await expect(rowsOf(screen)).toHaveCount(10)
  await button(tabBar, /^主页/).click()
  await button(screen, /查看详情/)
    .first()
    .click()
  await app.expectRoute('pages/patient/detail')
  await app.back()
  await button(tabBar, /^患者/).click()
  await button(screen, /患者报到/).click()
  await screen.getByRole('checkbox', { name: '金樱子' }).click()
  await button(screen, '同意，下一步').click()
  await button(screen, /管理团队/).click()
  await screen.getByRole('option', { name: '肿瘤全程管理组(默认)' }).click()
  await button(screen, '确认通过').click()
  await expect(screen.getByRole('checkbox', { name: '金樱子' })).toBeHidden()
  await app.back()
  await expect(screen.getByRole('article', { name: '金樱子' })).toBeVisible()

  await button(screen, /^分组/).click()
  await screen.getByRole('checkbox', { name: '免疫治疗' }).click()
  await button(screen, '确认').click()
  await expect(rowsOf(screen).filter({ hasNotText: '免疫治疗' })).toHaveCount(0)
  await expect(rowsOf(screen).first()).toBeVisible()
  const count = screen.getByText(/^共\d+名患者$/)
  const before = Number((await count.innerText()).match(/\d+/))
  const member = screen.getByRole('article', { name: '石决明' })
  await button(member, '查看详情').click()
  await button(screen, /^分组/).click()
  await screen.getByRole('checkbox', { name: '免疫治疗' }).click()
  await button(screen, '确定').click()
  await app.expectRoute('pages/patient/detail')
  await app.back()
  await expect(count).toHaveText(`共${before - 1}名患者`)
  await expect(member).toBeHidden()
})
