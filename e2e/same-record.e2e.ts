import type { Locator } from '@playwright/test'
import { adverseEventsIn } from '../sandbox/seed/adverseEvents'
import { ARTICLE, articlesIn } from '../sandbox/seed/articles'
import { CONSULTATION, consultationsIn } from '../sandbox/seed/consultations'
import { issuedPlanId, issuedPlansIn } from '../sandbox/seed/issuedPlans'
import { orvenaTemplatesIn } from '../sandbox/seed/orvena'
import { PATIENT, teamPatientOf } from '../sandbox/seed/patients'
import { PLAN, plansIn } from '../sandbox/seed/plans'
import { replyTemplatesIn } from '../sandbox/seed/replyTemplates'
import { membersOf, TEAM } from '../sandbox/seed/teams'
import { found } from '../sandbox/serve'
import type { World } from '../sandbox/world'
import { answer, tap } from './support/buttons'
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
  /** What the question says yes to that comes then. */
  confirm?: string
  stored: (world: World) => unknown
  /** What the record holds once both have saved. */
  both: Record<string, unknown> | unknown[]
}

const choose = async (screen: Locator, row: string, option: string) => {
  await tap(screen, new RegExp(`^${row}`))
  await screen.getByRole('dialog').getByText(option, { exact: true }).click()
}

/** Adds a node to a plan, so many days after its baseline, with a task. */
async function addVisit(screen: Locator, days: string) {
  const sheet = screen.getByRole('dialog')
  await tap(screen, '添加节点')
  await tap(sheet, days)
  await tap(sheet, '确定')
  await tap(screen.locator(`#taskDay${days}`), '添加任务')
  await sheet.getByText('回院提醒').click()
}
const visitsOn = (...days: number[]): unknown =>
  expect.arrayContaining(
    days.map((nodeTime): unknown => expect.objectContaining({ nodeTime, nodeTimeType: 'Day' })),
  )

const markDoctor = (at: number) => (screen: Locator) => screen.getByRole('checkbox').nth(at).click()

const CASES: Case[] = [
  {
    record: '患者的管理计划',
    address: `/pages/patient/management/edit?id=${issuedPlanId(PLAN.targeted, PATIENT.lung)}`,
    changes: [(screen) => addVisit(screen, '1'), (screen) => addVisit(screen, '2')],
    stored: (world) => found(issuedPlansIn(world), issuedPlanId(PLAN.targeted, PATIENT.lung)),
    both: { nodes: visitsOn(1, 2) },
  },
  {
    record: '团队的管理计划',
    address: `/pages/management-plan/edit?id=${PLAN.targeted}`,
    changes: [
      (screen) => addVisit(screen, '1'),
      (screen) => screen.getByLabel('管理计划名称').fill('靶向随访'),
    ],
    confirm: '确认同步',
    stored: (world) => ({
      ...found(plansIn(world), PLAN.targeted),
      ofPatient: found(issuedPlansIn(world), issuedPlanId(PLAN.targeted, PATIENT.lung)).nodes,
    }),
    both: { planName: '靶向随访', planNodes: visitsOn(1), ofPatient: visitsOn(1) },
  },
  {
    record: '患教文章',
    address: `/pages/article/teaching-edit?type=edit&id=${ARTICLE.chemo}`,
    changes: [
      (screen) => screen.getByRole('textbox', { name: '正文' }).fill('每天饮水两升'),
      (screen) => screen.getByRole('textbox', { name: '标题' }).fill('化疗须知'),
    ],
    save: '提交',
    stored: (world) => found(articlesIn(world), ARTICLE.chemo),
    both: { title: '化疗须知', content: '<p>每天饮水两升</p>' },
  },
  {
    record: '快捷回复模板',
    address: '/pages/reply-template/editTemplate?type=edit&id=reply-template-1',
    changes: [
      (screen) => screen.getByRole('textbox', { name: '内容' }).fill('每日一次，每次一粒'),
      async (screen) => {
        await tap(screen, /^标签/)
        await tap(screen, '心理支持')
        await tap(screen, '完成')
      },
    ],
    save: '确定',
    stored: (world) => found(replyTemplatesIn(world), 'reply-template-1'),
    both: { content: '每日一次，每次一粒', categoryIds: [expect.any(String), expect.any(String)] },
  },
  {
    record: 'Orvena模板',
    address: '/pages/user/orvena/template/index?id=orvena-1',
    changes: [
      (screen) => screen.getByRole('textbox', { name: '内容' }).fill('每日一次，每次一粒'),
      (screen) => screen.getByLabel('问题描述').fill('怎么吃药'),
    ],
    stored: (world) => found(orvenaTemplatesIn(world), 'orvena-1'),
    both: { content: '每日一次，每次一粒', title: '怎么吃药' },
  },
  {
    record: '团队的主管医生',
    address: `/pages/team/doctor?teamId=${TEAM.main}`,
    changes: [markDoctor(2), markDoctor(3)],
    confirm: '变更团队内所有患者的主管医生',
    stored: (world) => membersOf(world, TEAM.main).map(({ isSupervisor }) => isSupervisor),
    both: [true, true, true, true],
  },
  {
    record: '患者的主管医生',
    address: `/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.lung}`,
    begin: (screen) => tap(screen, '变更'),
    changes: [markDoctor(2), markDoctor(3)],
    save: '确定',
    stored: (world) => teamPatientOf(world, TEAM.main, PATIENT.lung)?.supervisorUserIds,
    both: ['doctor', 'colleague-5', 'nurse'],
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
  for (const { record, address, begin, changes, save = '保存', confirm, stored, both } of CASES)
    test(record, async ({ app, browser, sandbox }) => {
      const other = await secondPhone(browser, sandbox)
      const phones = [other, app]
      for (const phone of phones) {
        await phone.open(address, { storage: { 'search_im_step1-guide': 'true' } })
        await begin?.(phone.screen)
      }
      for (const [at, phone] of phones.entries()) {
        await changes[at]?.(phone.screen)
        await tap(phone.screen, save)
        if (confirm) await answer(phone, confirm)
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

test('a template is switched as it stands by now, whatever the screen still shows', async ({
  app,
  screen,
  sandbox,
}) => {
  const template = found(orvenaTemplatesIn(sandbox.world), 'orvena-1')
  await app.open('/pages/user/orvena/template/detail?id=orvena-1')
  await expect(screen.getByText('使用中').first()).toBeVisible()
  template.content = '每日一次，每次一粒'
  await tap(screen, '禁用')
  await answer(app, '确定')
  await expect(screen.getByText('每日一次，每次一粒')).toBeVisible()
  expect(template).toMatchObject({ content: '每日一次，每次一粒', isValid: 'Disable' })

  template.isValid = 'Enable'
  await tap(screen, /设置/)
  await expect(screen.getByRole('switch')).toBeChecked()
})

test('a page takes in what one above it has saved', async ({ app, screen }) => {
  const address = '/pages/user/orvena/template/index?id=orvena-1'
  const question = screen.getByLabel('问题描述')
  await app.open(address)
  await expect(question).not.toHaveValue('')
  await app.visit(`${address}&form=detail`)
  await expect.poll(app.routes).toHaveLength(2)
  await question.fill('怎么吃药')
  await tap(screen, '保存')
  await expect.poll(app.routes).toHaveLength(1)
  await expect(question).toHaveValue('怎么吃药')
})
