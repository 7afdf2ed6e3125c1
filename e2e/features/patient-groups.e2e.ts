import type { Locator } from '@playwright/test'
import { groupId, groupsIn } from '../../sandbox/seed/patientGroups'
import { PATIENT, teamPatientId, teamPatientOf } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { removeRows } from '../../sandbox/world'
import { backgroundBriefly, type App } from '../support/app'
import { answer, button } from '../support/buttons'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { openOnTop } from '../support/openOnTop'

const storage = { teamId: TEAM.main }
const ID = teamPatientId(PATIENT.bowel, TEAM.main)
const GROUP_EDITOR = 'pages/patient/manage/group/updateGroup'
const TAG_EDITOR = 'pages/patient/manage/tag/updateTag'
const SETTING = `source=setting&patientId=${PATIENT.bowel}&teamPatientId=${ID}`

async function name(screen: Locator, text: string) {
  await screen.getByRole('textbox', { name: '名称' }).fill(text)
  await button(screen.getByRole('dialog'), '确定').click()
}

async function back(app: App, to: Parameters<App['expectRoute']>[0]) {
  await app.back()
  await app.expectRoute(to)
}

test('a group that a colleague has just renamed gets another name only after a question', async ({
  app,
  page,
  sandbox,
}) => {
  const { screen } = app
  await app.open('/pages/patient/manage/group/index', { storage })
  await screen.getByRole('searchbox').fill('疗护')
  await expect(screen.getByRole('group')).toHaveCount(1)
  const row = screen.getByRole('group', { name: '安宁疗护' })
  await button(row, '更多操作').click()
  await button(row, '编辑').click()
  const group = groupsIn(sandbox.world).find(({ id }) => id === groupId('palliative', TEAM.main))!
  group.name = '居家安宁'
  await name(screen, '舒缓治疗')
  await expect(page.getByRole('dialog').last()).toContainText('居家安宁')
  await answer(app, '换成我的')
  await app.expectToast('修改成功')
  expect(group.name).toBe('舒缓治疗')
})

test('a group is made, renamed, pinned, given, filtered by and deleted', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  async function act(group: string, action: string) {
    const row = screen.getByRole('group', { name: group })
    await button(row, '更多操作').click()
    await button(row, action).click()
  }
  await app.open('/pages/patient/list', { storage })
  await openOnTop(
    app.page,
    'pages/patient/manage/group/group',
    `/pages/patient/manage/group/group?${SETTING}`,
  )
  await button(screen, '分组管理').click()
  await button(screen, '新增分组').click()
  await name(screen, '')
  await app.expectToast('分组名称不能为空')
  await name(screen, '化疗中')
  await app.expectToast('名称已存在')
  await name(screen, '二线')
  await act('二线', '编辑')
  await name(screen, '二线治疗')
  await act('安宁疗护', '置顶')
  await expect(screen.getByRole('group').first()).toHaveAccessibleName('安宁疗护')

  await back(app, 'pages/patient/manage/group/group')
  await expect(screen.getByRole('checkbox', { name: '化疗中' })).toBeChecked()
  await screen.getByRole('checkbox', { name: '二线治疗' }).click()
  await button(screen, '确定').click()
  await button(screen, '分组(0)').click()
  await screen.getByRole('checkbox', { name: '二线治疗' }).click()
  await button(screen, '确认').click()
  await expect(screen.getByRole('article')).toHaveText([/杜远志.*化疗中｜二线治疗/])

  await app.visit('/pages/patient/manage/group/index')
  await act('二线治疗', '删除')
  await button(page.getByRole('dialog'), '确定').click()
  await expect(screen.getByRole('group', { name: '二线治疗' })).toHaveCount(0)
  expect(groupsIn(sandbox.world).map((group) => group.name)).not.toContain('二线治疗')
})

test("a team's first group can be created on the page where a patient's groups are chosen", async ({
  app,
  screen,
  sandbox,
}) => {
  removeRows(groupsIn(sandbox.world), ({ teamId }) => teamId === TEAM.main)
  await app.open(`/pages/patient/manage/group/group?${SETTING}`, { storage })
  await expect(screen).toContainText('暂无分组')
  await button(screen, '新增分组').click()
  await name(screen, '化疗中')
  await expect(screen.getByRole('checkbox', { name: '化疗中' })).toBeVisible()
})

test('a tag is made, renamed, pinned, given, filtered by and deleted', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  async function act(tag: RegExp, action: string) {
    await button(screen, tag).click({ delay: 500 })
    await screen.getByRole('menuitem', { name: action }).click()
  }
  await app.open('/pages/patient/list', { storage })
  await openOnTop(app.page, 'pages/patient/manage/tag/tag', `/pages/patient/manage/tag/tag?${SETTING}`)
  await button(screen, '标签管理').click()
  await button(screen, '新增标签').click()
  await name(screen, '贫血')
  await act(/贫血/, '编辑')
  await name(screen, '轻度贫血')
  await act(/轻度贫血/, '置顶')
  await expect(screen.getByRole('img', { name: '已置顶' })).toBeVisible()

  await back(app, 'pages/patient/manage/tag/tag')
  await button(screen, /轻度贫血/).click()
  await button(screen, '外地患者').click()
  // The tag of a study is given only after a question.
  await button(screen, '肺癌真实世界研究').click()
  await button(screen, '确定').click()
  await expect(page.getByRole('dialog')).toContainText(
    '是否确认将 杜远志（63岁） 纳入 肺癌真实世界研究 项目？',
  )
  await answer(app, '我再想想')
  await button(screen, '肺癌真实世界研究').click()
  await button(screen, '确定').click()
  await button(screen, '标签(0)').click()
  await button(screen, /轻度贫血/).click()
  await button(screen, '确认').click()
  await expect(screen.getByRole('article')).toHaveText([/杜远志.*轻度贫血/])
  // The tag of an ended project can't be chosen, and stays as it was.
  const { groupIds } = teamPatientOf(sandbox.world, TEAM.main, PATIENT.bowel) ?? {}
  expect(groupIds).toContain(groupId('endedStudy', TEAM.main))
  expect(groupIds).not.toContain(groupId('remote', TEAM.main))

  await app.visit('/pages/patient/manage/tag/index')
  await act(/轻度贫血/, '删除')
  await button(page.getByRole('dialog'), '确定').click()
  await expect(button(screen, /轻度贫血/)).toHaveCount(0)
})

for (const [where, address] of [
  ['tag page', `/pages/patient/manage/tag/tag?${SETTING}`],
  ['older tag page', `/${TAG_EDITOR}?teamPatientIds=["${ID}"]&from=detail&patientId=${PATIENT.bowel}&back=1`],
] as const)
  test(`on the ${where}, a tag that a colleague has just given stays, though the list of tags still loads`, async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    const held = () => teamPatientOf(sandbox.world, TEAM.main, PATIENT.bowel)?.groupIds
    await app.open(address, { storage })
    await expect(button(screen, '糖尿病')).toBeVisible()
    held()?.push(groupId('diabetes', TEAM.main))
    await interrupt(sandbox, '/team/patient/group/list', () => backgroundBriefly(page))
    await button(screen, '高血压').click()
    await button(screen, '确定').click()
    await app.expectToast('操作成功')
    const both = [groupId('diabetes', TEAM.main), groupId('hypertension', TEAM.main)]
    expect(held()).toEqual(expect.arrayContaining(both))
  })

test('the tag editor picks known names and creates a typed one on "完成"', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/list', { storage })
  const editTags = () => openOnTop(app.page, TAG_EDITOR, `/${TAG_EDITOR}?type=patient&title=添加标签`)
  await editTags()
  const field = screen.getByLabel('搜索或新增标签')
  for (let turn = 0; turn < 2; turn++) {
    await field.fill('营养饮食')
    await field.press('Enter')
  }
  await app.expectToast('标签已存在')
  await field.fill('运动(康复')
  await button(screen, '完成').click()
  await app.expectRoute('pages/patient/list')
  expect(sandbox.received('/category/add')).toMatchObject([{ model: { name: '运动(康复' } }])

  await editTags()
  await expect(screen.getByRole('button', { name: /^移除/ })).toHaveText(['营养饮食', '运动(康复'])
})

test('the older group pages ask for the right to change groups', async ({ app, screen }) => {
  await app.open('/pages/patient/list', { as: 'member', storage })
  await app.visit('/pages/patient/group-list')
  for (const name of ['新增分组', '编辑', '删除']) {
    await button(screen, name).first().click()
    await app.expectToast('您还没有操作权限，请联系领衔医生')
    await expect(app.page.getByRole('dialog')).toHaveCount(0)
  }

  await app.open(`/pages/patient/update-group?patientId=${PATIENT.bowel}`, { as: 'member', storage })
  await button(screen, '选择分组').click()
  await button(screen.getByRole('dialog'), '添加').click()
  await app.expectToast('您还没有操作权限，请联系领衔医生')
})

test('the older group pages, opened by a link, take the default team', async ({ app, screen, sandbox }) => {
  await app.open(`/pages/patient/update-group?patientId=${PATIENT.bowel}`)
  await button(screen, '选择分组').click()
  await screen.getByRole('dialog').getByRole('button', { name: '安宁疗护' }).click()
  await app.expectToast('添加成功')
  await expect.poll(() => app.stored(`form-groups-${PATIENT.bowel}-${TEAM.main}`)).toBeTruthy()
  await app.page.reload()
  await button(screen, '移除安宁疗护').waitFor()
  await button(screen, '完成').click()
  await app.expectToast('更新成功')
  expect(teamPatientOf(sandbox.world, TEAM.main, PATIENT.bowel)?.groupIds).toContain(
    groupId('palliative', TEAM.main),
  )

  await app.open('/pages/patient/group-list')
  await expect(screen.getByRole('group', { name: '安宁疗护' })).toBeVisible()
  const asked = sandbox.received('/team/patient/group/list').map(({ query }) => query?.teamId)
  expect(new Set(asked)).toEqual(new Set([TEAM.main]))
})

test('adding patients keeps those preselected on pages that were never loaded', async ({ app, screen }) => {
  const earlier = { id: 'far-down', patientId: 'patient-20' }
  await app.open('/pages/patient/list', { storage: { ...storage, selectPatientList: [earlier] } })
  await app.visit('/pages/patient/add')
  await button(screen, '分组').click()
  await screen.getByRole('checkbox', { name: '化疗中', exact: true }).click()
  await button(screen, '确认').click()
  await expect(screen.getByRole('article').filter({ hasNotText: '化疗中' })).toHaveCount(0)
  await screen.getByRole('checkbox', { name: '杜远志' }).click()
  await button(screen, '确定').click()
  await app.expectRoute('pages/patient/list')
  expect(await app.stored('selectPatientList')).toMatchObject([earlier, { id: ID }])
})

test('a group that was ticked by mistake is taken back, though the reply to its save was lost', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const held = () => teamPatientOf(sandbox.world, TEAM.main, PATIENT.bowel)?.groupIds
  const [mistaken, right] = [groupId('palliative', TEAM.main), groupId('immuno', TEAM.main)]
  await app.open('/pages/patient/list', { storage })
  await openOnTop(page, 'pages/patient/manage/group/group', `/pages/patient/manage/group/group?${SETTING}`)
  await screen.getByRole('checkbox', { name: '安宁疗护' }).click()
  await loseReply(page, '/team/patient/group-update', () =>
    sandbox.control('dropNext', { path: '/patient/get' }),
  )
  await button(screen, '确定').click()
  await app.expectToast('可能')
  expect(held()).toContain(mistaken)
  await screen.getByRole('checkbox', { name: '安宁疗护' }).click()
  await screen.getByRole('checkbox', { name: '免疫治疗' }).click()
  await button(screen, '确定').click()
  await app.expectToast('操作成功')
  expect(held()).toContain(right)
  expect(held()).not.toContain(mistaken)
})

test("the older pages save a patient's groups and tags", async ({ app, screen, sandbox }) => {
  const held = () => teamPatientOf(sandbox.world, TEAM.main, PATIENT.bowel)?.groupIds
  const ids = `teamPatientIds=${encodeURIComponent(JSON.stringify([ID]))}`
  await app.open('/pages/patient/list', { storage })

  await openOnTop(app.page, GROUP_EDITOR, `/${GROUP_EDITOR}?${ids}&type=add`)
  await screen.getByRole('checkbox', { name: '安宁疗护' }).click()
  await button(screen, '确认加入').click()
  await app.expectRoute('pages/patient/list')
  expect(held()).toContain(groupId('palliative', TEAM.main))

  await openOnTop(app.page, TAG_EDITOR, `/${TAG_EDITOR}?${ids}&from=detail&patientId=${PATIENT.bowel}&back=1`)
  await screen.getByRole('textbox').fill('需家属陪同')
  await screen.getByRole('textbox').press('Enter')
  sandbox.control('failNext', { path: '/team/patient/group/list', message: '服务繁忙', times: 2 })
  await button(screen, '确定').click()
  await app.expectToast('服务繁忙')
  await button(screen, '确定').click()
  await app.expectRoute('pages/patient/list')
  const created = groupsIn(sandbox.world).find((tag) => tag.name === '需家属陪同')?.id
  expect(held()).toContain(created)

  await app.visit(`/pages/patient/update-group?patientId=${PATIENT.bowel}`)
  await button(screen, '移除安宁疗护').click()
  await button(screen, '完成').click()
  await app.expectToast('更新成功')
  expect(held()).not.toContain(groupId('palliative', TEAM.main))
  expect(held()).toContain(created)
})

test('a reload forgets whom the picker had chosen, and the group chooser says so', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/manage/group/group?source=select&type=add', { storage })
  await screen.getByRole('checkbox', { name: '化疗中' }).click()
  await button(screen, '加入分组').click()
  await app.expectToast('请先选择患者')
  expect(sandbox.received('/team/patient/group-update')).toEqual([])
})
