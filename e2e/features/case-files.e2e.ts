import type { Locator } from '@playwright/test'
import type { FileEntry } from '@/features/case-files/api'
import { MEETING } from '../../sandbox/seed/meetings'
import { PATIENT } from '../../sandbox/seed/patients'
import { recordsIn } from '../../sandbox/seed/records'
import { RECORD } from '../../sandbox/seed/records/courses'
import { TEAM } from '../../sandbox/seed/teams'
import { removeRows } from '../../sandbox/world'
import { answer, button } from '../support/buttons'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { openOnTop } from '../support/openOnTop'
import { secondPhone } from '../support/phones'

const BUILDER = 'pages/caseFile/index'
const builder = (patientId: string) =>
  `/${BUILDER}?discussMeetingId=${MEETING.running}&patientId=${patientId}`

async function tickModules(screen: Locator, ...names: string[]) {
  for (const name of names) await screen.getByRole('checkbox', { name, exact: true }).click()
}

async function generate(screen: Locator, name: string) {
  await button(screen, '生成文件').click()
  await screen.getByRole('textbox', { name: '文件名称' }).fill(name)
  await button(screen, '确定').click()
  await expect(screen.getByText('正在生成文件，请耐心等待～')).toBeVisible()
}

test('exactly the ticked, usable records make the file @main-road', async ({ app, screen, sandbox }) => {
  test.slow()
  await app.open(`/pages/medical/medical-detail?id=${MEETING.running}&source=caseFile`, {
    storage: { isShowTip: 'true' },
  })
  await button(screen, '生成文件').click()
  await screen.getByRole('searchbox').fill('林半夏')
  await expect(screen.getByText('共1名患者')).toBeVisible()
  expect(sandbox.received('/team/patient/list').at(-1)?.query).toMatchObject({
    teamId: TEAM.main,
    statusList: ['Bind'],
    tagGroups: [expect.anything()],
  })
  await screen.getByRole('article').getByText('林半夏').click()
  await button(screen, '生成病例讨论文件').click()
  expect(sandbox.received('/patient/medical-record/count')[0]?.teamId).toBe(TEAM.main)

  await tickModules(screen, '检查')
  await screen.getByLabel('讨论目标').fill('是否局部放疗')
  await button(screen, '下一步').click()
  await expect(screen.getByRole('tab', { name: '诊断(2)' })).toBeVisible()
  await screen.getByRole('tab', { name: '检查' }).click()
  await screen.getByRole('checkbox').first().click()
  await screen.getByText('图表', { exact: true }).click()
  await generate(screen, ' 半夏病例 ')

  const [{ model } = { model: undefined }] = sandbox.received('/discussMeetingMedicalRecord/add')
  const entries = JSON.parse(model?.medicalRecordData ?? '') as FileEntry[]
  const expected = recordsIn(sandbox.world)
    .filter(({ patientId, id }) => patientId === PATIENT.lung && id !== RECORD.lungBlood)
    .filter(
      (record) => record.isExportForMeeting && ['Diagnose', 'Inspect'].includes(record.patientMedicalType),
    )
  expect(model).toMatchObject({ fileTitle: '半夏病例', discussObjectives: '是否局部放疗', status: 'Doing' })
  expect(entries.flatMap(({ idList }) => idList).sort()).toEqual(expected.map(({ id }) => id).sort())
  expect(entries.find((entry) => entry.parseTemplateName === '血常规')?.genDataType).toBe('Chart')
  expect(entries.at(-1)).toEqual({ medicalType: 'Inspect', idList: expect.any(Array) })

  await button(screen, '前往列表').click()
  await expect(screen.getByText('正在生成中...')).toBeVisible()
  await expect.poll(() => app.stored('modality')).toBeUndefined()
  sandbox.control('finishCaseFiles')
  await screen.getByRole('button', { name: /半夏病例.*正在生成/ }).click()
  await expect(screen.frameLocator('iframe').getByText('讨论目标：是否局部放疗')).toBeVisible()
})

test("a file that never arrived is not taken for another patient's of the same name", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(builder(PATIENT.bowel))
  await button(screen, '下一步').click()
  await generate(screen, '病例资料')
  await openOnTop(app.page, BUILDER, builder(PATIENT.lung))
  await button(screen, '下一步').click()
  await button(screen, '生成文件').click()
  await screen.getByRole('textbox', { name: '文件名称' }).fill('病例资料')
  sandbox.control('dropNext', { path: '/discussMeetingMedicalRecord/add' })
  await button(screen, '确定').click()
  await app.expectToast('可能已提交成功')
  await button(screen, '确定').click()
  await expect(page.getByRole('dialog').last()).toContainText('提交的讨论文件“病例资料”可能已经送达')
  await answer(app, '再发一次')
  await expect(screen.getByText('正在生成文件，请耐心等待～')).toBeVisible()
  expect(sandbox.received('/discussMeetingMedicalRecord/add').at(-1)?.model.patientId).toBe(PATIENT.lung)
})

test('no file is made before the records of all its modules have loaded', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(builder(PATIENT.bowel))
  await button(screen, '下一步').click()
  await expect(button(screen, '生成文件')).toBeVisible()
  await button(screen, '上一步').click()
  await tickModules(screen, '治疗')
  sandbox.control('failNext', { path: '/patient/medical-record/countForMeeting', message: '服务繁忙' })
  await button(screen, '下一步').click()
  await expect(button(screen, '重新加载')).toBeVisible()
  await expect(button(screen, '生成文件')).toHaveCount(0)

  await button(screen, '重新加载').click()
  await generate(screen, '病例')
  const [{ model } = { model: undefined }] = sandbox.received('/discussMeetingMedicalRecord/add')
  const entries = JSON.parse(model?.medicalRecordData ?? '') as FileEntry[]
  expect(entries.find(({ medicalType }) => medicalType === 'Treatment')?.idList).not.toEqual([])
})

test('records that were unticked for a case file stay unticked after a step back', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(builder(PATIENT.bowel))
  await tickModules(screen, '诊断')
  await button(screen, '下一步').click()
  await app.expectToast('请至少选择一个模块')
  await tickModules(screen, '基因检测')
  await button(screen, '下一步').click()
  await screen.getByRole('checkbox', { checked: true }).click()
  await button(screen, '生成文件').click()
  await app.expectToast('请先选择病历报告')

  await app.back()
  await expect(screen.getByRole('checkbox', { checked: true })).toHaveText('基因检测')
  await button(screen, '下一步').click()
  await expect(screen.getByRole('checkbox').first()).not.toBeChecked()

  await button(screen, '上一步').click()
  await tickModules(screen, '基因检测', '基因检测')
  await button(screen, '下一步').click()
  await button(screen, '生成文件').click()
  await expect(screen.getByRole('dialog')).toBeVisible()
  await app.back()
  await expect(screen.getByRole('dialog')).toBeHidden()
  await button(screen, '上一步').click()
  await tickModules(screen, '生存状态')
  await button(screen, '下一步').click()
  await generate(screen, '基因')
  expect(
    JSON.parse(sandbox.received('/discussMeetingMedicalRecord/add')[0]?.model.medicalRecordData ?? ''),
  ).toMatchObject([
    { medicalType: 'BioMarker', idList: [RECORD.bowelGenes] },
    { medicalType: 'DeathCertificate', idList: [] },
  ])
})

test('a change of team clears the filter by group, and a case file without a name is refused', async ({
  app,
  screen,
  sandbox,
}) => {
  sandbox.control('failNext', { path: '/category/list' })
  await app.open(`/pages/medical/medical-detail-patient?id=${MEETING.running}`, {
    storage: { teamId: TEAM.main },
  })
  await button(screen, '重新加载').click()
  await expect(screen.getByRole('article').first()).toBeVisible()
  await button(screen, '分组').click()
  await screen.getByRole('dialog').getByRole('checkbox').nth(1).click()
  await button(screen.getByRole('dialog'), '确认').click()
  await expect
    .poll(() => sandbox.received('/team/patient/list').at(-1)?.query?.patientGroupIds)
    .toHaveLength(1)
  await screen.getByRole('button', { name: '当前团队患者数' }).click()
  await screen.getByRole('option', { selected: false }).first().click()
  await expect
    .poll(() => sandbox.received('/team/patient/list').at(-1)?.query)
    .toMatchObject({ patientGroupIds: [], teamId: expect.not.stringMatching(`^${TEAM.main}$`) })

  await app.open(builder(PATIENT.bowel))
  await button(screen, '下一步').click()
  await button(screen, '生成文件').click()
  await button(screen, '确定').click()
  await app.expectToast('请输入文件名称')
  await screen.getByRole('textbox', { name: '文件名称' }).fill('诊断')
  await button(screen, '确定').click()
  await expect(screen.getByText('正在生成文件，请耐心等待～')).toBeVisible()
})

test('a case file shows in its meeting, though the doctor went back during a slow save', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/medical/medical-detail?id=${MEETING.running}&source=caseFile`)
  await expect(screen.getByText('暂无系统生成文件')).toBeVisible()
  await openOnTop(app.page, BUILDER, builder(PATIENT.bowel))
  await button(screen, '下一步').click()
  await expect(screen.getByRole('checkbox').first()).toBeChecked()
  await button(screen, '生成文件').click()
  await screen.getByRole('textbox', { name: '文件名称' }).fill('诊断')
  await interrupt(sandbox, '/discussMeetingMedicalRecord/add', () => button(screen, '确定').click())
  await expect(app.page.getByText('正在生成中')).toBeVisible()
  // The file has been sent to the server, so back can't cancel it.
  await app.back()
  await app.expectToast('正在保存..')
  sandbox.control('release')
  await expect(screen.getByText('正在生成文件，请耐心等待～')).toBeVisible()
  await app.back()
  await app.expectRoute('pages/medical/medical-detail')
  await expect(screen.getByText('正在生成中...')).toBeVisible()
})

test('a patient whose death record may not be used is not put in as alive', async ({
  app,
  screen,
  sandbox,
}) => {
  for (const record of recordsIn(sandbox.world))
    if (record.patientMedicalType === 'DeathCertificate') record.isExportForMeeting = false
  await app.open(builder(PATIENT.dead))
  await tickModules(screen, '疗效评价', '生存状态', '患者报告', '治疗')
  await button(screen, '下一步').click()
  await screen.getByRole('tab', { name: '生存状态' }).click()
  await expect(screen.getByText('死亡', { exact: true }).first()).toBeVisible()
  await generate(screen, '病例')
  expect(sandbox.received('/discussMeetingMedicalRecord/add')[0]?.model.medicalRecordData).not.toContain(
    'Death',
  )
})

test('what is deleted before the page opens again is left out, and nobody who has died is put in as alive', async ({
  app,
  screen,
  sandbox,
}) => {
  const records = recordsIn(sandbox.world)
  await app.open(builder(PATIENT.stomach))
  await tickModules(screen, '疗效评价', '生存状态')
  await button(screen, '下一步').click()
  await expect(screen.getByRole('tab', { name: /疗效评价/ })).toBeVisible()
  const death = records.findLast(
    ({ patientId, patientMedicalType }) =>
      patientId === PATIENT.dead && patientMedicalType === 'DeathCertificate',
  )
  if (!death) throw new Error('nobody has died')
  removeRows(records, ({ id }) => id === 'patient-stomach-Evaluation-2')
  records.push({ ...death, id: 'death', patientId: PATIENT.stomach })

  await app.open(builder(PATIENT.stomach))
  await screen.getByRole('tab', { name: '生存状态' }).click()
  await expect(screen.getByRole('checkbox', { checked: true })).toContainText('死亡')
  await generate(screen, '病例')
  expect(
    JSON.parse(sandbox.received('/discussMeetingMedicalRecord/add')[0]?.model.medicalRecordData ?? ''),
  ).toMatchObject([
    { medicalType: 'Diagnose' },
    { medicalType: 'Evaluation', idList: ['evaluation-stomach-baseline'] },
    { medicalType: 'DeathCertificate', idList: ['death'] },
  ])
})

test('what has come to the records since is ticked, too, when the page opens again', async ({
  app,
  browser,
  screen,
  sandbox,
}) => {
  const records = recordsIn(sandbox.world)
  await app.open(builder(PATIENT.stomach))
  await tickModules(screen, '检查', '疗效评价')
  await button(screen, '下一步').click()
  await screen.getByRole('tab', { name: /检查/ }).click()
  await screen.getByText('图表', { exact: true }).first().click()
  await screen.getByRole('tab', { name: /疗效评价/ }).click()
  await screen.getByRole('checkbox').last().click()

  const manager = await secondPhone(browser, sandbox)
  await manager.open(`/pages/dataManage/detail?patientId=${PATIENT.stomach}`, {
    as: 'dataManager',
    storage: {
      userPlatform: { platform: 'DataManage', dataManageTeamId: TEAM.dataManage, teamRole: ['Admin'] },
    },
  })
  await manager.screen.getByRole('button', { name: '立即评价' }).click()
  await button(manager.screen, '添加疗效评价').click()
  await button(manager.screen.getByRole('region', { name: '非靶病灶评估' }), '疾病进展(PD)').click()
  await button(manager.screen, '无').click()
  await button(manager.screen, '确定').click()
  await manager.expectToast('操作成功')

  // A colleague adds another blood count, too.
  const count = records.find(
    (each) => each.patientId === PATIENT.stomach && each.parseTemplateName === '血常规',
  )
  if (!count) throw new Error('no blood count')
  records.push({ ...count, id: 'new-count' })
  await app.open(builder(PATIENT.stomach))
  await screen.getByRole('tab', { name: /疗效评价/ }).click()
  await expect(screen.getByRole('checkbox', { checked: true })).toHaveCount(2)
  await generate(screen, '病例')
  const [{ model } = { model: undefined }] = sandbox.received('/discussMeetingMedicalRecord/add')
  const entries = JSON.parse(model?.medicalRecordData ?? '') as FileEntry[]
  expect(entries.find((entry) => entry.parseTemplateName === '血常规')).toMatchObject({
    idList: expect.arrayContaining(['new-count']),
    genDataType: 'Chart',
  })
  expect(entries.at(-1)?.idList).toEqual([expect.stringContaining('new'), 'patient-stomach-Evaluation-2'])
})
