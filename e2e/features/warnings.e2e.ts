import { PATIENT, patientsIn, teamPatientOf } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { SETTING, warningRecordsIn, warningSettingsIn } from '../../sandbox/seed/warnings'
import { requireRow } from '../../sandbox/serve'
import type { Start } from '../support/app'
import { answer, pickFromMenu, tap } from '../support/buttons'
import { expect, test } from '../support/journey'
import { loseReply } from '../support/network'
import { openTab, patientPage } from '../support/patientPage'
import { tickPatients } from '../support/patientPicker'
import { secondPhone } from '../support/phones'

const lead: Start = { storage: { teamId: TEAM.main } }
const LIST = `/pages/patient/warning/index?patientId=${PATIENT.lung}`
const DETAIL = `/pages/patient/warning/view?id=${SETTING.platelets}&patientId=${PATIENT.lung}`

test('a warning is set for several patients, and deleted @main-road', async ({ app, page, screen }) => {
  await app.open(LIST, lead)
  await screen.getByRole('button', { name: '添加预警' }).click()
  await screen.getByRole('button', { name: '预警指标' }).click()
  await app.expectToast('请先选择检查项目')
  await screen.getByRole('button', { name: '检验项目' }).click()
  await screen.getByRole('menuitem', { name: '血常规' }).click()
  await screen.getByRole('button', { name: '预警指标' }).click()
  await screen.getByRole('menuitem', { name: '血红蛋白' }).click()
  await screen.getByLabel('自定义范围下限').fill('0')
  await screen.getByRole('checkbox', { name: '18:00-24:00' }).check()
  await screen.getByRole('checkbox', { name: '电话' }).check()
  await screen.getByRole('button', { name: '添加患者' }).click()
  await tickPatients(app, '杜远志', '石决明')
  await screen.getByRole('button', { name: /^确定/ }).click()
  await screen.getByRole('button', { name: '保存' }).click()

  await screen.getByRole('button', { name: '血红蛋白(Hb) 自定义范围：0-150 g/L' }).click()
  await expect(screen).toContainText(/18:00-24:00\s*提醒方式\s*电话/)
  await expect(screen.getByRole('article')).toHaveCount(2)
  await screen.getByRole('button', { name: '更多' }).click()
  await screen.getByRole('menuitem', { name: '删除' }).click()
  await expect(page.getByRole('dialog')).toContainText(
    '以下患者都将不再使用：林半夏（58岁）、杜远志（63岁）、石决明（67岁）',
  )
  await answer(app, '确定')
  await expect(screen.getByRole('button', { name: '自定义范围' })).toHaveCount(2)
})

test('the indicator of the chart is filled in, and a refused warning loses nothing', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(patientPage(PATIENT.lung), lead)
  await openTab(screen, '检查')
  await tap(screen, '自定义预警')
  await tap(screen, '添加预警')
  await expect(screen.getByRole('button', { name: '检验项目 血常规' })).toBeVisible()
  await expect(screen.getByRole('button', { name: '预警指标 白细胞' })).toBeVisible()
  const lower = screen.getByLabel('自定义范围下限')
  await expect(lower).not.toHaveValue('')
  await lower.fill('350')
  await screen.getByRole('checkbox', { name: '18:00-24:00' }).check()
  await screen.getByRole('checkbox', { name: '短信' }).check()
  await tap(screen, '保存')
  await expect(app.page.getByRole('dialog')).toContainText('下限不高于上限')
  await answer(app, '确定')
  await expect(lower).toHaveValue('350')

  await lower.fill('3.7')
  const membership = teamPatientOf(sandbox.world, TEAM.main, PATIENT.lung)
  Object.assign(membership ?? {}, { status: 'Transfer' })
  await tap(screen, '保存')
  await app.expectToast('患者已离开团队')
  Object.assign(membership ?? {}, { status: 'Bind' })
  await app.page.goBack()
  await answer(app, '保存并离开')
  await app.expectRoute('pages/patient/warning/index')
  await expect(screen).toContainText('3.7-9.5')
})

for (const [what, limit, way] of [
  ['limit', '80', '短信'],
  ['way of telling the doctors', '70', '电话'],
] as const)
  test(`a new warning whose reply was lost can still be given another ${what}`, async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    const path = '/earlyWarningSetting/update'
    const lower = screen.getByLabel('自定义范围下限')
    await app.open(LIST, lead)
    await tap(screen, '添加预警')
    await screen.getByRole('button', { name: '检验项目' }).click()
    await screen.getByRole('menuitem', { name: '血常规' }).click()
    await screen.getByRole('button', { name: '预警指标' }).click()
    await screen.getByRole('menuitem', { name: '血红蛋白' }).click()
    await lower.fill('70')
    await screen.getByRole('checkbox', { name: '18:00-24:00' }).check()
    await screen.getByRole('checkbox', { name: '短信' }).check()
    await loseReply(page, path, () => sandbox.control('failNext', { path: '/earlyWarningSetting/list' }))
    await tap(screen, '保存')
    await app.expectToast('可能已提交成功')
    await lower.fill(limit)
    await screen.getByRole('checkbox', { name: way }).check()
    await tap(screen, '保存')
    await app.expectRoute('pages/patient/warning/index')
    await expect(screen.getByRole('button', { name: /血红蛋白.*自定义范围/ })).toContainText(`${limit}-`)
    expect(sandbox.received(path)).toHaveLength(2)
  })

test('a patient who already has a warning for the indicator gets no second one', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(LIST, lead)
  await tap(screen, '添加预警')
  await screen.getByRole('button', { name: '检验项目' }).click()
  await screen.getByRole('menuitem', { name: '血常规' }).click()
  await screen.getByRole('button', { name: '预警指标' }).click()
  await screen.getByRole('menuitem', { name: '血红蛋白' }).click()
  await screen.getByRole('checkbox', { name: '18:00-24:00' }).check()
  await screen.getByRole('checkbox', { name: '短信' }).check()
  await tap(screen, '添加患者')
  await tickPatients(app, '李苏木', '石决明')
  await tap(screen, /^确定/)
  const [setting] = warningSettingsIn(sandbox.world)
  const indicator = { keyIndicators: '血红蛋白', shortKeyIndicators: 'Hb' }
  if (setting)
    warningSettingsIn(sandbox.world).push({
      ...setting,
      ...indicator,
      id: 'theirs',
      patientId: PATIENT.stomach,
      relPatientIds: [],
    })
  await tap(screen, '保存')
  await app.expectToast('石决明（67岁）已有血红蛋白的自定义预警，已从名单中移除')
  await expect(screen.getByRole('article')).toHaveText([/李苏木/])
  await tap(screen, '保存')
  await app.expectToast('添加成功')
})

test('changing a bound loses no notice time, channel or patient, and gets no patient unseen', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(DETAIL, lead)
  await screen.getByRole('button', { name: '更多' }).click()
  await screen.getByRole('menuitem', { name: '编辑' }).click()
  await expect(screen.getByRole('checkbox', { name: '08:00-10:00' })).toBeChecked()
  await screen.getByLabel('自定义范围下限').fill('3-5')
  await screen.getByRole('button', { name: '保存' }).click()
  await app.expectToast('自定义范围下限请只填一个数字')
  await screen.getByLabel('自定义范围下限').fill('-3')
  // A colleague has added a patient to the warning since the page was opened.
  requireRow(warningSettingsIn(sandbox.world), SETTING.platelets).relPatientIds.push(PATIENT.newcomer)
  await screen.getByRole('button', { name: '保存' }).click()
  await expect(app.page.getByRole('dialog')).toContainText(/合并后为“同步给杜远志（63岁）、.+”，确定保存吗？/)
  await answer(app, '确定保存')
  await expect(screen).toContainText('-3 ×10⁹/L')
  await expect(screen).toContainText(/12:00-18:00.*短信、站内信.*08:00-10:00.*电话.*杜远志/s)
})

test('a shared limit can still be changed when the one for whom it was made has died', async ({
  app,
  screen,
  sandbox,
}) => {
  requireRow(patientsIn(sandbox.world), PATIENT.lung).isDeath = true
  await app.open(`/pages/patient/warning/index?patientId=${PATIENT.bowel}`, lead)
  await screen.getByRole('button', { name: '血小板计数' }).click()
  await expect(screen.getByRole('banner')).toContainText('杜远志')
  await pickFromMenu(screen, '更多', '编辑')
  await screen.getByLabel('自定义范围下限').fill('100')
  await tap(screen, '保存')
  await expect(app.page.getByRole('dialog')).toContainText('将用于以下患者：林半夏（58岁）、杜远志（63岁）')
  await answer(app, '确定')
  await expect(screen).toContainText('100 ×10⁹/L')
  expect(requireRow(warningSettingsIn(sandbox.world), SETTING.platelets).patientId).toBe(PATIENT.lung)

  // This page doesn't show for which other patients the notices change, so saving asks first.
  await pickFromMenu(screen, '更多', '编辑')
  await screen.getByRole('checkbox', { name: '短信' }).first().uncheck()
  await tap(screen, '保存')
  await expect(app.page.getByRole('dialog')).toContainText('将用于以下患者：林半夏（58岁）、杜远志（63岁）')
  await answer(app, '取消')

  await app.open(DETAIL, lead)
  await tap(screen, '更多')
  await expect(screen.getByRole('menuitem')).toHaveText(['删除'])

  // If the patients' names can't be loaded, the app doesn't ask whether to delete the warning.
  sandbox.control('failNext', { path: '/patient/get', message: '服务繁忙' })
  await screen.getByRole('menuitem').click()
  await app.expectToast('服务繁忙')
  await expect(app.page.getByRole('dialog')).toHaveCount(0)
})

test('a link shows no limit under the name of a patient to whom it does not apply', async ({
  app,
  screen,
}) => {
  await app.open(`/pages/patient/warning/view?id=${SETTING.marker}&patientId=${PATIENT.stomach}`, lead)
  await expect(screen.getByRole('banner')).toContainText('林半夏')
  await pickFromMenu(screen, '更多', '编辑')
  await expect(screen.getByRole('banner')).toContainText('林半夏')
})

test('a doctor without the right only reads the settings', async ({ app, screen }) => {
  await app.open(LIST, { as: 'member', storage: { teamId: TEAM.main } })
  await expect(screen.getByRole('button', { name: '添加预警' })).toBeHidden()
  await screen.getByRole('button', { name: '血小板计数' }).click()
  await expect(screen).toContainText('同步患者')
  await expect(screen.getByRole('button', { name: '更多' })).toBeHidden()
})

test('a warning becomes an adverse event, and records are marked as known @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/warning-record?allTeam=true')
  await expect(screen).toContainText('共4个患者，12条预警')
  const neutrophils = screen.getByRole('region', { name: '中性粒细胞' })
  await neutrophils.getByRole('button', { name: '记录AE' }).click()
  for (const name of ['是否SAE', '是否与药物相关']) {
    await screen.getByRole('group', { name }).getByRole('button', { name: '否' }).click()
  }
  await screen.getByRole('button', { name: '提交' }).click()
  await expect(neutrophils.getByRole('button', { name: 'AE详情' })).toBeVisible()
  expect(sandbox.received('/aeRecord/create')).toMatchObject([
    { aeName: '中性粒细胞计数降低', ctcaeLevel: 'Four' },
  ])

  await neutrophils.getByRole('button', { name: 'AE详情' }).click()
  await tap(screen, '查看数据源')
  await expect(screen).toContainText('中性粒细胞（ANC）')
  await app.back()
  await app.back()
  const card = screen.getByRole('article', { name: '白玉竹' })
  await card.getByRole('button', { name: '查看详情' }).click()
  await expect(screen).toContainText('中性粒细胞（ANC）')
  await app.back()
  await card.getByRole('button', { name: '知道了' }).click()
  await expect(screen).toContainText('共3个患者，9条预警')
  await screen.getByRole('button', { name: '全部已知' }).click()
  await expect(screen).toContainText('暂无数据')
})

test('all known settles the warnings that are loaded, and no others', async ({
  app,
  browser,
  screen,
  sandbox,
}) => {
  const all = warningRecordsIn(sandbox.world)
  const pending = () => all.filter((record) => record.earlyWarningRecordStatus === 'Init').length
  const [first] = all
  for (let day = 1; day <= 10; day++)
    all.push({ ...first, earlyWarningRecordList: [{ id: `night-${day}` }], warningCount: 1 })
  const before = pending()
  await app.open('/pages/patient/warning-record?allTeam=true')
  await expect(screen.getByRole('article')).toHaveCount(10)
  await tap(screen, '全部已知')
  await expect(app.page.getByRole('dialog')).toContainText(/将这\d+条预警标为已知？\s*其中3级及以上：白玉竹/)

  // A colleague has marked one of the later warnings as known.
  const colleague = await secondPhone(browser, sandbox)
  await colleague.open('/pages/patient/warning-record?allTeam=true')
  await colleague.screen.getByRole('article').last().scrollIntoViewIfNeeded()
  await expect(colleague.screen.getByRole('article')).toHaveCount(before)
  await tap(colleague.screen.getByRole('article').last(), '知道了')
  await expect(colleague.screen.getByRole('article')).toHaveCount(before - 1)

  await answer(app, '确定')
  await app.expectToast('更新成功')
  expect(pending()).toBe(before - 11)
  await expect(screen.getByRole('article')).toHaveCount(before - 11)
})

test("the record behind a warning keeps to its own team's limits while another team is chosen", async ({
  app,
  screen,
}) => {
  await app.open('/pages/patient/warning-record?allTeam=true', { storage: { teamId: TEAM.paid } })
  await tap(screen.getByRole('article', { name: '林半夏' }), '查看详情')
  await expect(screen.getByText('158')).toContainText('↓')
})
