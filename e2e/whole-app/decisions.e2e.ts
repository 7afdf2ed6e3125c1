import type { Locator } from '@playwright/test'
import type { Account } from '../../sandbox/seed/accounts'
import { adverseEventsIn } from '../../sandbox/seed/adverseEvents'
import { dateText, daysAgo } from '../../sandbox/seed/dates'
import { issuedPlanId, issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { PACKAGE, packagesIn } from '../../sandbox/seed/packages'
import { PATIENT, teamPatientOf } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { prescriptionsIn } from '../../sandbox/seed/prescriptions'
import { TEAM } from '../../sandbox/seed/teams'
import { projectCasesIn } from '../../sandbox/seed/todos'
import { TRANSFER, transfersIn } from '../../sandbox/seed/transfers'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import type { World } from '../../sandbox/world'
import { backgroundBriefly, type App } from '../support/app'
import { answer, button, tap, tapLast } from '../support/buttons'
import { expect, test } from '../support/journey'
import { patientPage } from '../support/patientPage'
import { secondPhone } from '../support/phones'
import { sign } from '../support/signing'
import { turnWheel } from '../support/wheels'

const LUNG_PLAN = issuedPlanId(PLAN.targeted, PATIENT.lung)
const WAITING_ENTRY = `patient-47-of-${TRANSFER.toTeam}`

interface Case {
  subject: string
  address: string
  as?: Account
  /** Does everything up to the last question. */
  ask: (phone: App, isFirst: boolean) => Promise<unknown>
  decide: (phone: App, isFirst: boolean) => Promise<unknown>
  stored: (sandbox: Sandbox) => unknown
  told?: string
  /** A colleague settles the case while the second doctor is still answering the question. */
  settle?: (world: World) => unknown
}

async function fillEvent({ screen }: App) {
  await tap(screen.getByRole('region', { name: '中性粒细胞' }), '记录AE')
  for (const name of ['是否SAE', '是否与药物相关']) await tap(screen.getByRole('group', { name }), '否')
}

async function chooseTeam(screen: Locator) {
  await tap(screen, '同意，下一步')
  await tap(screen, /管理团队/)
  await screen.getByRole('option').first().click()
}

async function giveReason({ screen }: App) {
  await tap(screen, '拒绝')
  await screen.getByRole('textbox').fill('病情不在本组范围')
}

const nodeOf = ({ screen }: App) => screen.getByRole('listitem').filter({ hasText: '靶向开始后2个月' })

const CASES: Case[] = [
  {
    subject: 'an enrolment',
    address: '/pages/home/research',
    async ask({ screen }, isFirst) {
      await tap(screen.getByRole('article').first(), isFirst ? '剔除' : '入组')
      if (isFirst) await screen.getByRole('textbox').fill('撤回知情同意')
    },
    decide: (phone, isFirst) => answer(phone, isFirst ? '确认剔除' : '确认入组'),
    stored: ({ world }) => projectCasesIn(world).filter(({ groupStatus }) => groupStatus),
  },
  {
    subject: 'a warning',
    address: '/pages/patient/warning-record?allTeam=true',
    ask: fillEvent,
    decide: ({ screen }) => tap(screen, '提交'),
    stored: ({ world }) => adverseEventsIn(world).filter(({ type }) => type === 'EarlyWarning'),
    told: '合并到已有的那条',
  },
  {
    subject: 'the answer to a symptom report',
    address: '/pages/management-plan/scale-record-detail?id=form-record-1',
    ask: ({ screen }, isFirst) =>
      screen.getByPlaceholder('请输入干预内容').fill(isFirst ? '请多补水' : '请停药'),
    decide: ({ screen }) => tap(screen, '确认发送'),
    stored: (sandbox) => sandbox.received('/form/record/reply-update'),
    told: '您的回复未发送',
  },
  {
    subject: "a plan's baseline",
    address: patientPage(PATIENT.lung, { current: '0' }),
    async ask({ screen }, isFirst) {
      await tap(screen, /^基线时间/)
      // With these days no task is lost, so there is no further question.
      const sheet = screen.getByRole('dialog', { name: '基线时间' })
      for (const [index, part] of dateText(daysAgo(isFirst ? 58 : 57))
        .split('-')
        .entries())
        await turnWheel(sheet, index, new RegExp(`^${part}`))
    },
    decide: (phone) => answer(phone, '完成'),
    stored: ({ world }) => requireRow(issuedPlansIn(world), LUNG_PLAN).beginAt,
    told: '该管理计划已有变化',
  },
  {
    subject: "a plan's task",
    address: patientPage(PATIENT.lung, { current: '0' }),
    ask: (phone) => tapLast(nodeOf(phone), '发送'),
    decide: (phone) => answer(phone, '确定'),
    stored: (sandbox) => sandbox.received('/management-plan/patient/task/resend'),
  },
  {
    subject: 'a check-in',
    address: '/pages/patient/request-list',
    async ask({ screen }, isFirst) {
      await screen.getByRole('checkbox', { name: '金樱子' }).click()
      await (isFirst ? tap(screen, '拒绝') : chooseTeam(screen))
    },
    decide: (phone, isFirst) => answer(phone, isFirst ? '确定' : '确认通过'),
    stored: (sandbox) => sandbox.received('/team/patient/request/audit'),
    settle: (world) =>
      Object.assign(teamPatientOf(world, TEAM.main, PATIENT.waiting) ?? {}, { status: 'Rejected' }),
  },
  {
    subject: 'a transfer',
    address: patientPage('patient-47', {
      teamId: TEAM.outside,
      source: 'teamReferral',
      filter: 'transApply',
      showTransferButton: 'true',
      transferId: TRANSFER.toTeam,
      transferPatientId: WAITING_ENTRY,
    }),
    ask: (phone, isFirst) => (isFirst ? tap(phone.screen, '通过审核') : giveReason(phone)),
    decide: (phone, isFirst) => answer(phone, isFirst ? '不同步' : '确定'),
    stored: (sandbox) => sandbox.received('/team/patient/transfer/request/audit'),
    settle: (world) =>
      (requireRow(requireRow(transfersIn(world), TRANSFER.toTeam).entries, WAITING_ENTRY).status = 'Invalid'),
  },
  {
    subject: 'a package',
    address: `/pages/order/follow-detail?id=${PACKAGE.unconfirmed}`,
    async ask({ screen }, isFirst) {
      if (isFirst) return tap(screen, '确认订单')
      await tap(screen, '拒绝')
      await tap(screen, '确认拒绝')
      await screen.getByRole('textbox').fill('下月起停诊')
    },
    decide: (phone, isFirst) => answer(phone, isFirst ? '确认' : '确认拒绝'),
    stored: (sandbox) => sandbox.received('/trade/action'),
    settle: (world) => (requireRow(packagesIn(world), PACKAGE.unconfirmed).status = 'InServer'),
  },
  {
    subject: 'a prescription',
    address: '/pages/inquiry/add-prescription?prescriptionId=prescription-submitted',
    as: 'pharmacist',
    async ask({ screen }, isFirst) {
      await tap(screen, isFirst ? '通过并电子签名' : '审核拒绝')
      if (!isFirst) await screen.getByRole('checkbox', { name: '重复用药' }).click()
    },
    decide: (phone, isFirst) => (isFirst ? sign(phone) : tap(phone.screen, '提交')),
    stored: ({ world }) => requireRow(prescriptionsIn(world), 'prescription-submitted').status,
    settle: (world) => (requireRow(prescriptionsIn(world), 'prescription-submitted').status = 'AuditReject'),
  },
]

test.describe('a decision that a colleague has just made on another phone is not made again', () => {
  for (const { subject, address, as, ask, decide, stored, told = '该待办已有变化' } of CASES)
    test(subject, async ({ app, browser, sandbox }) => {
      const colleague = await secondPhone(browser, sandbox)
      const before = JSON.stringify(stored(sandbox))
      for (const phone of [colleague, app]) {
        await phone.open(address, { as })
        await ask(phone, phone === colleague)
      }
      await decide(colleague, true)
      await expect.poll(() => JSON.stringify(stored(sandbox))).not.toBe(before)
      const first = structuredClone(stored(sandbox))

      await decide(app, false)
      await expect(app.page.getByText(told)).toBeVisible()
      expect(stored(sandbox)).toEqual(first)
    })
})

test.describe('a question closes, and says why, once a colleague has settled it', () => {
  for (const { subject, address, as, ask, settle } of CASES)
    if (settle)
      test(subject, async ({ app, page, sandbox }) => {
        await app.open(address, { as })
        await ask(app, false)
        settle(sandbox.world)
        await backgroundBriefly(page)
        await app.expectToast('该待办已有变化')
        await expect(page.getByRole('dialog')).toHaveCount(0)
      })
})

test('an old row whose adverse event a colleague has recorded shows that event', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/warning-record?allTeam=true')
  const row = screen.getByRole('region', { name: '中性粒细胞' })
  await expect(row).toBeVisible()
  const about = { patientId: PATIENT.breast, fromId: 'warning-8-ANC', type: 'EarlyWarning' }
  adverseEventsIn(sandbox.world).push({ ...about, id: 'ae-new', aeName: '粒细胞缺乏伴发热' })
  await tap(row, '记录AE')
  await app.expectToast('该待办已有变化')
  await expect(screen).toContainText('粒细胞缺乏伴发热')
  await expect(button(screen, '提交')).toBeHidden()
  await app.back()
  await app.expectRoute('pages/patient/warning-record')
  await expect(button(row, 'AE详情')).toBeVisible()
})

test('a to-do is not ignored if the patient has written again while the app asks', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/home/consultation')
  const card = screen.getByRole('article', { name: '林半夏' })
  await tap(card, '不处理')
  await expect(screen.getByRole('dialog')).toContainText('忽略此条待办？\n林半夏')
  sandbox.control('patientWrites', {
    patient: PATIENT.lung,
    team: TEAM.main,
    text: '我刚才便血了，头晕，站不起来',
  })
  const waiting = await card.getByText('条超时待回复').textContent()
  await tap(screen, '是')
  await app.expectToast('该待办已有变化')
  await expect(card).toBeVisible()
  await expect(card).not.toContainText(waiting ?? '')
  expect(sandbox.received('/followup/physician/task/operate')).toEqual([])
})

test('a to-do that could not be checked for changes is not ignored yet, and can be tried again', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/home/consultation')
  const card = screen.getByRole('article', { name: '林半夏' })
  await tap(card, '不处理')
  sandbox.control('dropNext', { path: '/app/home/followup' })
  await tap(screen, '是')
  await expect(app.toast).toHaveText('网络不稳定')
  await tap(card, '不处理')
  await tap(screen, '是')
  await app.expectToast('操作成功')
  expect(sandbox.received('/followup/physician/task/operate')).toHaveLength(1)
})

test('no word of success for a call that was lost while a colleague settled the to-do', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open('/pages/home/research')
  const card = screen.getByRole('article').first()
  const patient = (await card.getAttribute('aria-label')) ?? ''
  await page.route('**/vevaru/projectCase/updateGroupStatus', async (route) => {
    const { caseId } = route.request().postDataJSON() as { caseId: string }
    const row = projectCasesIn(sandbox.world).find((each) => each.caseId === caseId)
    Object.assign(row ?? {}, { groupStatus: 'Deleted', waitsFor: undefined })
    await route.abort()
  })
  await tap(card, '入组')
  await answer(app, '确认入组')
  await app.expectToast('网络不稳定')
  await expect(screen.getByRole('article', { name: patient })).toBeHidden()
  await expect(app.toast.getByText('成功')).toHaveCount(0)
})
