import { adverseEventsIn } from '../sandbox/seed/adverseEvents'
import { issuedPlanId, issuedPlansIn } from '../sandbox/seed/issuedPlans'
import { PATIENT } from '../sandbox/seed/patients'
import { PLAN } from '../sandbox/seed/plans'
import { TEAM } from '../sandbox/seed/teams'
import { projectCasesIn } from '../sandbox/seed/todos'
import { found } from '../sandbox/serve'
import type { Sandbox } from '../sandbox/server'
import type { App } from './support/app'
import { answer, tap, tapLast } from './support/buttons'
import { expect, test } from './support/journey'
import { patientPage } from './support/patientPage'
import { secondPhone } from './support/phones'
import { turnWheel } from './support/wheels'

const LUNG_PLAN = issuedPlanId(PLAN.targeted, PATIENT.lung)

interface Case {
  subject: string
  address: string
  /** Goes as far as the last question. */
  ask: (phone: App, isFirst: boolean) => Promise<unknown>
  decide: (phone: App, isFirst: boolean) => Promise<unknown>
  stored: (sandbox: Sandbox) => unknown
  told?: string
}

async function fillEvent({ screen }: App) {
  await tap(screen.getByRole('region', { name: '中性粒细胞' }), '记录AE')
  for (const name of ['是否SAE', '是否与药物相关']) await tap(screen.getByRole('group', { name }), '否')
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
  },
  {
    subject: 'the answer to a symptom report',
    address: '/pages/management-plan/scale-record-detail?id=form-record-1',
    ask: ({ screen }, isFirst) =>
      screen.getByPlaceholder('请输入干预内容').fill(isFirst ? '请多补水' : '请停药'),
    decide: ({ screen }) => tap(screen, '确认发送'),
    stored: (sandbox) => sandbox.received('/form/record/reply-update'),
    told: '不能再修改',
  },
  {
    subject: "a plan's baseline",
    address: patientPage(PATIENT.lung, { current: '0' }),
    async ask({ screen }, isFirst) {
      await tap(screen, /^基线时间/)
      await turnWheel(screen.getByRole('dialog', { name: '基线时间' }), 2, isFirst ? /^03/ : /^04/)
    },
    decide: (phone) => answer(phone, '确定'),
    stored: ({ world }) => found(issuedPlansIn(world), LUNG_PLAN).beginAt,
  },
  {
    subject: "a plan's task",
    address: patientPage(PATIENT.lung, { current: '0' }),
    ask: (phone) => tapLast(nodeOf(phone), '发送'),
    decide: (phone) => answer(phone, '确定'),
    stored: (sandbox) => sandbox.received('/management-plan/patient/task/resend'),
  },
]

test.describe('the second of two phones is told that what it decides has changed', () => {
  for (const { subject, address, ask, decide, stored, told = '该待办已有变化' } of CASES)
    test(subject, async ({ app, browser, sandbox }) => {
      const colleague = await secondPhone(browser, sandbox)
      const before = JSON.stringify(stored(sandbox))
      for (const phone of [colleague, app]) {
        await phone.open(address)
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

test('what a patient has written since is not put away unread', async ({ app, screen, sandbox }) => {
  await app.open('/pages/home/consultation')
  const card = screen.getByRole('article', { name: '林半夏' })
  await tap(card, '不处理')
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
