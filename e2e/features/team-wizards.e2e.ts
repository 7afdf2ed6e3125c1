import dayjs from 'dayjs'
import { dateText } from '../../sandbox/seed/dates'
import { teamPatientsIn } from '../../sandbox/seed/patients'
import { memberId, memberOf, membersOf, supervisorIdsOf, TEAM, teamsIn } from '../../sandbox/seed/teams'
import { physicianOf } from '../../sandbox/seed/users'
import { requireRow } from '../../sandbox/serve'
import { addMember } from '../../sandbox/teams/members'
import type { App } from '../support/app'
import { answer, button, tap } from '../support/buttons'
import { tickDoctor } from '../support/fields'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { openOnTop } from '../support/openOnTop'
import { turnToNewYear } from '../support/wheels'

const rowOf = (app: App, name: string) => app.screen.getByRole('listitem').filter({ hasText: name })

async function goToStep({ screen }: App, name: string) {
  await tap(screen, name)
  await expect(screen.locator('[aria-current=step]')).toContainText(name)
}

async function openTeam(app: App, name: string, step?: string) {
  await tap(app.screen, new RegExp(`^${name}`))
  await expect(app.screen.getByRole('heading', { level: 1 })).toHaveText(name)
  if (step) await goToStep(app, step)
}

async function pick({ screen }: App, name: string) {
  await screen.getByRole('radio', { name }).click()
  await tap(screen, '完成')
}

async function save(app: App) {
  await tap(app.screen, '保存')
  await app.expectRoute('pages/team/create-team-success')
}

test('a paid care group is created through the wizard and shows all of it again @main-road', async ({
  app,
  screen,
}) => {
  await app.open('/pages/team/list', { as: 'teamless' })
  await tap(screen, '立即创建')
  await screen.getByLabel('团队名称').fill('胃癌A&B组50%')
  await tap(screen, '开始设置团队信息')

  await tap(screen, '收费')
  await screen.getByLabel('收费价格').fill('19')
  await tap(screen, '下一步')
  await app.expectToast('服务包价格设置区间20-3000元/月')
  await screen.getByLabel('收费价格').fill('120')
  await tap(screen, '是')
  await tap(screen, '按时间')
  await tap(screen, /限免时间/)
  await pick(app, '3个月(90天)')
  await tap(screen, '下一步')

  await screen.getByLabel('设置欢迎语').fill('欢迎加入')
  await screen.getByLabel('回复时效').fill('4')
  await tap(screen, '不提醒')
  await pick(app, '短信通知')
  await tap(screen, '下一步')

  await tap(screen, '添加成员')
  await tickDoctor(app.screen, '陈景行')
  await tickDoctor(app.screen, '顾南星')
  await tap(screen, '添加')
  await tap(rowOf(app, '顾南星'), /团队头衔/)
  await pick(app, '临床医生')
  await tap(screen, '保存')
  await app.expectToast('请选择医助')
  await tap(screen, '暂无团队医助')
  await screen.getByRole('radio', { name: '选择成员兼医生助理' }).click()
  await screen.getByRole('radio', { name: '陈景行' }).click()
  await tap(screen, '保存')
  await tap(screen.getByRole('group', { name: '默认主管医生' }), '孟独行')
  await screen.getByRole('checkbox', { name: '顾南星' }).click()
  await tap(screen, '保存')
  await app.expectRoute('pages/team/create-team')

  async function expectEverything() {
    await expect(screen.getByLabel('收费价格')).toHaveValue('120')
    await expect(screen.getByRole('button', { name: '限免时间 90天' })).toBeVisible()
    await goToStep(app, '团队管理')
    await expect(screen.getByLabel('设置欢迎语')).toHaveValue('欢迎加入')
    await expect(screen.getByLabel('回复时效')).toHaveValue('4')
    await expect(screen.getByRole('button', { name: '短信通知' })).toBeVisible()
    await goToStep(app, '成员设置')
    await expect(screen.getByRole('listitem')).toContainText([/陈景行.*2\s*项权限/, /顾南星.*临床医生/])
    await expect(screen.getByRole('group', { name: '选择医助' })).toContainText('陈景行')
    await expect(screen.getByRole('group', { name: '默认主管医生' })).toContainText('孟独行、顾南星')
  }

  await goToStep(app, '收费情况')
  await expectEverything()
  await save(app)
  await expect(screen.getByRole('heading')).toHaveText(['胃癌A&B组50%', '团队创建完成'])
  await app.back()
  await openTeam(app, '胃癌A&B组50%')
  await expectEverything()
})

test('saving in the last step leads back to the step with the wrong entry', async ({ app, screen }) => {
  await app.open(`/pages/team/create-team?teamId=${TEAM.paid}&step=2`)
  await screen.getByLabel('回复时效').fill('1-2')
  await goToStep(app, '收费情况')
  await goToStep(app, '成员设置')
  await tap(screen, '保存')
  await app.expectToast('回复时效请只填一个数字')
  await expect(screen.getByLabel('回复时效')).toBeFocused()
})

test('a doctor has one paid team, however late the others are known', async ({ app, screen, sandbox }) => {
  await interrupt(sandbox, '/team/list', () => app.open(`/pages/team/create-team?teamId=${TEAM.main}`))
  await tap(screen, '收费')
  sandbox.control('release', {})
  await app.expectToast('现阶段仅支持设置一个收费团队')
  await expect(screen.getByLabel('收费价格')).toBeHidden()
})

test('a member who has lost the right can no longer edit the team', async ({ app, screen, sandbox }) => {
  memberOf(sandbox.world, TEAM.main, 'member')?.permissions.push('UpdateTeamUser')
  await app.open('/pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '成员设置')
  await tap(rowOf(app, '苏婉清'), /团队管理权限/)
  await screen.getByRole('switch', { name: '团队管理' }).click()
  await tap(screen, '确定')
  await save(app)

  await app.open('/pages/team/list', { as: 'member' })
  await screen.getByRole('tab', { name: '我加入的' }).click()
  await openTeam(app, '肿瘤全程管理组')
  await expect(screen.getByLabel('团队名称')).toBeDisabled()
  await expect(screen.getByRole('button', { name: '返回上一步' })).toBeDisabled()
  await goToStep(app, '成员设置')
  await tap(screen, '何小满')
  await app.expectToast('您还没有操作权限，请联系领衔医生')
  await expect(screen.getByRole('button', { name: '保存' })).toBeDisabled()
  await tap(screen, '关闭')
  await app.expectRoute('pages/team/list')
})

test('whoever loses the right while editing a team is asked before the edits are dropped', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const member = memberOf(sandbox.world, TEAM.main, 'member')
  member?.permissions.push('UpdateTeamUser')
  await app.open('/pages/team/list', { as: 'member' })
  await app.visit(`/pages/team/create-team?teamId=${TEAM.main}&step=2`)
  await screen.getByLabel('团队简介').fill('每周三随访')
  member?.permissions.splice(0)
  await tap(screen, '下一步')
  await expect(button(screen, '保存')).toBeDisabled()
  await tap(screen, '关闭')
  await expect(page.getByRole('dialog')).toContainText('是否放弃当前操作？')
})

test('a deleted member stays deleted, and nobody turns up in another team', async ({
  app,
  screen,
  sandbox,
}) => {
  const userIds = (teamId: string) => membersOf(sandbox.world, teamId).map(({ userId }) => userId)
  const paidBefore = userIds(TEAM.paid)
  await app.open('/pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '成员设置')

  await tap(screen, '删除何小满')
  await answer(app, '变更医助')
  await expect(screen.getByRole('radio', { name: '何小满' })).toBeChecked()
  await screen.getByRole('radio', { name: '韩立秋' }).click()
  await tap(screen, '保存')
  await tap(screen, '删除何小满')
  await answer(app, '确定')
  await tap(screen, '删除苏婉清')
  await answer(app, '确定')
  await goToStep(app, '团队管理')
  await goToStep(app, '成员设置')
  await save(app)
  expect(userIds(TEAM.main)).toEqual(['doctor', 'colleague-5'])
  expect(sandbox.received('/team/updateTeamFull')).toMatchObject([{ supervisorUserIds: ['doctor'] }])

  await app.back()
  await openTeam(app, '乳腺肿瘤随访组', '成员设置')
  await save(app)
  expect(userIds(TEAM.paid)).toEqual(paidBefore)
})

test('a member who was added by mistake leaves again, though the reply to that save was lost', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const userIds = () => membersOf(sandbox.world, TEAM.main).map(({ userId }) => userId)
  const before = userIds()
  await app.open(`/pages/team/create-team?teamId=${TEAM.main}&step=3`)
  await tap(screen, '添加成员')
  await tickDoctor(screen, '陆云帆')
  await tap(screen, '添加')
  await loseReply(page, '/team/updateTeamFull', () =>
    sandbox.control('holdNext', { path: '/team/getTeamFull' }),
  )
  await tap(screen, '保存')
  await app.expectToast('可能')
  expect(userIds()).toHaveLength(before.length + 1)
  await tap(screen, '删除陆云帆')
  await answer(app, '确定')
  sandbox.control('release')
  await save(app)
  expect(userIds()).toEqual(before)
})

test('a member who may supervise patients is removed after a warning', async ({ app, screen, sandbox }) => {
  const question = app.page.getByRole('dialog').last()
  async function expectQuestion(name: string, text: string) {
    await tap(screen, `删除${name}`)
    await expect(question).toContainText(text)
    await answer(app, '取消')
  }
  await app.open(`/pages/team/create-team?teamId=${TEAM.main}&step=3`)
  await tap(screen, '添加成员')
  await tickDoctor(screen, '陆云帆')
  await tap(screen, '添加')
  // 韩立秋 is no default supervisor, but may have been given patients in their chats.
  await expectQuestion('韩立秋', '若删除该成员，由他单独主管的患者将暂无医生负责')
  await expectQuestion('陆云帆', '确定删除此成员？')

  // A member who was removed by mistake and added again is a supervisor again, on the screen and on the server.
  await tap(screen, '删除苏婉清')
  await answer(app, '确定')
  await expect(screen.getByRole('group', { name: '默认主管医生' })).not.toContainText('苏婉清')
  await tap(screen, '添加成员')
  await tickDoctor(screen, '苏婉清')
  await tap(screen, '添加')
  await expect(screen.getByRole('group', { name: '默认主管医生' })).toContainText('林知远、苏婉清')
  await save(app)
  expect(supervisorIdsOf(sandbox.world, TEAM.main)).toEqual(['doctor', 'member'])

  Object.assign(memberOf(sandbox.world, TEAM.mdt, 'colleague-2') ?? {}, { receptionAmountYuan: undefined })
  const { name } = physicianOf(sandbox.world, 'colleague-2') ?? {}
  await app.open(`/pages/team/create-team-mdt?teamId=${TEAM.mdt}&step=2`)
  await expectQuestion(name ?? '', '确定删除此成员？')
})

test('an introduction that was written at length elsewhere stops no step until it is changed', async ({
  app,
  screen,
  sandbox,
}) => {
  // The clinic's own editor allows ten times as many characters as the wizard.
  const specialty = '肿瘤内科、胸外科与放疗科联合出诊。'.repeat(8)
  requireRow(teamsIn(sandbox.world), TEAM.mdt).specialty = specialty
  await app.open(`/pages/team/create-team-mdt?teamId=${TEAM.mdt}`)
  await screen.getByLabel('擅长领域').fill('疑难肺癌')
  await goToStep(app, '成员设置')
  await goToStep(app, '团队基本信息')
  await screen.getByLabel('团队简介').fill(`${specialty}周一出诊。`)
  await tap(screen, '下一步')
  await app.expectToast(/团队简介超出\d+个字/)
})

test('a stored welcome message that is too long for the wizard stops no step', async ({ app, sandbox }) => {
  // Its own page allows three times as many characters as the wizard.
  const message = '夜间如有发热或出血，请立即到急诊。'.repeat(8)
  requireRow(teamsIn(sandbox.world), TEAM.main).welcomeConfigObj = { message, pictureUrls: [] }
  await app.open(`/pages/team/create-team?teamId=${TEAM.main}&step=2`)
  await goToStep(app, '成员设置')
})

/** Adds a time to an MDT clinic: today from eight to nine. */
async function addEveryMorningOfToday({ screen }: App) {
  const editor = screen.getByRole('dialog', { name: '设置团队接诊时间' })
  await expect(editor).toBeHidden()
  await tap(screen, '设置接诊时间')
  await editor.getByRole('tab', { name: '固定接诊时间' }).click()
  for (const field of [/选择开始日期/, /选择结束日期/]) {
    await tap(editor, field)
    await tap(screen, '完成')
    await expect(screen.getByRole('dialog', { name: '选择日期' })).toBeHidden()
  }
  for (const day of '日一二三四五六') await tap(editor, `周${day}`)
  await tap(editor, /单次接诊时间：/)
  await tap(screen, '完成')
  await tap(editor, '保存')
}

test('an MDT clinic gets an amount and reception times, and a conflict is refused @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/team/create-team-mdt?teamId=${TEAM.mdtJoined}&step=3`, { as: 'colleague-9' })
  await screen.getByLabel('我的接诊金额').fill('2001')
  await tap(screen, '保存')
  await app.expectToast('接诊金额不能超过2000元')
  await screen.getByLabel('我的接诊金额').fill('450')
  await expect(screen.getByText('1050.00元')).toBeVisible()

  const editor = screen.getByRole('dialog', { name: '设置团队接诊时间' })
  await tap(screen, '设置接诊时间')
  // In the last hour of a year the wheels start with the next one, and offer no time in the past.
  if (dayjs().add(1, 'hour').isSame(dayjs(), 'year')) {
    await turnToNewYear(editor)
    await tap(editor, '保存')
    await app.expectToast('所选时间不能小于当前时间')
  }
  await tap(editor, `${new Date().getFullYear() + 1}年`)
  await expect(editor.locator('.van-picker-column__item--selected').first()).toHaveText(
    `${new Date().getFullYear() + 1}年`,
  )
  await tap(editor, '保存')
  await expect(screen.getByRole('button', { name: /时间1 单次接诊时间/ })).toBeVisible()

  await addEveryMorningOfToday(app)
  await addEveryMorningOfToday(app)
  await expect(page.getByText('与时间2冲突，请重新选择')).toBeVisible()
  await answer(app, '我知道了')
  await tap(editor, '关闭')
  await expect(editor).toBeHidden()
  // The clinic's price changes meanwhile. That is no conflict, since the reception times stay the same.
  Object.assign(memberOf(sandbox.world, TEAM.mdtJoined, 'colleague-7') ?? {}, { receptionAmountYuan: 250 })
  await save(app)

  expect(sandbox.received('/team/updateTeamFull')).toMatchObject([{ receptionAmount: 45_000 }])
  expect(
    requireRow(teamsIn(sandbox.world), TEAM.mdtJoined).serviceProduct?.receptionTimeSetting,
  ).toMatchObject([
    { receptionTimeType: 'StartTime', startDate: expect.stringMatching(/ 00:00:00$/) },
    { repeatConfig: [7, 1, 2, 3, 4, 5, 6], startTime: '08:00', endTime: '09:00' },
  ])
})

test('a reception time whose reply was lost is not mistaken for a colleague’s change', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/team/create-team-mdt?teamId=${TEAM.mdt}&step=3`)
  await addEveryMorningOfToday(app)
  await expect(button(screen, '删除时间3')).toBeVisible()
  await expect(screen.getByRole('dialog')).toHaveCount(0)
  await loseReply(page, '/team/updateTeamFull')
  await tap(screen, '保存')
  await app.expectToast('可能')
  await save(app)
  expect(requireRow(teamsIn(sandbox.world), TEAM.mdt).serviceProduct?.receptionTimeSetting).toHaveLength(3)
})

test('a price that got no answer is not mixed with the one from another phone', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const price = screen.getByLabel('我的接诊金额')
  await app.open(`/pages/team/create-team-mdt?teamId=${TEAM.mdt}&step=3`)
  await price.fill('800')
  await loseReply(page, '/team/updateTeamFull')
  await tap(screen, '保存')
  await app.expectToast('可能')
  await tap(screen, '关闭')
  await expect(page.getByRole('dialog')).toContainText('刚才的修改可能已提交成功')
  await screen.getByRole('radio', { name: '否，继续编辑团队' }).click()
  const seat = memberOf(sandbox.world, TEAM.mdt, 'doctor')
  Object.assign(seat ?? {}, { receptionAmountYuan: 350 })
  await tap(screen, '保存')
  await expect(page.getByRole('dialog')).toContainText(/接诊金额刚刚在别处被改过.*350元.*800元/)
  await answer(app, '换成我的')
  await app.expectRoute('pages/team/create-team-success')
  expect(seat?.receptionAmountYuan).toBe(800)
})

test('two people who each add a reception time keep both, unless they clash; others only read them', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const clinic = requireRow(teamsIn(sandbox.world), TEAM.mdt)
  const times = () => clinic.serviceProduct?.receptionTimeSetting ?? []
  const [weekly, single] = times()
  await app.open(`/pages/team/create-team-mdt?teamId=${TEAM.mdt}&step=3`)
  await addEveryMorningOfToday(app)
  await expect(button(screen, '删除时间3')).toBeVisible()
  // A colleague adds a reception time at half past eight.
  const theirs = {
    receptionTimeType: 'StartTime' as const,
    startDate: `${dateText()} 00:00:00`,
    startTime: '08:30',
  }
  clinic.serviceProduct = { receptionTimeSetting: [...times(), theirs] }
  await expect(screen.getByRole('dialog')).toHaveCount(0)
  await tap(screen, '保存')
  await expect(page.getByText('冲突，请重新选择')).toBeVisible()
  await answer(app, '我知道了')
  theirs.startTime = '11:00'
  await save(app)
  expect(times()).toMatchObject([weekly, single, theirs, { startTime: '08:00', endTime: '09:00' }])

  requireRow(teamsIn(sandbox.world), TEAM.mdtJoined).serviceProduct = clinic.serviceProduct
  await app.visit(`/pages/team/create-team-mdt?teamId=${TEAM.mdtJoined}&step=3`)
  await expect(screen.getByText(/时间3/)).toBeVisible()
  await expect(screen.getByRole('button', { name: /时间/ })).toHaveCount(0)
})

test('a failed load or save leaves the team as it was and the draft in place', async ({
  app,
  screen,
  sandbox,
}) => {
  const stored = requireRow(teamsIn(sandbox.world), TEAM.main)
  await app.open('/pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '团队管理')
  await screen.getByLabel('团队名称').fill('新名字')

  sandbox.control('failNext', { path: '/team/getTeamFull', message: '加载失败' })
  await goToStep(app, '成员设置')
  await app.expectToast('加载失败')
  sandbox.control('failNext', { path: '/team/updateTeamFull', message: '服务繁忙' })
  await tap(screen, '保存')
  await app.expectToast('服务繁忙')
  expect(stored.teamName).toBe('肿瘤全程管理组')
  expect((await app.stored('create-team'))?.[TEAM.main]?.team.teamName).toBe('新名字')

  await tap(screen, '关闭')
  await screen.getByRole('radio', { name: '是', exact: true }).click()
  await openTeam(app, '肿瘤全程管理组')
})

test('the list sets the default team, and an empty team can be deleted', async ({ app, screen, sandbox }) => {
  await app.open('/pages/team/list')
  await tap(screen, '展开')
  await openTeam(app, '新药观察组')
  await tap(screen, '删除团队')
  await answer(app, '确定')
  await app.expectRoute('pages/team/list')
  await expect(screen.getByText('新药观察组')).toBeHidden()

  await tap(screen, '设置默认团队')
  await expect(screen.getByRole('radio', { name: '肿瘤全程管理组(默认)' })).toBeChecked()
  await screen.getByRole('radio', { name: '消化道肿瘤管理组' }).click()
  await tap(screen, '确定')
  await expect(screen.locator('[aria-current=true]')).toContainText('消化道肿瘤管理组')
  expect(memberOf(sandbox.world, TEAM.digestive, 'doctor')?.isDefault).toBe(true)
})

test('a late save leaves alone what was changed meanwhile, in this team and in another', async ({
  app,
  screen,
  sandbox,
}) => {
  const saves = () => sandbox.received('/team/updateTeamFull')
  await app.open('/pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '成员设置')
  await interrupt(sandbox, '/team/updateTeamFull', () => tap(screen, '保存'))
  await screen.getByRole('button', { name: '删除韩立秋' }).dispatchEvent('click')
  await answer(app, '确定')
  sandbox.control('release', {})
  await app.expectToast('保存成功')
  await app.expectRoute('pages/team/create-team')

  await interrupt(sandbox, '/team/updateTeamFull', () => tap(screen, '保存'))
  expect(JSON.stringify(saves()[1])).not.toContain('colleague-5')
  await app.visit(`/pages/team/create-team?teamId=${TEAM.digestive}&step=2`)
  await screen.getByLabel('团队简介').fill('每周三随访')
  sandbox.control('release', {})
  await expect
    .poll(async () => (await app.stored('create-team'))?.[TEAM.digestive]?.team.specialty)
    .toBe('每周三随访')
  await app.expectRoute('pages/team/create-team')
})

test('a team can be saved before its last step has loaded', async ({ app, screen, sandbox }) => {
  await app.open('/pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '团队管理')
  await screen.getByLabel('团队简介').fill('每周三随访')
  await interrupt(sandbox, '/team/getTeamFull', () => goToStep(app, '成员设置'))
  await interrupt(sandbox, '/team/updateTeamFull', () => tap(screen, '保存'))
  const loaded = app.page.waitForResponse('**/team/getTeamFull')
  sandbox.control('release', { path: '/team/getTeamFull' })
  await (await loaded).finished()
  sandbox.control('release', {})
  await app.expectRoute('pages/team/create-team-success')
})

test("a half-edited team outlives another team's wizard that a link opens above it", async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '团队管理')
  await screen.getByLabel('团队简介').fill('每周三随访')
  await app.visit(`/pages/team/create-team?teamId=${TEAM.paid}&step=3`)
  await expect(screen.getByRole('heading', { level: 1 })).toHaveText('乳腺肿瘤随访组')
  const assistant = screen.getByRole('group', { name: '选择医助' })
  await tap(assistant, '平台医助')
  await screen.getByRole('radio', { name: '选择成员兼医生助理' }).click()
  await screen.getByRole('radio', { name: '宋予安' }).click()
  await tap(screen, '保存')
  await expect(assistant).toContainText('宋予安')
  await app.back()
  await screen.getByRole('radio', { name: '是', exact: true }).click()
  await goToStep(app, '成员设置')
  await expect(assistant).toContainText('何小满')
  await save(app)
  expect(sandbox.received('/team/updateTeamFull')).toMatchObject([
    { teamId: TEAM.main, specialty: '每周三随访' },
  ])
})

test('a half-edited team is there again after the app has ended, but not once it was given up', async ({
  app,
  screen,
  sandbox,
}) => {
  const intro = screen.getByLabel('团队简介')
  await app.open('/pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '团队管理')
  await intro.fill('每周三随访')
  await app.restart()
  addMember(sandbox.world, TEAM.main, { userId: 'colleague-7' })
  await app.visit('/pages/team/list')
  await openTeam(app, '消化道肿瘤管理组', '团队管理')
  await intro.fill('每月一次')
  await tap(screen, '关闭')
  await screen.getByRole('radio', { name: '是', exact: true }).click()
  await app.expectRoute('pages/team/list')

  await openTeam(app, '肿瘤全程管理组', '团队管理')
  await expect(intro).toHaveValue('每周三随访')
  await goToStep(app, '成员设置')
  await expect(rowOf(app, '江望舒')).toBeVisible()

  await tap(screen, '关闭')
  await screen.getByRole('radio', { name: '是', exact: true }).click()
  await app.expectRoute('pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '团队管理')
  await expect(intro).toHaveValue(/^为肺癌/)
})

test("an assistant who was saved without an answer is not taken for a colleague's change", async ({
  app,
  screen,
}) => {
  await app.open('/pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '成员设置')
  await screen.getByRole('group', { name: '选择医助' }).getByRole('button', { name: '何小满' }).click()
  await screen.getByRole('radio', { name: '韩立秋' }).click()
  await tap(screen, '保存')
  await app.expectRoute('pages/team/create-team')
  await loseReply(app.page, '/team/updateTeamFull')
  await tap(screen, '保存')
  await app.expectToast('网络不稳定，可能已提交成功')
  await app.restart()
  await app.visit('/pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '成员设置')
  await save(app)
})

test('the rights that a lead gives the assistant hold exactly', async ({ app, screen }) => {
  await app.open('/pages/team/list')
  await openTeam(app, '肿瘤全程管理组', '成员设置')
  const rights = () => screen.getByRole('switch', { checked: true })

  await tap(screen.getByRole('group', { name: '选择医助' }), '何小满')
  await screen.getByRole('radio', { name: '选择平台提供的医生助理' }).click()
  await screen.getByRole('radio', { name: '医助', exact: true }).click()
  await tap(screen, '保存')
  await app.back()
  await app.expectRoute('pages/team/assistant')
  await tap(screen, /权限设置/)
  await screen.getByRole('switch', { name: '邀请患者' }).click()
  await tap(screen, '确定')
  await tap(screen, '保存')
  await save(app)

  await app.back()
  await openTeam(app, '肿瘤全程管理组', '成员设置')
  await tap(screen.getByRole('group', { name: '选择医助' }), /平台/)
  await tap(screen, /权限设置/)
  await expect(rights()).toHaveAccessibleName('邀请患者')
})

test('outside a wizard the member pages save at once', async ({ app, screen, sandbox }) => {
  const seat = (userId: string) => memberOf(sandbox.world, TEAM.main, userId)
  await app.open(`/pages/team/add-team-user?id=${TEAM.main}`, {
    storage: { teamId: TEAM.main, teamPermission: ['AddPatient'] },
  })
  await tickDoctor(app.screen, '陆云帆')
  await tap(screen, '添加')
  await app.expectToast('邀请成功')
  await expect(screen.getByText('已选择医生：0位')).toBeVisible()
  expect(seat('colleague-3')).toBeDefined()

  seat('member')?.permissions.splice(0)
  await openOnTop(
    app.page,
    'pages/team/team-user-permission',
    `/pages/team/team-user-permission?teamUserId=${memberId('member', TEAM.main)}&source=member`,
  )
  await screen.getByRole('switch', { name: '自定义回复' }).click()
  await tap(screen, '保存')
  await app.expectToast('设置成功')
  expect(seat('member')?.permissions).toEqual(['CustomReply'])

  await openOnTop(
    app.page,
    'pages/team/assistant',
    `/pages/team/assistant?id=${memberId('nurse', TEAM.main)}`,
  )
  await screen.getByRole('radio', { name: '选择平台提供的医生助理' }).click()
  await screen.getByRole('radio', { name: '领衔专家' }).click()
  await tap(screen, '保存')
  await answer(app, '去设置')
  await screen.getByRole('checkbox', { name: '全选' }).first().click()
  await tap(screen, '确定')
  await expect(screen.getByText('6项权限')).toBeVisible()
  await tap(screen, '保存')
  await app.expectToast('更新成功')
  await app.expectRoute('pages/team/team-user-permission')
  expect(seat('nurse')?.role).toEqual(['Doctor'])
  await expect.poll(() => app.tracked('doc_set_manager_assistant')).toMatchObject([{ type: 2 }])

  await openOnTop(app.page, 'pages/team/doctor', `/pages/team/doctor?teamId=${TEAM.main}`)
  await screen.getByRole('radio', { name: '选择特定成员担任主管医生' }).click()
  await tap(screen, '保存')
  await expect(app.page.getByRole('dialog')).toContainText('保存后，团队将不指定主管医生。即将变更')
  await answer(app, '我再想想')
  await screen.getByRole('radio', { name: '选择特定成员担任主管医生' }).click()
  await screen.getByRole('checkbox', { name: '苏婉清' }).click()
  await tap(screen, '保存')
  await expect(app.page.getByRole('dialog')).toContainText(
    /^即将变更.*是否修改所有患者的主管医生？若仅对后续/,
  )
  await tap(screen, '变更团队内所有患者的主管医生')
  await app.expectToast('保存成功')
  const patients = teamPatientsIn(sandbox.world).filter(({ teamId }) => teamId === TEAM.main)
  expect(new Set(patients.flatMap((row) => row.supervisorUserIds))).toEqual(new Set(['member']))
})

test('back during the save of rights closes the page as soon as they are saved', async ({
  app,
  screen,
  sandbox,
}) => {
  const path = '/team/user/permissions/update'
  await app.open('/pages/team/user-list', { storage: { teamId: TEAM.main } })
  await openOnTop(
    app.page,
    'pages/team/team-user-permission',
    `/pages/team/team-user-permission?teamUserId=${memberId('member', TEAM.main)}&source=member`,
  )
  await screen.getByRole('switch', { name: '自定义回复' }).click()
  await interrupt(sandbox, path, () => tap(screen, '保存'))
  await app.back()
  await expect(app.page.getByText('正在保存..')).toBeVisible()
  sandbox.control('release')
  await app.expectRoute('pages/team/user-list')
  expect(sandbox.received(path)).toHaveLength(1)
})

test('the older form edits a team, but not its kind', async ({ app, screen, sandbox }) => {
  await app.open('/pages/team/list')
  await app.visit(`/pages/team/edit?id=${TEAM.digestive}`)
  await tap(screen, '我的诊室')
  await app.expectToast('团队类型不可更改')
  await screen.getByLabel('团队名称').fill('胃肠肿瘤组')
  await tap(screen, '保存')
  await expect(screen.getByRole('button', { name: /^胃肠肿瘤组/ })).toBeVisible()
  expect(requireRow(teamsIn(sandbox.world), TEAM.digestive).teamType).toBe('PatientManager')
})
