import { memberOf, TEAM, teamsIn } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import { answer, tap, tapLast } from '../support/buttons'
import { pickFromPlusMenu, openChat } from '../support/chat'
import { chooseFiles } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { openOnTop } from '../support/openOnTop'
import { turnToNewYear } from '../support/wheels'

const SETTINGS = '/pages/team/user-list'

test('a care group keeps its typed name while its welcome and members are changed @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(SETTINGS, { storage: { teamId: TEAM.main } })
  await screen.getByLabel('团队名称').fill('肺癌随访组 ')

  await tap(screen, '设置欢迎语')
  await screen.getByRole('textbox', { name: '欢迎语' }).fill('欢迎加入')
  await chooseFiles(page, () => tap(screen, '上传图片'))
  await expect(screen.getByAltText('图片1')).toBeVisible()
  await app.back()
  await answer(app, '保存修改')
  await app.expectRoute('pages/team/user-list')
  await expect.poll(() => app.tracked('doc_edit_team_welcome_save')).toMatchObject([{ type: 3 }])

  await tap(screen, '删除何小满')
  await tap(page.getByRole('dialog'), '我再想想')
  await tap(screen, '删除苏婉清')
  await tap(page.getByRole('dialog'), '确定')
  await expect(screen.getByRole('main')).not.toContainText('苏婉清')
  expect(memberOf(sandbox.world, TEAM.main, 'member')).toBeUndefined()

  sandbox.control('failNext', { path: '/team/update', message: '服务繁忙' })
  await tap(screen, '保存')
  await app.expectToast('服务繁忙')
  await tap(screen, '保存')
  await app.expectToast('更新成功')
  expect(requireRow(teamsIn(sandbox.world), TEAM.main)).toMatchObject({
    teamName: '肺癌随访组',
    welcomeConfigObj: { message: '欢迎加入', pictureUrls: [expect.stringContaining('uploads')] },
  })
})

test('whoever removes the last default 主管医生 is led to set another', async ({ app, screen, sandbox }) => {
  Object.assign(memberOf(sandbox.world, TEAM.main, 'doctor') ?? {}, { isSupervisor: false })
  await app.open(SETTINGS, { storage: { teamId: TEAM.main } })
  for (const [name, route] of [
    ['韩立秋', 'pages/team/user-list'],
    ['苏婉清', 'pages/team/doctor'],
  ] as const) {
    await tap(screen, `删除${name}`)
    await answer(app, '确定')
    await expect(screen.getByRole('button', { name: `删除${name}` })).toBeHidden()
    await app.expectRoute(route)
  }
})

test('whoever goes back during a slow save finds its result on the page below', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  async function goBackDuring(path: string, name: string) {
    await interrupt(sandbox, path, () => tap(screen, name))
    await app.back()
    await expect(page.getByText('正在保存..')).toBeVisible()
    sandbox.control('release')
  }

  await app.open('/pages/team/list', { storage: { teamId: TEAM.main } })
  await app.visit(SETTINGS)
  await screen.getByLabel('团队名称').fill('肺癌随访组')
  await tap(screen, '设置主管医生')
  await screen.getByRole('radio', { name: '选择全部成员共同主管患者' }).click()
  await tap(screen, '保存')
  await goBackDuring('/team/supervisorSetting/update', '变更团队内所有患者的主管医生')
  await expect(screen.getByRole('group', { name: '默认主管医生' })).toContainText('全员')
  await expect(screen.getByLabel('团队名称')).toHaveValue('肺癌随访组')

  await goBackDuring('/team/update', '保存')
  await expect(screen.getByRole('button', { name: /^肺癌随访组/ })).toBeVisible()
})

test('a member without the right only looks', async ({ app, screen }) => {
  await app.open(SETTINGS, { as: 'member', storage: { teamId: TEAM.main } })
  await expect(screen.getByLabel('团队名称')).toBeDisabled()
  await expect(screen.getByRole('button', { name: '保存' })).toBeHidden()
  await tap(screen, '查看详情')
  await app.expectToast('您还没有操作权限，请联系领衔医生')
  await openOnTop(app.page, 'pages/team/welcome', '/pages/team/welcome')
  await expect(screen.getByRole('textbox', { name: '欢迎语' })).not.toBeEditable()
  await expect(screen.getByRole('button', { name: '保存' })).toBeDisabled()
})

test('a personal clinic keeps receiving, within the price cap', async ({ app, screen, sandbox }) => {
  await app.open(SETTINGS, { storage: { teamId: TEAM.personal } })
  await screen.getByRole('switch').click()
  await app.expectToast('暂不支持关闭线上问诊')
  await screen.getByLabel('问诊价格').fill('801')
  await tap(screen, '保存')
  await app.expectToast('个人接诊金额最多可设置800元')
  await screen.getByLabel('问诊价格').fill('0')
  await tap(screen, '保存')
  await app.expectToast('更新成功')
  expect(requireRow(teamsIn(sandbox.world), TEAM.personal)).toMatchObject({
    receiptInquiryAmountYuan: 0,
    receiptInquiry: true,
  })
})

test("an MDT clinic's text and duration are saved; a refused right is not shown as granted", async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(SETTINGS, { storage: { teamId: TEAM.mdt } })
  await tap(screen, /^擅长领域/)
  await screen.getByRole('textbox', { name: '擅长领域' }).fill('50%25 & #1')
  await tap(screen, '完成')
  await tap(screen, '擅长领域 50%25 & #1')
  await expect(screen.getByRole('textbox', { name: '擅长领域' })).toHaveValue('50%25 & #1')
  await app.back()

  await tap(screen, '继续添加团队接诊时间')
  await turnToNewYear(screen.getByRole('dialog'))
  await tap(screen.getByRole('dialog'), '保存')
  await app.expectToast('接诊时间不能小于当前时间')
  await tap(screen, '关闭')
  await tap(screen, /^单次接诊时长/)
  await screen.getByRole('radio', { name: '90分钟' }).click()
  await tap(screen, '完成')

  await tap(screen, /^团队介绍/)
  await app.expectRoute('pages/team/editContent')
  await app.back()
  await expect(screen).toContainText('90分钟')

  sandbox.control('failNext', { path: '/team/user/permissions/update', message: '服务繁忙' })
  await screen.getByRole('switch').first().click()
  await app.expectToast('服务繁忙')
  await expect(screen.getByRole('switch').first()).not.toBeChecked()

  await tap(screen, '保存')
  await app.expectToast('更新成功')
  expect(sandbox.received('/team/update')).toMatchObject([
    {
      model: {
        intro: '50%25 & #1',
        serviceProduct: {
          singleReceptionDuration: 90,
          serviceProductReceptionList: [{ serviceProductEndTime: expect.stringContaining('11:30:00') }],
        },
      },
    },
  ])
})

test('a slot that collides stops the save until it is deleted', async ({ app, screen, sandbox }) => {
  await app.open(SETTINGS, { storage: { teamId: TEAM.mdt } })
  for (let slot = 0; slot < 2; slot += 1) {
    await tap(screen, '继续添加团队接诊时间')
    const sheet = screen.getByRole('dialog')
    await sheet.getByText(`${new Date().getFullYear() + 1}年`).click()
    await tap(sheet, '保存')
    await expect(sheet).toBeHidden()
  }
  await tap(screen, '保存')
  await app.expectToast('接诊时间冲突，请重新选择')
  await tapLast(screen, new RegExp(`^${new Date().getFullYear() + 1}-`))
  await expect(screen.getByRole('dialog')).toContainText(`${new Date().getFullYear()}年`)
  await tap(screen, '关闭')
  await screen.getByRole('button', { name: '删除', exact: true }).last().click()
  await tap(screen, '保存')
  await app.expectToast('更新成功')
  await expect(screen.getByRole('button', { name: '删除', exact: true })).toHaveCount(2)
  expect(sandbox.received('/team/update')).toHaveLength(1)
})

test('without the list of durations a clinic is not saved, nor with one that the list lacks', async ({
  app,
  screen,
  sandbox,
}) => {
  sandbox.control('removeMetaData', { code: 'MdtConfig' })
  await app.open(SETTINGS, { storage: { teamId: TEAM.mdt } })
  await tap(screen, '保存')
  await app.expectToast('暂时无法读取接诊时长，请稍后再试')
  const value = '{"receptionTime":[{"value":45,"text":"45分钟","hour":0.75}]}'
  sandbox.control('setMetaData', { code: 'MdtConfig', value })
  await tap(screen, '保存')
  await app.expectToast('请选择单次接诊时长')
  expect(sandbox.received('/team/update')).toEqual([])
})

test('a doctor without a team creates one on the way of a transfer, also if its reply gets lost', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const ROUTE = 'pages/patient/manage/team/select-receive-team'
  await app.open('/pages/contact', { as: 'teamless' })
  await openOnTop(app.page, ROUTE, `/${ROUTE}`)
  await tap(screen, '立即创建')
  await tap(screen, '孟独行')
  await expect(screen.getByRole('radio', { name: '孟独行' })).toBeChecked()
  await screen.getByRole('radio', { name: '选择平台提供的医生助理' }).click()
  await tap(screen, '保存')
  await app.expectToast('请先选择头衔')
  await screen.getByRole('radio', { name: '领衔专家' }).click()
  await tap(screen, '保存')
  await expect(screen.getByRole('group', { name: '团队医助' })).toContainText('平台医助')
  await loseReply(page, '/team/transferAdd', () => sandbox.control('failNext', { path: '/team/list' }))
  await tap(screen, '保存')
  await app.expectToast('可能已提交成功')
  await tap(screen, '保存')
  await expect(screen.getByRole('button', { name: '孟独行医生的管理小组' })).toBeVisible()
  expect(sandbox.received('/team/transferAdd')).toMatchObject([
    {
      teamUser: {
        assistantDoctorType: 'Platform',
        userId: '',
        extData: { handleUserName: '孟独行', assistantTitleType: 'Expert' },
      },
    },
  ])
})

test("a clinic's page shows seven days and recommends the clinic into the chat", async ({
  app,
  screen,
  sandbox,
}) => {
  const log = await openChat(app, sandbox)
  const rules = requireRow(teamsIn(sandbox.world), TEAM.mdt).serviceProduct?.receptionTimeSetting
  const startDate = rules?.at(-1)?.startDate
  for (const startTime of ['10:10', '10:20', '10:30'])
    rules?.push({ receptionTimeType: 'StartTime', startDate, startTime })
  await pickFromPlusMenu(app, '推荐MDT')
  await tap(screen, '肺癌多学科门诊')
  await expect(screen.getByRole('tab')).toHaveCount(7)
  await tap(screen, '查看全部')
  await expect(screen.getByRole('dialog')).toContainText('10:30')
  await tap(screen, '关闭')
  await tap(screen, '推荐给患者')
  await app.expectToast('发送成功')
  await app.expectRoute('pages/inquiry/index')
  await expect(log.getByRole('article').last()).toContainText('肺癌多学科门诊')
  expect(sandbox.received('/im-message/send')).toHaveLength(1)
  expect(await app.stored('MDT_recommend')).toBeUndefined()
})

test('the rings add up to 100 and follow team, disease and legend @main-road', async ({ app, screen }) => {
  await app.open('/pages/team/patient-stats', { storage: { teamId: TEAM.main } })
  const ring = (title: string) => screen.getByRole('img', { name: title })
  await expect(ring('疾病种类')).toHaveAccessibleName(/肺癌/)
  for (const title of ['疾病种类', '新老比例', '男女比例']) {
    const shares = (await ring(title).getAttribute('aria-label'))?.match(/[\d.]+(?=%)/g) ?? []
    expect(shares.map(Number).reduce((sum, share) => sum + share)).toBeCloseTo(100, 5)
  }
  await ring('男女比例').getByText('男', { exact: true }).click({ force: true })
  await expect(ring('男女比例')).toHaveAccessibleName('男女比例：女 100%')

  await tap(screen, /^肿瘤全程管理组/)
  await screen.getByRole('option', { name: '胸外科术后管理组' }).click()
  await expect(ring('疾病种类')).toHaveAccessibleName('疾病种类：肺癌 100%')

  await tap(screen, '全部疾病')
  await screen.getByRole('option', { name: '肺小结节待查' }).click()
  await screen.getByRole('tab', { name: '患者类型' }).click()
  await expect(screen.getByText('暂无治疗方式', { exact: true })).toBeVisible()
})
