import type { Locator } from '@playwright/test'
import type { UserPlatform } from '@/common/user'
import { dateText, daysAgo } from '../../sandbox/seed/dates'
import { PATIENT, teamPatientId, teamPatientsIn } from '../../sandbox/seed/patients'
import { recordsIn } from '../../sandbox/seed/records'
import { EVALUATION } from '../../sandbox/seed/records/evaluations'
import { TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import type { World } from '../../sandbox/world'
import type { App } from '../support/app'
import { answer, button, pickFromMenu } from '../support/buttons'
import { chooseFiles, numbered, numbersOf } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { patientPage } from '../support/patientPage'
import { pickDay } from '../support/wheels'

const WORKSPACE: UserPlatform = {
  platform: 'DataManage',
  dataManageTeamId: TEAM.dataManage,
  teamRole: ['Admin'],
}

const day = (days: number) => dateText(daysAgo(days))
const section = (screen: Locator, name: string) => screen.getByRole('region', { name, exact: true })
const conclusion = (screen: Locator) => section(screen, '总体结论').getByRole('button', { pressed: true })

async function openTab(app: App, patientId: string, name: string, teamId: string = TEAM.main) {
  const storage = {
    'QM-not-remind-time': JSON.stringify({ [patientId]: Date.now() }),
    isShowTip: 'true',
  } as const
  await app.open(`/pages/patient/detail?patientId=${patientId}&teamId=${teamId}&source=patientList`, {
    storage,
  })
  await app.screen.getByRole('tab', { name }).click()
}

/** The address of the editor for a new evaluation of 林半夏. */
const editorFor = (stage: string) =>
  `/pages/patient/evaluation-edit?type=add&patientId=${PATIENT.lung}&teamId=${TEAM.main}&stage=${stage}`
const evaluationsOfToday = (world: World) =>
  recordsIn(world).filter(({ diagnosisTime }) => diagnosisTime === day(0))

/** Fills in an evaluation without new lesions. */
async function assess(screen: Locator, targets: string, others: string) {
  await button(section(screen, '靶病灶评估'), targets).click()
  await button(section(screen, '非靶病灶评估'), others).click()
  await button(screen, '无').click()
}

/** Opens the first of the patient's two lines of therapy, which a progression has ended. */
async function openEndedLine(app: App) {
  await openTab(app, PATIENT.bowel, '疗效评价')
  await button(app.screen, '一线治疗').click()
}

const cardMenu = (screen: Locator, days: number, name: string) =>
  pickFromMenu(screen, `${day(days)}评价的操作`, name)

async function addPicture({ page, screen }: App, files = 1) {
  const add = button(section(screen, '新病灶评估'), '上传图片')
  await chooseFiles(page, () => add.click(), await numbered(page, files))
  await expect(screen.getByAltText('图片1')).toBeVisible()
}

test('an evaluation after a baseline is entered with a new lesion and nine pictures, the first slow @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await openTab(app, PATIENT.lung, '疗效评价')
  await expect(screen.getByRole('button', { name: /^靶病灶评估/ })).toHaveText(
    /肺-右肺上叶，淋巴结-纵隔.*56mm/,
  )
  await button(screen, '添加疗效评价').click()

  await screen.getByRole('button', { name: '评价日期' }).click()
  await pickDay(screen, day(420))
  await app.expectToast('评估日期不可早于基线评估日期')
  await assess(screen, '部分缓解(PR)', '未完全缓解(IR)')
  await expect(conclusion(screen)).toHaveText('部分缓解(PR)')
  await button(screen, '有').click()
  await expect(conclusion(screen)).toHaveText('疾病进展(PD)')

  await button(screen, '添加').click()
  const sheet = screen.getByRole('dialog', { name: '添加病灶位置' })
  await sheet.getByRole('option', { name: '左肺下叶' }).click()
  await sheet.getByRole('tab', { name: '脑' }).click()
  await sheet.getByRole('option', { name: '脑' }).click()
  await button(sheet, '确定').click()
  sandbox.control('holdNext', { path: '/oss' })
  await addPicture(app, 9)
  await expect(screen.getByText('还有1张未上传')).toBeVisible()
  await button(screen, '确定').click()
  await app.expectToast('还有1张未上传，完成后自动提交')
  sandbox.control('release')

  await app.expectToast('操作成功')
  const [added] = sandbox.received('/patient/medical-record/add')
  const pictures = added?.model.evaluateImage?.newTargetLesion?.map(({ imageUrl }) => imageUrl)
  expect(numbersOf(sandbox, pictures)).toEqual([1, 2, 3, 4, 5, 6, 7, 8, 9])
  await expect(screen.getByRole('tab', { name: '疗效评价(5)' })).toBeAttached()
  await screen.getByText('肺-左肺下叶, 脑').click()
  await expect(section(screen, '新病灶评估')).toHaveText(/病灶位置1:肺-左肺下叶.*病灶位置2:脑/)
  await expect(section(screen, '新病灶评估').getByAltText('图片1')).toBeVisible()
  await expect(section(screen, '靶病灶评估')).not.toContainText('mm')
})

test('an evaluation without a baseline replaces one of the same day after a question', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  await openTab(app, PATIENT.breast, '疗效评价', TEAM.paid)
  await expect(screen.getByText('该患者尚无基线数据')).toBeVisible()
  await button(screen, '添加疗效评价').click()
  await button(screen, '确定').click()
  await app.expectToast('请先选择靶病灶评估')
  await screen.getByRole('button', { name: '评价日期' }).click()
  await pickDay(screen, day(20))
  await assess(screen, '不适用(NA)', '疾病稳定(SD)')
  await button(screen, '确定').dblclick()
  await page.getByRole('button', { name: '确定覆盖' }).click()

  await app.expectRoute('pages/patient/detail')
  await expect(screen.getByText('无疾病证据(NED)')).toBeHidden()
  expect(sandbox.received('/patient/medical-record/add')).toMatchObject([
    {
      model: {
        dataVersion: 'First',
        stage: 'Adjuvant',
        parseTemplateId: 'template-evaluation',
        teamId: TEAM.paid,
      },
    },
  ])
})

test('a line of treatment takes no evaluation after its progression', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  await openEndedLine(app)
  await button(screen, '添加疗效评价').click()
  for (const [name, answer] of [
    ['靶病灶评估', '疾病稳定(SD)'],
    ['非靶病灶评估', '疾病稳定(SD)'],
    ['新病灶评估', '无'],
  ] as const)
    await button(section(screen, name), answer).click()
  await button(screen, '确定').click()
  await app.expectToast('评估日期不可晚于疾病进展日期')
  await expect(conclusion(screen)).toHaveText('疾病稳定(SD)')

  await screen.getByRole('button', { name: '评价日期' }).click()
  await pickDay(screen, day(13))
  await interrupt(sandbox, '/patient/medical-record/addCheck', () => button(screen, '确定').click())
  await app.back()
  await page.getByRole('button', { name: '暂不保存' }).click()
  await app.expectRoute('pages/patient/detail')
  sandbox.control('release')
  await expect(screen.getByText(day(12))).toBeVisible()
  expect(sandbox.received('/patient/medical-record/add')).toEqual([])
})

test('a progression that a colleague takes back holds up no later evaluation', async ({
  app,
  screen,
  sandbox,
}) => {
  const latest = requireRow(recordsIn(sandbox.world), EVALUATION.lungLatest)
  const { parseResult } = latest
  latest.parseResult = parseResult?.replaceAll('部分缓解(PR)', '疾病进展(PD)')
  await app.open(editorFor('FirstLine'))
  await assess(screen, '疾病稳定(SD)', '疾病稳定(SD)')
  await button(screen, '确定').click()
  await app.expectToast('评估日期不可晚于疾病进展日期')
  latest.parseResult = parseResult
  await button(screen, '确定').click()
  await app.expectToast('操作成功')
  expect(evaluationsOfToday(sandbox.world)).toHaveLength(1)
})

test('an evaluation begun yesterday keeps its day and its line of treatment', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const answers = screen.getByRole('button', { pressed: true })
  await app.open(editorFor('FirstLine'))
  await assess(screen, '疾病稳定(SD)', '疾病稳定(SD)')
  await expect.poll(() => app.stored(`form-evaluation-${PATIENT.lung}-${TEAM.main}-FirstLine`)).toBeTruthy()
  await app.restart()
  await page.clock.setSystemTime(Date.now() + 24 * 3_600_000)
  await app.visit(editorFor('SecondLine'))
  await expect(section(screen, '靶病灶评估')).toBeVisible()
  await expect(answers).toHaveCount(0)
  await app.visit(editorFor('FirstLine'))
  await expect(answers).toHaveCount(4)

  sandbox.control('holdNext', { path: '/oss' })
  await addPicture(app)
  await button(screen, '确定').click()
  await app.expectToast('还有1张未上传，完成后自动提交')
  await app.back()
  await answer(app, '取消')
  await app.expectToast('尚未提交')
  await button(screen, '删除图片1').click()
  // As long as the server doesn't say whether the day is free, the save could replace another evaluation.
  sandbox.control('failNext', { path: '/patient/medical-record/addCheck', message: '服务繁忙' })
  await button(screen, '确定').click()
  await app.expectToast('服务繁忙')
  expect(sandbox.received('/patient/medical-record/add')).toHaveLength(0)
  await button(screen, '确定').click()
  await app.expectToast('操作成功')
  expect(sandbox.received('/patient/medical-record/add')).toMatchObject([
    { model: { diagnosisTimeObj: `${day(0)} 00:00:00`, stage: 'FirstLine' } },
  ])
})

test('the day of an evaluation that was left open overnight follows the calendar', async ({
  app,
  page,
  screen,
}) => {
  await page.clock.install()
  await app.open(editorFor('FirstLine'))
  const proposed = button(screen, /评价日期/)
  await expect(proposed).toContainText(day(0))
  await page.clock.fastForward('24:00:00')
  await expect(proposed).toContainText(day(-1))
  await button(section(screen, '靶病灶评估'), '疾病稳定(SD)').click()
  await page.clock.fastForward('24:00:00')
  await expect(proposed).toContainText(day(-1))
})

test('a progression moves to a later day; taking it back asks first, and the back key is no answer', async ({
  app,
  screen,
  sandbox,
}) => {
  await openEndedLine(app)
  await cardMenu(screen, 12, '编辑')
  await screen.getByRole('button', { name: '评价日期' }).click()
  await pickDay(screen, day(11))
  await button(screen, '确定').click()
  await app.expectRoute('pages/patient/detail')
  await cardMenu(screen, 11, '编辑')
  await button(section(screen, '总体结论'), '疾病稳定(SD)').click()
  await button(screen, '确定').click()
  await expect(app.page.getByText('若修改此次评估结论')).toBeVisible()
  await app.back()
  await expect(app.page.getByText('若修改此次评估结论')).toBeHidden()
  await button(screen, '确定').click()
  await answer(app, '继续')
  await app.expectRoute('pages/patient/detail')
  expect(sandbox.received('/patient/medical-record/update')).toHaveLength(2)
  // Only the first update changed the day, so there was only one check.
  expect(sandbox.received('/patient/medical-record/addCheck')).toHaveLength(1)

  await cardMenu(screen, 11, '删除')
  await answer(app, '确定')
  await app.expectToast('删除成功')
  await expect(screen.getByText(day(11))).toBeHidden()
  await button(screen, '二线治疗').click()
  await expect(screen.getByText('成基线评估后再添加疗效评价')).toBeVisible()
})

test('a data manager follows the reminder and records a progression for the own team', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/dataManage/detail?patientId=${PATIENT.stomach}`, {
    as: 'dataManager',
    storage: { userPlatform: WORKSPACE },
  })
  await screen.getByRole('button', { name: '立即评价' }).click()
  await button(screen, '添加疗效评价').click()
  await button(section(screen, '非靶病灶评估'), '疾病稳定(SD)').click()
  await expect(section(screen, '靶病灶评估')).toBeHidden()
  await button(screen, '有').click()
  await expect(conclusion(screen)).toHaveText('疾病进展(PD)')
  await button(screen, '添加').click()
  await screen.getByRole('option', { name: '左肺下叶' }).click()
  await button(screen.getByRole('dialog'), '确定').click()
  await addPicture(app)
  await button(screen, '确定').click()

  await expect(screen.getByRole('tab', { name: '疗效评价(3)' })).toBeAttached()
  await screen.getByRole('tab', { name: '病程轴' }).click()
  await expect(screen.getByRole('button', { name: '按时间正序' })).toBeVisible()
  await expect(screen.getByRole('alertdialog')).toHaveCount(0)
  await screen.getByRole('tab', { name: '疗效评价(3)' }).click()
  await screen.getByText('疾病进展(PD)').click()
  await app.expectRoute('pages/dataManage/evaluation-detail')
  await expect(section(screen, '靶病灶评估')).toContainText('不适用(NA)')
  await expect(section(screen, '新病灶评估')).toContainText('肺-左肺下叶')
  await expect(section(screen, '新病灶评估').getByAltText('图片1')).toBeVisible()
  expect(sandbox.received('/patient/medical-record/add')).toMatchObject([
    { model: { teamId: TEAM.dataManage } },
  ])
})

test('a data manager moves an evaluation to another day and nothing else changes', async ({
  app,
  screen,
  sandbox,
}) => {
  const stored = () => recordsIn(sandbox.world).find(({ id }) => id === EVALUATION.bowelProgression)
  const tree = stored()?.parseResult
  await app.open(`/pages/dataManage/detail?patientId=${PATIENT.bowel}`, {
    as: 'dataManager',
    storage: { userPlatform: WORKSPACE, isShowTip: 'true' },
  })
  await screen.getByRole('listitem').filter({ hasText: '疾病进展(PD)' }).getByText('非靶病灶评估').click()
  await button(screen, '编辑').click()
  await screen.getByRole('button', { name: '评价日期' }).click()
  await pickDay(screen, day(13))
  await button(screen, '确定').click()

  await app.expectRoute('pages/dataManage/evaluation-detail')
  await expect(screen.getByText(day(13))).toBeVisible()
  await expect(section(screen, '新病灶评估')).toHaveText(/37mm.*14mm.*11mm.*12mm/)
  expect(stored()).toMatchObject({ stage: 'FirstLine', parseResult: tree?.replace(day(12), day(13)) })
})

test('a data manager reads a baseline, and can give it no conclusions', async ({ app, screen }) => {
  await app.open(`/pages/dataManage/evaluation-detail?id=${EVALUATION.lungBaseline}&type=baseline`, {
    as: 'dataManager',
    storage: { userPlatform: WORKSPACE },
  })
  await expect(section(screen, '靶病灶评估')).toContainText('肺-右肺上叶')
  await expect(button(screen, '编辑')).toHaveCount(0)
})

test('the scan that ends one line of treatment can be evaluated in the next, but not end that one unread', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const evaluations = () =>
    recordsIn(sandbox.world)
      .filter((record) => record.patientId === PATIENT.bowel && record.diagnosisTime === day(12))
      .map(({ stage }) => stage)
  await openTab(app, PATIENT.bowel, '疗效评价')
  await expect(button(screen, '二线治疗')).toHaveAttribute('aria-pressed', 'true')
  await button(screen, '添加疗效评价').click()
  await expect(screen).toContainText('治疗阶段二线治疗')
  await screen.getByRole('button', { name: '评价日期' }).click()
  await pickDay(screen, day(12))
  for (const name of ['靶病灶评估', '非靶病灶评估'])
    await button(section(screen, name), '疾病稳定(SD)').click()
  await button(screen, '无').click()
  await button(section(screen, '总体结论'), '疾病进展(PD)').click()
  await button(screen, '确定').click()
  await expect(page.getByRole('dialog')).toContainText(
    `疾病进展日期${day(12)}早于二线治疗的开始日期${day(11)}，确定保存？`,
  )
  await answer(app, '取消')
  await button(section(screen, '总体结论'), '疾病稳定(SD)').click()
  await button(screen, '确定').click()
  await app.expectToast('操作成功')
  await expect(screen.getByText('疾病稳定(SD)').first()).toBeVisible()
  expect(evaluations().sort()).toEqual(['FirstLine', 'SecondLine'])
})

test('new lesions that are taken out go with their measurements, after a question that names them', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const evaluation = requireRow(recordsIn(sandbox.world), EVALUATION.bowelProgression)
  const measured = evaluation.parseResult
  evaluation.parseResult = measured?.replaceAll('"value":12,', '"value":"",')
  await openEndedLine(app)
  await cardMenu(screen, 12, '详情')
  await button(screen, '编辑').click()
  await button(screen, '删除腹膜').click()
  // A colleague measures the lesion meanwhile.
  evaluation.parseResult = measured
  await button(screen, '确定').click()
  await expect(page.getByRole('dialog')).toContainText('已测量的新病灶将被删除：腹膜12mm，确定保存？')
  await answer(app, '确定')
  await app.expectRoute('pages/patient/evaluation-detail')
  await expect(section(screen, '新病灶评估')).toHaveText(/25mm.*14mm.*11mm(?!.*mm)/)

  await button(screen, '编辑').click()
  await button(screen, '无').click()
  await button(section(screen, '总体结论'), '疾病进展(PD)').click()
  await button(screen, '确定').click()
  await expect(page.getByRole('dialog')).toContainText('将被删除：肝-肝右叶14mm、肝-肝右叶11mm，')
  await answer(app, '取消')
  await button(screen, '有').click()
  await button(screen, '删除肝-肝右叶').click()
  await button(screen, '确定').click()
  await expect(page.getByRole('dialog')).toContainText('将被删除：肝-肝右叶14mm、肝-肝右叶11mm，')
  await answer(app, '确定')
  await app.expectRoute('pages/patient/evaluation-detail')
  await expect(section(screen, '新病灶评估')).toHaveText(/有$/)
})

test('evaluations are only read by a member without the right, and once the patient has left', async ({
  app,
  screen,
  sandbox,
}) => {
  async function expectOnlyDetails() {
    await button(screen, `${day(12)}评价的操作`).click()
    await expect(screen.getByRole('menuitem')).toHaveText(['详情'])
    await screen.getByRole('menuitem').click()
    await expect(section(screen, '靶病灶评估')).toBeVisible()
    await expect(button(screen, '编辑')).toHaveCount(0)
    await app.back()
    await app.expectRoute('pages/patient/detail')
  }
  const address = patientPage(PATIENT.bowel, { current: '9' })
  await app.open(address, { as: 'member' })
  await button(screen, '一线治疗').click()
  await expectOnlyDetails()
  await button(screen, '添加疗效评价').click()
  await app.expectToast('您还没有操作权限，请联系领衔医生')

  requireRow(teamPatientsIn(sandbox.world), teamPatientId(PATIENT.bowel, TEAM.main)).status = 'Transfer'
  await app.open(address)
  await button(screen, '一线治疗').click()
  await expectOnlyDetails()
  await expect(button(screen, '添加疗效评价')).toHaveCount(0)
})

test('an evaluation can still be edited, within its stage, after a look at another patient', async ({
  app,
  screen,
}) => {
  await openEndedLine(app)
  await screen.getByText('部分缓解(PR)').last().click()
  await app.visit(patientPage(PATIENT.lung))
  await screen.getByRole('tab', { name: '疗效评价' }).click()
  await expect(screen.getByText('基线评估')).toBeVisible()
  await app.back()
  await button(screen, '编辑').click()
  await screen.getByRole('button', { name: '评价日期' }).click()
  await pickDay(screen, day(400))
  await app.expectToast('评估日期不可早于基线评估日期')
})

test('a survival record is added and edited, from a clinic too @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  await openTab(app, PATIENT.stomach, '生存状态', TEAM.personal)
  await button(screen, '添加生存状态记录').click()
  await button(screen, '确定').click()
  await app.expectToast('请选择生存状态')
  await screen.getByRole('radio', { name: '生存中' }).click()
  await button(screen, '确定').click()
  await app.expectToast('请选择随访日期')
  await screen.getByRole('button', { name: '随访日期' }).click()
  await pickDay(screen, day(1))
  await button(screen, '确定').click()
  await app.expectToast('添加成功')

  await screen.getByRole('button', { name: `${day(1)} 生存中` }).click()
  await screen.getByRole('radio', { name: '已死亡' }).click()
  await screen.getByRole('button', { name: '死亡日期' }).click()
  await pickDay(screen, day(0))
  await screen.getByLabel('死亡原因').fill('消化道出血')
  await screen.getByRole('button', { name: '信息提供人' }).click()
  await screen.getByRole('option', { name: '其他' }).click()
  await screen.getByLabel('信息提供人其他信息').fill('邻居')
  await button(screen, '确定').click()
  await app.expectToast('修改成功')
  await expect(screen.getByRole('definition').filter({ hasText: '消化道出血' })).toBeVisible()
  await expect(screen.getByRole('tab', { name: '生存状态(1)' })).toBeAttached()
  expect(sandbox.received('/patient/medical-record/update')[0]?.model.parseResult).toContain('邻居')
})

test('a doctor who discards a death whose reply was lost reads that it may have been saved', async ({
  app,
  page,
  screen,
}) => {
  await openTab(app, PATIENT.stomach, '生存状态', TEAM.personal)
  await button(screen, '添加生存状态记录').click()
  await screen.getByRole('radio', { name: '已死亡' }).click()
  await screen.getByRole('button', { name: '死亡日期' }).click()
  await pickDay(screen, day(0))
  await screen.getByLabel('死亡原因').fill('呼吸衰竭')
  await loseReply(page, '/patient/medical-record/add', () => page.context().setOffline(true))
  await button(screen, '确定').click()
  await app.expectToast('可能')
  await button(screen, '取消').click()
  await answer(app, '放弃')
  await app.expectToast('刚才可能已经提交成功')
  await page.context().setOffline(false)
  await expect(screen.getByRole('button', { name: `${day(0)} 已死亡` })).toBeVisible()
})

test('an adverse event is added, viewed and edited; leaving with edits asks first @main-road', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  await openTab(app, PATIENT.breast, 'AE记录', TEAM.paid)
  await button(screen, '添加AE记录').click()
  await screen.getByRole('button', { name: '不良事件名称' }).click()
  await screen.getByRole('searchbox').fill('甲 沟')
  await screen.getByRole('option', { name: '甲沟炎' }).click()
  await screen.getByRole('button', { name: '开始日期' }).click()
  await pickDay(screen, day(-1))
  await app.expectToast('选择时间不能大于当前时间')
  await screen.getByRole('button', { name: '开始日期' }).click()
  await pickDay(screen, day(3))
  await screen.getByRole('button', { name: 'CTCAE等级' }).click()
  await screen.getByRole('option', { name: '2级' }).click()
  await button(screen.getByRole('group', { name: '是否SAE' }), '否').click()
  await button(screen.getByRole('group', { name: '是否与药物相关' }), '否').click()
  await button(screen, '提交').click()
  await app.expectToast('保存成功')
  expect(sandbox.received('/aeRecord/create')).toMatchObject([
    { aeName: '甲沟炎', startDate: day(3), ctcaeLevel: 'Two', saeCode: null, patientId: PATIENT.breast },
  ])

  await app.expectRoute('pages/patient/detail')
  await expect(screen.getByText('甲沟炎 2级')).toBeVisible()
  await screen.getByText('是否SAE：').click()
  await expect(button(screen, '提交')).toBeHidden()
  await button(screen, '编辑').click()
  await screen.getByRole('button', { name: '不良事件转归' }).click()
  await screen.getByRole('option', { name: '好转' }).click()
  await button(screen, '取消').click()
  await page.getByRole('button', { name: '保存并离开' }).click()
  await app.expectToast('修改成功')
  await app.expectRoute('pages/patient/detail')
  await expect(screen.getByText('好转')).toBeVisible()
})

test("an adverse event's edits outlive a visit to another page", async ({ app, screen, sandbox }) => {
  await app.open(`/pages/patient/add-ae?patientId=${PATIENT.lung}&id=ae-lung-vomiting&editType=edit`)
  await button(screen.getByRole('group', { name: '是否SAE' }), '否').click()
  await app.visit(`/pages/patient/evaluation-detail?id=${EVALUATION.lungLatest}`)
  await app.expectRoute('pages/patient/evaluation-detail')
  await app.back()
  await expect.poll(() => sandbox.received('/aeRecord/getAeConstant')).toHaveLength(2)
  await button(screen, '提交').click()
  await app.expectToast('修改成功')
  expect(sandbox.received('/aeRecord/update')).toMatchObject([
    { isSae: false, saeCode: null, aeOutcome: 'Recovered' },
  ])
})

test('adverse events lead to the lab report and the form in which they were noticed', async ({
  app,
  screen,
  sandbox,
}) => {
  await openTab(app, PATIENT.lung, 'AE记录')
  await expect(button(screen, '查看数据源').first()).toBeVisible()
  sandbox.control('failNext', { path: '/aeRecord/page', message: '服务繁忙' })
  await screen.getByRole('tab', { name: '量表' }).click()
  await screen.getByRole('tab', { name: 'AE记录' }).click()
  await expect(screen.getByRole('tabpanel')).toContainText('暂时无法显示内容')
  await button(screen, '更多资料').click()
  await app.expectRoute('pages/patient/info')
  await app.back()
  await button(screen, '查看数据源').first().click()
  await app.expectRoute('pages/patient/recorddetail/detail')
  await expect(screen).toContainText('白细胞')
  await app.back()
  await app.expectRoute('pages/patient/detail')
  await button(screen, '查看数据源').last().click()
  await app.expectRoute('pages/management-plan/scale-record-detail')
  await expect(screen).toContainText('皮疹')
})

test('an evaluation whose reply was lost is corrected, and is there once', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const path = '/patient/medical-record/add'
  const stored = () =>
    recordsIn(sandbox.world).filter(
      (record) => record.patientId === PATIENT.breast && record.diagnosisTime === day(10),
    )
  await openTab(app, PATIENT.breast, '疗效评价', TEAM.paid)
  await button(screen, '添加疗效评价').click()
  await screen.getByRole('button', { name: '评价日期' }).click()
  await pickDay(screen, day(10))
  await assess(screen, '不适用(NA)', '疾病稳定(SD)')
  const list = '/patient/medical-record/list'
  await loseReply(page, path, () => sandbox.control('failNext', { path: list }))
  await button(screen, '确定').click()
  await app.expectToast('可能已提交成功')

  await button(section(screen, '非靶病灶评估'), '疾病进展(PD)').click()
  await button(screen, '确定').click()
  await answer(app, '确定覆盖')
  await app.expectRoute('pages/patient/detail')
  await expect
    .poll(() => stored().map(({ parseResult = '' }) => /疾病进展/.test(parseResult)))
    .toEqual([true])
  expect(sandbox.received(path)).toHaveLength(1)
})

test('sending a lost evaluation again asks first if a colleague has added one for that day', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const today = () => evaluationsOfToday(sandbox.world)
  await app.open(editorFor('FirstLine'))
  await assess(screen, '疾病稳定(SD)', '疾病稳定(SD)')
  sandbox.control('dropNext', { path: '/patient/medical-record/add' })
  await button(screen, '确定').click()
  await app.expectToast('可能已提交成功')

  const other = requireRow(recordsIn(sandbox.world), EVALUATION.lungLatest)
  recordsIn(sandbox.world).push({ ...other, id: 'other', diagnosisTime: day(0) })
  await button(screen, '确定').click()
  await expect(page.getByRole('dialog')).toContainText('已存在这一天的录入数据，是否覆盖现有疗效评价？')
  expect(today()).toMatchObject([{ id: 'other' }])
  await answer(app, '确定覆盖')
  await expect
    .poll(() => today().map(({ parseResult = '' }) => /"疾病稳定\(SD\)"/.test(parseResult)))
    .toEqual([true])
})

test('an evaluation that a colleague adds meanwhile is replaced only after a question', async ({
  app,
  screen,
  sandbox,
}) => {
  const today = () => evaluationsOfToday(sandbox.world)
  await app.open(editorFor('FirstLine'))
  await assess(screen, '疾病稳定(SD)', '疾病稳定(SD)')
  await interrupt(sandbox, '/oss', () => addPicture(app))
  await button(screen, '确定').click()
  await app.expectToast('完成后自动提交')

  const theirs = {
    ...requireRow(recordsIn(sandbox.world), EVALUATION.lungLatest),
    id: 'other',
    diagnosisTime: day(0),
  }
  recordsIn(sandbox.world).push(theirs)
  sandbox.control('release')
  await answer(app, '我再想想')
  expect(today()).toMatchObject([{ id: 'other' }])
})
