// Screens update while they are open. A tap must not hit a row that has only just moved under the finger.
import type { Locator, Page } from '@playwright/test'
import { inquiriesIn } from '../../sandbox/seed/inquiries'
import { issuedPlanId, issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { MEETING, meetingsIn } from '../../sandbox/seed/meetings'
import { PACKAGE, packagesIn } from '../../sandbox/seed/packages'
import { PATIENT, patientsIn, teamPatientOf } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { recordsIn } from '../../sandbox/seed/records'
import { RECORD } from '../../sandbox/seed/records/courses'
import { TEAM } from '../../sandbox/seed/teams'
import { TRANSFER, transfersIn } from '../../sandbox/seed/transfers'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import { connectionsIn } from '../../sandbox/socket'
import { backgroundBriefly } from '../support/app'
import { button, tap } from '../support/buttons'
import { openChat } from '../support/chat'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { patientPage } from '../support/patientPage'

const storage = {
  teamId: TEAM.main,
  isRecordComplete: 1,
  'search_list_step1-guide': 'true',
  'search_im_step1-guide': 'true',
} as const

async function tapAtOnce(page: Page, target: Locator) {
  const { x = 0, y = 0 } = (await target.boundingBox()) ?? {}
  await page.touchscreen.tap(x + 10, y + 10)
}

/** Removes the first row from a list's reply, as if a colleague had dealt with it. The others fill a single page. */
const loseFirstRow = (page: Page, path: string) =>
  page.route(`**${path}`, async (route) => {
    const response = await route.fetch()
    const reply = (await response.json()) as { list: unknown[] }
    const list = reply.list.slice(1)
    const paging = { total: list.length, page_total: 1, next_page: false }
    await route.fulfill({ response, json: { ...reply, ...paging, list } })
  })

const LISTS = [
  ['/pages/home/research?current=1', '/vevaru/projectCase/app/home/caseList', '维持入组'],
  ['/pages/home/daily', '/bi/patientEvaluation/evaluationMissing', '不处理'],
  ['/pages/order/list?current2=2', '/trade/unify-list', '确认订单'],
  ['/pages/im/symptom-scale-list', '/form/record/list', '去处理'],
  ['/pages/patient/warning-record?allTeam=true', '/earlyWarningRecord/list4Sort', '知道了'],
  ['/pages/patient/request-list', '/team/patient/request/list', '查看详情'],
] as const

for (const [address, path, action] of LISTS)
  test(`after a refresh a tap does nothing to a row that has just moved: ${action}`, async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    const rows = screen.getByRole('article')
    const next = button(rows.first(), action)
    await page.clock.install()
    await app.open(address, { storage })
    await expect(next).toBeVisible()
    const count = await rows.count()
    await loseFirstRow(page, path)
    await page.clock.pauseAt(Date.now() + 60_000)
    await backgroundBriefly(page)
    await expect(rows).toHaveCount(count - 1)

    // The tap's own call or question would get in the way of the next tap.
    for (const write of ['/vevaru/projectCase/updateGroupStatus', '/earlyWarningRecord/status/update'])
      sandbox.control('holdNext', { path: write })
    await tapAtOnce(page, next)
    await page.clock.resume()
    await next.click()
  })

interface Screen {
  subject: string
  address: string
  /** What a colleague or a patient changes, and the text that then shows. */
  change: (sandbox: Sandbox) => unknown
  shown: string
  /** The field that the doctor is writing in, if there is one. */
  write?: (screen: Locator) => Promise<Locator>
}

const noteAllergy =
  (patientId: string) =>
  ({ world }: Sandbox) =>
    Object.assign(teamPatientOf(world, TEAM.main, patientId) ?? {}, { remark: '青霉素过敏' })

const CHAT = `/pages/inquiry/index?patient_id=${PATIENT.lung}&team_id=${TEAM.main}`

const SCREENS: Screen[] = [
  {
    subject: 'the meetings',
    address: '/pages/medical/index',
    change: ({ world }) => (requireRow(meetingsIn(world), MEETING.finished).meetingTopic = '改期讨论'),
    shown: '改期讨论',
  },
  {
    subject: 'a meeting',
    address: `/pages/medical/medical-detail?id=${MEETING.planned}`,
    change: ({ world }) => (requireRow(meetingsIn(world), MEETING.planned).remark += '病理科请带切片。'),
    shown: '病理科请带切片',
  },
  {
    subject: 'the transfer requests, while a refusal is typed',
    address: '/pages/team/transfer/transfer-request',
    async write(screen) {
      await tap(screen.getByRole('listitem').first(), '拒绝')
      return screen.getByRole('textbox')
    },
    change: ({ world }) => (requireRow(transfersIn(world), TRANSFER.toDoctor).reason = '患者搬家'),
    shown: '患者搬家',
  },
  {
    subject: 'the check-ins',
    address: '/pages/patient/request-list',
    change: (sandbox) => sandbox.control('patientChecksIn', { name: '钟紫草', doctor: 'doctor' }),
    shown: '钟紫草',
  },
  {
    subject: 'the orders',
    address: '/pages/order/list?current2=2',
    change: ({ world }) =>
      packagesIn(world).unshift({
        ...requireRow(packagesIn(world), PACKAGE.unconfirmed),
        id: 'package-new',
        patientId: PATIENT.stomach,
      }),
    shown: '石决明',
  },
  {
    subject: 'an order, while a refusal is typed',
    address: `/pages/order/follow-detail?id=${PACKAGE.unconfirmed}`,
    async write(screen) {
      await tap(screen, '拒绝')
      await tap(screen, '确认拒绝')
      return screen.getByRole('textbox')
    },
    change: noteAllergy(PATIENT.bowel),
    shown: '青霉素过敏',
  },
  {
    subject: "a patient's plans",
    address: patientPage(PATIENT.lung, { current: '0' }),
    change: ({ world }) => {
      const plan = requireRow(issuedPlansIn(world), issuedPlanId(PLAN.targeted, PATIENT.lung))
      for (const note of plan.nodes[3]?.remarks ?? []) note.remark = '加做骨密度检查'
    },
    shown: '加做骨密度检查',
  },
  {
    subject: "a patient's page",
    address: patientPage(PATIENT.lung),
    change: noteAllergy(PATIENT.lung),
    shown: '青霉素过敏',
  },
  {
    subject: 'the supervisors in a chat, while an answer is typed',
    address: CHAT,
    write: (screen) => Promise.resolve(screen.getByRole('textbox')),
    change: ({ world }) =>
      Object.assign(teamPatientOf(world, TEAM.main, PATIENT.lung) ?? {}, { supervisorUserIds: [] }),
    shown: '当前主管医生：暂无',
  },
  {
    subject: 'a lab report, while feedback is typed',
    address: `/pages/patient/recorddetail/detail?id=${RECORD.lungBlood}`,
    async write(screen) {
      await tap(screen, '反馈')
      return screen.getByRole('textbox')
    },
    change({ world }) {
      const report = requireRow(recordsIn(world), RECORD.lungBlood)
      report.parseResult = report.parseResult?.replace('3.2', '13.2')
    },
    shown: '13.2',
  },
]

for (const { subject, address, change, shown, write } of SCREENS)
  test(`changes by others show on the return to the app: ${subject}`, async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    const body = screen.getByRole('main')
    await app.open(address, { storage })
    await page.waitForLoadState('networkidle')
    await expect(screen.getByText(shown)).toHaveCount(0)
    await body.evaluate((main) => main.scrollTo(0, 150))
    const read = await page.evaluateHandle(() => document.elementFromPoint(100, 500))
    const placeOf = () =>
      read.evaluate((line) => (line?.isConnected ? line.getBoundingClientRect().top : NaN))
    const place = await placeOf()
    const field = await write?.(screen)
    await field?.fill('先天性心脏病')
    change(sandbox)
    await backgroundBriefly(page)
    await expect(screen.getByText(shown).first()).toBeAttached()
    await expect.poll(placeOf).toBeCloseTo(place, 0)
    if (field) await expect(field).toHaveValue('先天性心脏病')
  })

test('the counts of orders and check-ins are updated while the screen stays open', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await page.clock.install()
  await app.open('/pages/home', { storage })
  await expect(button(screen, '+4 个人问诊')).toBeVisible()
  const waiting = inquiriesIn(sandbox.world).find(({ status }) => status === 'Confirm')
  Object.assign(waiting ?? {}, { status: 'Completed' })
  await page.clock.fastForward(30_000)
  await expect(button(screen, '+3 个人问诊')).toBeVisible()

  await tap(screen, /^患者/)
  const checkIns = screen.getByRole('navigation', { name: '待办' }).getByRole('button', { name: '患者报到' })
  const count = parseInt(await checkIns.innerText())
  sandbox.control('patientChecksIn', { name: '钟紫草', doctor: 'doctor' })
  await page.clock.fastForward(30_000)
  await expect(checkIns).toHaveText(new RegExp(`^${count + 1}\\D`))
})

test('a tap on the home opens nothing that has just come to stand there', async ({ app, page, screen }) => {
  const cell = screen.getByRole('group', { name: '日常管理' }).getByRole('button').nth(1)
  await page.clock.install()
  await app.open('/pages/home', { storage })
  await expect(cell).toContainText('疗效评价')
  // The server no longer counts any evaluation.
  await page.route('**/app/home/backlog', async (route) => {
    const response = await route.fetch()
    await route.fulfill({
      response,
      body: (await response.text()).replace(/"疗效评价","count":\d+/, '"疗效评价"'),
    })
  })
  await page.clock.pauseAt(Date.now() + 60_000)
  await expect(cell).toContainText('管理计划')

  await tapAtOnce(page, cell)
  await page.clock.resume()
  await cell.click()
  await app.expectRoute('pages/home/daily')
  expect(await app.routes()).toEqual(['pages/home', 'pages/home/daily'])
})

test('a tap opens no chat that has just moved there', async ({ app, page, screen, sandbox }) => {
  const room = screen.getByRole('listitem').first()
  await page.clock.install()
  const connected = page.waitForEvent('websocket')
  await app.open('/pages/message/index', { storage })
  await expect(room).toBeVisible()
  await expect.poll(() => connectionsIn(sandbox.world)).toHaveLength(1)
  await interrupt(sandbox, '/im/chat-room/listWithMessage', async () => {
    await page.clock.pauseAt(Date.now() + 60_000)
    const heard = (await connected).waitForEvent('framereceived', ({ payload }) =>
      String(payload).includes('CONVERSATION_LIST_UPDATED'),
    )
    sandbox.control('patientWrites', { team: TEAM.paid, patient: PATIENT.breast, text: '彩超做好了' })
    await heard
    await page.clock.runFor(3000)
  })
  // The clock stands still when the reply arrives, so the row has only just moved.
  sandbox.control('release')
  await expect(room).toContainText('彩超做好了')

  await tapAtOnce(page, room)
  await page.clock.resume()
  await room.click()
  await app.expectRoute('pages/inquiry/index')
  expect(await app.routes()).toEqual(['pages/message/index', 'pages/inquiry/index'])
})

test('a tap sends no suggested answer that has just moved there', async ({ app, page, sandbox }) => {
  await page.clock.install()
  const log = await openChat(app, sandbox)
  const sends = log.getByRole('button', { name: '确认发送' })
  const meant = sandbox.control('suggestAnswer', {})
  await expect(sends).toHaveCount(1)
  await page.clock.pauseAt(Date.now() + 60_000)
  sandbox.control('suggestAnswer', { question: '还要吃药吗？', answer: '先停药。' })
  await expect(sends).toHaveCount(2)
  await expect(sends.last()).toBeInViewport({ ratio: 1 })
  // The suggestion would ignore a click in the first moment after it was drawn.
  await page.clock.runFor(100)

  await tapAtOnce(page, sends.last())
  await page.clock.resume()
  await sends.first().click()
  await expect(sends).toHaveCount(1)
  await expect.poll(() => sandbox.received('/orvenaReplyTemplate/send')).toMatchObject([{ autoMsgId: meant }])
})

test('the list that a pharmacist keeps open shows a new prescription by itself', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const path = '/prescription/list'
  const rows = screen.getByRole('article')
  await page.clock.install()
  await loseFirstRow(page, path)
  await app.open('/pages/inquiry/prescription', { as: 'pharmacist' })
  await expect(rows.first()).toBeVisible()
  const count = await rows.count()
  await page.unrouteAll({ behavior: 'wait' })
  sandbox.control('failNext', { path, message: '服务繁忙' })
  const asked = sandbox.received(path).length
  await page.clock.fastForward(30_000)
  await expect.poll(() => sandbox.received(path).length).toBeGreaterThan(asked)
  await expect(app.toast).toHaveCount(0)
  // The app polls again some time after it has got the last reply.
  await expect(async () => {
    await page.clock.fastForward(30_000)
    await expect(rows).toHaveCount(count + 1, { timeout: 1000 })
  }).toPass()
})

test('a remark that a colleague has changed shows in the open chat, and replaces no typed text', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const note = (remark: string) =>
    Object.assign(teamPatientOf(sandbox.world, TEAM.main, PATIENT.lung) ?? {}, { remark })
  const text = screen.getByRole('textbox')
  await app.open(CHAT, { storage })
  await text.fill('您好')
  note('青霉素过敏')
  await backgroundBriefly(page)
  await expect(screen.getByText('(青霉素过敏)')).toBeVisible()
  await expect(text).toHaveValue('您好')
  requireRow(patientsIn(sandbox.world), PATIENT.lung).isDeath = true
  await backgroundBriefly(page)
  await expect(screen.getByText('患者已去世，不能发送消息')).toBeVisible()

  await app.open(`/pages/patient/remark?patientId=${PATIENT.lung}&teamId=${TEAM.main}&isPermission=true`)
  await expect(text).toHaveValue('青霉素过敏')
  note('青霉素、头孢过敏')
  await backgroundBriefly(page)
  await expect(text).toHaveValue('青霉素、头孢过敏')
  await text.fill('已换药')
  note('磺胺过敏')
  await backgroundBriefly(page)
  await expect(text).toHaveValue('已换药')
})

test('a node of a plan stays unfolded when the plan refreshes', async ({ app, page, screen, sandbox }) => {
  const { nodes } = requireRow(issuedPlansIn(sandbox.world), issuedPlanId(PLAN.targeted, PATIENT.lung))
  const sends = screen.getByRole('button', { name: '确认发送' })
  const sent = () => sandbox.received('/management-plan/patient/task/back-hospital/confirm')
  await page.clock.install()
  await app.open(patientPage(PATIENT.lung, { current: '0' }), { storage })
  await expect(sends).toHaveCount(1)
  await tap(screen, /靶向开始后6个月/)
  await expect(sends).toHaveCount(2)
  await sends.last().scrollIntoViewIfNeeded()
  const voice = screen.getByText('复查前的注意事项')
  await expect(voice).toBeVisible()

  await page.clock.pauseAt(Date.now() + 60_000)
  // A colleague takes a task out of the node above.
  nodes[3]?.tasks.pop()
  await backgroundBriefly(page)
  await expect(voice).toBeHidden()
  await tapAtOnce(page, sends.last())
  await page.clock.resume()
  await expect(sends).toHaveCount(2)
  expect(sent()).toEqual([])
  await sends.last().click()
  await expect.poll(sent).toHaveLength(1)
})
