import type { Locator } from '@playwright/test'
import type { ParseNode } from '@/features/records/api'
import { withQuery } from '@/runtime/address'
import { adverseEventsIn } from '../sandbox/seed/adverseEvents'
import { CONSULTATION, consultationsIn } from '../sandbox/seed/consultations'
import { groupId } from '../sandbox/seed/patientGroups'
import { PATIENT, teamPatientId, teamPatientOf } from '../sandbox/seed/patients'
import { recordsIn } from '../sandbox/seed/records'
import { EVALUATION } from '../sandbox/seed/records/evaluations'
import { TEAM, teamsIn } from '../sandbox/seed/teams'
import { userOf } from '../sandbox/seed/users'
import { rangeOf, SETTING, warningSettingsIn } from '../sandbox/seed/warnings'
import { found } from '../sandbox/serve'
import type { World } from '../sandbox/world'
import { answer, pickFromMenu, tap } from './support/buttons'
import { expect, test } from './support/journey'
import { secondPhone } from './support/phones'

interface Case {
  record: string
  address: string
  /** How each phone gets from there to the form. */
  begin?: (screen: Locator) => Promise<unknown>
  /** What each phone changes. */
  changes: [(screen: Locator) => Promise<unknown>, (screen: Locator) => Promise<unknown>]
  save?: string
  stored: (world: World) => unknown
  /** What the record holds once both have saved. */
  both: Record<string, unknown>
}

const choose = async (screen: Locator, row: string, option: string) => {
  await tap(screen, new RegExp(`^${row}`))
  await screen.getByRole('dialog').getByText(option, { exact: true }).click()
}

/** The answers in a patient's latest record of that kind, by their titles. */
function answersIn(world: World, patientId: string, kind: string) {
  const record = recordsIn(world).findLast(
    (each) => each.patientId === patientId && each.patientMedicalType === kind,
  )
  const [root] = JSON.parse(record?.parseResult ?? '[]') as ParseNode[]
  return Object.fromEntries((root?.children ?? []).map(({ title, value }) => [title, value]))
}

const EVALUATION_EDITOR = `/pages/patient/evaluation-edit?type=edit&id=${EVALUATION.lungLatest}&teamId=${TEAM.main}`

/** Of the target lesions, of the others and overall. */
const conclusionsIn = (world: World) =>
  [
    ...(found(recordsIn(world), EVALUATION.lungLatest).parseResult ?? '').matchAll(
      /"value":"([^"]*\([A-Z]{2,3}\))"/g,
    ),
  ].map(([, conclusion]) => conclusion)

const CASES: Case[] = [
  {
    record: '生存状态',
    address: `/pages/patient/detail?patientId=${PATIENT.dead}&teamId=${TEAM.main}`,
    async begin(screen) {
      await screen.getByRole('tab', { name: '生存状态' }).click()
      await tap(screen, /已死亡/)
    },
    changes: [
      (screen) => screen.getByLabel('死亡原因').fill('肺炎'),
      (screen) => choose(screen, '获知渠道', '短信'),
    ],
    save: '确定',
    stored: (world) => answersIn(world, PATIENT.dead, 'DeathCertificate'),
    both: { 死亡原因: '肺炎', 获知渠道: '短信' },
  },
  {
    record: '疗效评价',
    address: EVALUATION_EDITOR,
    changes: [
      (screen) => tap(screen.getByRole('region', { name: '非靶病灶评估' }), '完全缓解(CR)'),
      (screen) => tap(screen.getByRole('region', { name: '靶病灶评估', exact: true }), '疾病稳定(SD)'),
    ],
    save: '确定',
    stored: (world) => ({ conclusions: conclusionsIn(world) }),
    both: { conclusions: ['疾病稳定(SD)', '完全缓解(CR)', '疾病稳定(SD)'] },
  },
  {
    record: '自定义预警',
    address: withQuery('/pages/patient/warning/edit', { info: { id: SETTING.platelets, edit: true } }),
    changes: [
      (screen) => screen.getByLabel('自定义范围下限').fill('150'),
      (screen) => screen.getByLabel('自定义范围上限').fill('400'),
    ],
    stored: (world) => rangeOf(found(warningSettingsIn(world), SETTING.platelets)),
    both: { minNormalValue: '150', maxNormalValue: '400' },
  },
  {
    record: '患者分组',
    address: withQuery('/pages/patient/manage/group/group', {
      source: 'setting',
      patientId: PATIENT.bowel,
      teamPatientId: teamPatientId(PATIENT.bowel, TEAM.main),
      teamId: TEAM.main,
    }),
    changes: [
      (screen) => screen.getByRole('checkbox', { name: '化疗中' }).click(),
      (screen) => screen.getByRole('checkbox', { name: '安宁疗护' }).click(),
    ],
    save: '确定',
    stored: (world) => {
      const { groupIds = [] } = teamPatientOf(world, TEAM.main, PATIENT.bowel) ?? {}
      const has = (group: Parameters<typeof groupId>[0]) => groupIds.includes(groupId(group, TEAM.main))
      return { chemo: has('chemo'), palliative: has('palliative') }
    },
    both: { chemo: false, palliative: true },
  },
  {
    record: '患者概览',
    address: `/pages/patient/overview-settings?teamId=${TEAM.main}`,
    changes: [(screen) => tap(screen, '诊断'), (screen) => tap(screen, '检查')],
    save: '确定',
    stored: (world) => {
      const { generalTypes = [] } = found(teamsIn(world), TEAM.main)
      return { diagnoses: generalTypes.includes('Diagnose'), tests: generalTypes.includes('Inspect') }
    },
    both: { diagnoses: false, tests: false },
  },
  {
    record: '个人资料',
    address: '/pages/user/personal',
    begin: (screen) => pickFromMenu(screen, '更多', '编辑'),
    changes: [
      (screen) => screen.getByLabel('我的简介').fill('从医二十年'),
      (screen) => screen.getByLabel('擅长领域').fill('肺癌'),
    ],
    stored: (world) => userOf(world, 'doctor').physician,
    both: { intro: '从医二十年', specialty: '肺癌' },
  },
  {
    record: '不良事件',
    address: `/pages/patient/add-ae?patientId=${PATIENT.lung}&id=ae-lung-vomiting&editType=edit`,
    changes: [
      (screen) => choose(screen, 'CTCAE等级', '4级'),
      (screen) => choose(screen, '不良事件转归', '持续'),
    ],
    save: '提交',
    stored: (world) => found(adverseEventsIn(world), 'ae-lung-vomiting'),
    both: { ctcaeLevel: 'Four', aeOutcome: 'Ongoing' },
  },
  {
    record: 'MDT会诊报告',
    address: `/pages/order/diagnosticReport?tradeId=${CONSULTATION.opinions}&fillInType=ReportToBeFilled&currentIsTeamAdmin=1`,
    changes: [
      (screen) => screen.getByLabel('当前诊断').fill('右肺腺癌，骨转移'),
      (screen) => screen.getByLabel('会诊诊断总结').fill('寡进展'),
    ],
    stored: (world) => found(consultationsIn(world), CONSULTATION.opinions).report,
    both: { diagnosis: '右肺腺癌，骨转移', consultationDiagnosis: '寡进展' },
  },
]

test.describe('two phones at one record keep each other’s changes', () => {
  for (const { record, address, begin, changes, save = '保存', stored, both } of CASES)
    test(record, async ({ app, browser, sandbox }) => {
      const other = await secondPhone(browser, sandbox)
      const phones = [other, app]
      for (const phone of phones) {
        await phone.open(address)
        await begin?.(phone.screen)
      }
      for (const [at, phone] of phones.entries()) {
        await changes[at]?.(phone.screen)
        await tap(phone.screen, save)
        await phone.expectToast('成功')
      }
      expect(stored(sandbox.world)).toMatchObject(both)
    })
})

test('whoever changes what a colleague has just changed is asked', async ({ app, page, screen, sandbox }) => {
  const event = found(adverseEventsIn(sandbox.world), 'ae-lung-vomiting')
  await app.open(`/pages/patient/add-ae?patientId=${PATIENT.lung}&id=${event.id}&editType=edit`)
  await choose(screen, 'CTCAE等级', '5级')
  event.ctcaeLevel = 'Four'
  await tap(screen, '提交')
  await expect(page.getByRole('dialog').last()).toContainText('CTCAE等级刚刚在别处被改过')
  await answer(app, '暂不保存')
  expect(event.ctcaeLevel).toBe('Four')
  await tap(screen, '提交')
  await answer(app, '换成我的')
  await app.expectToast('修改成功')
  expect(found(adverseEventsIn(sandbox.world), 'ae-lung-vomiting').ctcaeLevel).toBe('Five')
})

test('a conclusion that follows from a colleague’s change is seen before it is saved', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const evaluation = found(recordsIn(sandbox.world), EVALUATION.lungLatest)
  await app.open(EVALUATION_EDITOR)
  await tap(screen.getByRole('region', { name: '非靶病灶评估' }), '完全缓解(CR)')
  evaluation.parseResult = evaluation.parseResult?.replaceAll(
    '"value":"部分缓解(PR)"',
    '"value":"疾病进展(PD)"',
  )
  await tap(screen, '确定')
  await expect(page.getByRole('dialog').last()).toContainText('合并后为“疾病进展(PD)”')
  await answer(app, '确定保存')
  await app.expectToast('操作成功')
  expect(conclusionsIn(sandbox.world)).toEqual(['疾病进展(PD)', '完全缓解(CR)', '疾病进展(PD)'])
})

test('what was typed before the app ended goes over what a colleague has saved since', async ({
  app,
  screen,
  sandbox,
}) => {
  const address = `/pages/patient/add-ae?patientId=${PATIENT.lung}&id=ae-lung-vomiting&editType=edit`
  await app.open(address)
  await choose(screen, '不良事件转归', '持续')
  await expect.poll(() => app.stored('form-ae-ae-lung-vomiting')).toBeTruthy()
  await app.restart()
  found(adverseEventsIn(sandbox.world), 'ae-lung-vomiting').ctcaeLevel = 'Four'
  await app.visit(address)
  await app.expectToast(/已恢复\d+月\d+日未保存的内容/)
  await expect(screen.getByText('4级')).toBeVisible()
  await tap(screen, '提交')
  await app.expectToast('修改成功')
  expect(found(adverseEventsIn(sandbox.world), 'ae-lung-vomiting')).toMatchObject({
    ctcaeLevel: 'Four',
    aeOutcome: 'Ongoing',
  })
})
