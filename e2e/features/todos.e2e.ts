import dayjs from 'dayjs'
import { hospitalReturns } from '../../sandbox/plans/appointments'
import { dateText } from '../../sandbox/seed/dates'
import { issuedPlansIn } from '../../sandbox/seed/issuedPlans'
import { groupId } from '../../sandbox/seed/patientGroups'
import { PATIENT, patientsIn, teamPatientId, teamPatientOf } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { projectCasesIn, settledIn, todosIn } from '../../sandbox/seed/todos'
import { requireRow } from '../../sandbox/serve'
import { answer, button } from '../support/buttons'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { openOnTop } from '../support/openOnTop'
import { currentTab } from '../support/patientPage'

test('twenty-five to-dos are worked off while scrolling: none is skipped, none shows twice @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  test.slow()
  await app.open('/pages/home/daily')
  const cards = screen.getByRole('article')
  const tab = screen.getByRole('tab', { selected: true })

  for (let left = 25; left > 0; left--) {
    await expect(tab).toHaveText(`疗效评价(${left})`)
    if (left === 22) {
      await expect(async () => {
        await screen.getByRole('main').evaluate((main) => main.scrollTo(0, main.scrollHeight))
        await expect(screen.getByText('没有更多了')).toBeVisible({ timeout: 300 })
      }).toPass()
      const names = await cards.evaluateAll((all) => all.map(({ ariaLabel }) => ariaLabel))
      expect([names.length, new Set(names).size]).toEqual([22, 22])
      // The list loads as many rows as it showed before, so that it stays in place.
      await cards.last().getByRole('button', { name: '查看详情' }).click()
      await app.expectRoute('pages/patient/detail')
      await app.back()
      const asked = () => sandbox.received('/bi/patientEvaluation/evaluationMissing').at(-1)
      await expect.poll(asked).toMatchObject({ page: 1, size: 30 })
    }
    await cards.first().getByRole('button', { name: '不处理' }).click()
    await screen.getByRole('button', { name: '患者失访' }).click()
    await screen.getByRole('button', { name: '确定' }).click()
  }

  await expect(tab).toHaveText('疗效评价(0)')
  await expect(screen.getByText('暂无数据')).toBeVisible()
  expect(new Set(sandbox.received('/userBacklog/status').map(({ ubId }) => ubId)).size).toBe(25)
})

test("putting off needs a day, and one patient's remark never reaches the next", async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/home/daily')
  const leave = screen.getByRole('button', { name: '不处理' })
  await leave.first().click()
  await screen.getByLabel('备注').fill('已转外院')
  await screen.getByRole('button', { name: '关闭' }).click()

  await leave.nth(1).click()
  await screen.getByRole('button', { name: '未到评估日期' }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  await app.expectToast('请选择提醒日期')
  const tomorrow = dayjs().add(1, 'day')
  await screen.getByRole('button', { name: '自定义提醒日期' }).click()
  await screen.getByRole('button', { name: String(tomorrow.date()), exact: true }).click()
  await screen.getByRole('button', { name: '确定' }).click()

  await app.expectToast('操作成功')
  expect(sandbox.received('/userBacklog/status')).toMatchObject([
    {
      ubId: 'todo-evaluation-2',
      resultType: 'Arrived',
      remark: '',
      cutoffTime: tomorrow.format('YYYY-MM-DD'),
    },
  ])
})

test('a refused answer leaves the sheet open with what was filled in', async ({ app, screen, sandbox }) => {
  const tap = (name: string) => screen.getByRole('button', { name, exact: true }).first().click()
  sandbox.control('failNext', { path: '/userBacklog/status', message: '服务繁忙' })
  await app.open('/pages/home/daily')
  await tap('不处理')
  await tap('患者失访')
  await screen.getByLabel('备注').fill('电话已停机')
  await tap('确定')
  await app.expectToast('服务繁忙')
  await expect(screen.getByLabel('备注')).toHaveValue('电话已停机')
  await tap('关闭')
  await tap('不处理')
  await tap('确定')
  await expect(screen.getByRole('dialog')).toBeHidden()

  sandbox.control('failNext', { path: '/vevaru/projectCase/updateGroupStatus', message: '服务繁忙' })
  await app.open('/pages/home/research?current=2')
  await tap('剔除')
  await screen.getByRole('textbox').fill('撤回知情同意')
  await tap('确认剔除')
  await app.expectToast('服务繁忙')
  await tap('确认剔除')
  await expect(screen.getByRole('dialog')).toBeHidden()
  expect(sandbox.received('/userBacklog/status').map(({ remark }) => remark)).toEqual(
    Array(2).fill('电话已停机'),
  )
})

test('a to-do that a colleague has seen to meanwhile leaves the list', async ({ app, screen, sandbox }) => {
  await app.open('/pages/home/daily')
  const card = screen.getByRole('article').first()
  const name = (await card.getAttribute('aria-label')) ?? ''
  await card.getByRole('button', { name: '不处理' }).click()
  const todo = todosIn(sandbox.world).find(
    ({ patientId }) => requireRow(patientsIn(sandbox.world), patientId).name === name,
  )
  settledIn(sandbox.world).set(todo?.id ?? '', {})
  await screen.getByRole('button', { name: '患者失访' }).click()
  await screen.getByRole('button', { name: '确定' }).click()
  await app.expectToast('该待办已有变化')
  await expect(screen.getByRole('dialog')).toBeHidden()
  await expect(screen.getByRole('article', { name })).toBeHidden()
  await expect(screen.getByRole('tab', { name: '疗效评价(24)' })).toBeVisible()
})

test('a reminder after a data check asks which records are meant if several are missing', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/home/daily?current=2')
  const remind = screen.getByRole('button', { name: '提醒患者' }).first()
  await expect(remind).toBeVisible()
  const patient = requireRow(patientsIn(sandbox.world), PATIENT.longName)
  patient.isDeath = true
  await remind.click()
  await app.expectToast('患者已去世')
  expect(sandbox.received('/mp/rulingRecord/pc/remindPatient')).toEqual([])
  patient.isDeath = false
  await remind.click()
  await expect(screen.getByRole('article')).toHaveCount(5)
  await remind.click()
  await screen.getByRole('checkbox', { name: '全选' }).click()
  await screen.getByRole('button', { name: '发送' }).click()
  await expect(screen.getByRole('tab', { selected: true })).toHaveText('数据核查(4)')
  expect(sandbox.received('/mp/rulingRecord/pc/remindPatient').map((body) => body.moduleList)).toEqual([
    ['CT检查'],
    ['血常规', '肝肾功能'],
  ])

  await screen.getByRole('button', { name: '规则说明' }).click()
  await expect(screen.frameLocator('iframe').getByRole('heading', { name: '数据核查' })).toBeVisible()
})

test('a floating button does not come out over the buttons of rows that have just moved', async ({
  app,
  page,
  screen,
}) => {
  await page.clock.install()
  await app.open('/pages/home/daily?current=2')
  await expect(screen.getByRole('article')).toHaveCount(6)
  await page.clock.pauseAt(Date.now() + 60_000)
  await screen.getByRole('button', { name: '提醒患者' }).first().click()
  await expect(screen.getByRole('article')).toHaveCount(5)
  await page.clock.runFor(400)
  await expect(screen.getByRole('button', { name: '规则说明' })).not.toBeInViewport({ ratio: 1 })
})

test('the tab that was tapped last shows, also while another one loads', async ({ app, screen, sandbox }) => {
  await app.open('/pages/home/research')
  await expect(screen.getByRole('article').first()).toBeVisible()
  await interrupt(sandbox, '/vevaru/projectCase/app/home/caseList', () =>
    screen.getByRole('tab', { name: '数据缺失' }).click(),
  )
  await screen.getByRole('tab', { name: '其他' }).click()
  await expect(screen.getByRole('button', { name: '剔除' }).first()).toBeVisible()
  await expect(screen.getByRole('tab', { selected: true })).toContainText('其他')
})

test('cases are filtered, enrolled and excluded; another tab starts unfiltered @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const tap = (name: string) => screen.getByRole('button', { name, exact: true }).first().click()
  const decided = () => projectCasesIn(sandbox.world).filter((row) => row.groupStatus)
  await app.open('/pages/home/research')
  await tap('团队')
  await tap('项目')
  await screen.getByRole('option', { name: '肺癌真实世界研究' }).click()
  await tap('确定')
  await tap('入组')
  await tap('确认入组')
  await app.expectToast('入组成功')

  await screen.getByRole('tab', { name: '其他' }).click()
  await tap('剔除')
  await tap('确认剔除')
  await app.expectToast('请填写剔除理由')
  await screen.getByRole('textbox').fill('撤回知情同意')
  await tap('我再想想')
  await page.getByRole('button', { name: '继续填写' }).click()
  await tap('确认剔除')
  await expect(screen.getByRole('tab', { selected: true })).toHaveText('其他(1)')
  expect(decided()).toHaveLength(2)
  expect(decided()).toContainEqual(
    expect.objectContaining({ groupStatus: 'Group', projectId: 'project-lung' }),
  )
  expect(decided()).toContainEqual(
    expect.objectContaining({ groupStatus: 'Deleted', remark: '撤回知情同意' }),
  )
  expect(sandbox.received('/vevaru/projectCase/app/home/caseList').at(-1)?.query?.projectIdList).toEqual([])
})

test('an overdue follow-up is ignored only once the server agrees', async ({ app, screen, sandbox }) => {
  await app.open('/pages/home/consultation')
  const card = screen.getByRole('article', { name: '林半夏' })
  async function ignore() {
    await card.getByRole('button', { name: '不处理' }).click()
    await screen.getByRole('button', { name: '是', exact: true }).click()
  }
  sandbox.control('failNext', { path: '/followup/physician/task/operate', message: '服务繁忙' })
  await ignore()
  await app.expectToast('服务繁忙')
  await expect(card).toContainText('条超时待回复')
  await ignore()
  await expect(card).toHaveCount(0)
})

test('an inquiry leads into its chat', async ({ app, screen }) => {
  await app.open('/pages/home/consultation?current=1')
  await screen.getByRole('article', { name: '石决明' }).getByRole('button', { name: '进入问诊' }).click()
  await app.expectRoute('pages/inquiry/index')
  await expect
    .poll(() => app.tracked('doc_home_inquiry_personal'))
    .toMatchObject([{ patientId: PATIENT.stomach, name: '进入问诊' }])
})

for (const [list, name, tab] of [
  ['daily', '查看详情', '概览'],
  ['daily', '去添加', '疗效评价'],
  ['daily?current=1', '设置基线', '管理计划'],
  ['research?current=1', '去添加', '疗效评价'],
] as const) {
  test(`“${name}” in ${list} opens the patient on ${tab}`, async ({ app, screen }) => {
    await app.open(`/pages/home/${list}`)
    const card = screen
      .getByRole('article')
      .filter({ has: app.page.getByRole('button', { name }) })
      .first()
    const patient = (await card.getAttribute('aria-label')) ?? ''
    await card.getByRole('button', { name }).click()
    await expect(currentTab(screen)).toContainText(tab)
    await expect(screen).toContainText(patient)
  })
}

test("a case carries its project's tag once it is enrolled", async ({ app, screen, sandbox }) => {
  const { world } = sandbox
  await app.open('/pages/home/research')
  await screen
    .getByRole('article')
    .filter({ hasText: '肺癌真实世界研究' })
    .first()
    .getByRole('button', { name: '入组' })
    .click()
  await screen.getByRole('button', { name: '确认入组' }).click()
  await app.expectToast('入组成功')
  const { teamId = '', patientId } = projectCasesIn(world).find((row) => row.groupStatus) ?? {}
  expect(teamPatientOf(world, teamId, patientId)?.groupIds).toContain(groupId('study', teamId))
})

test("the home counts no to-dos for patients who have died or carry the project's tag", async ({
  app,
  screen,
  sandbox,
}) => {
  const { world } = sandbox
  const tab = screen.getByRole('tab', { selected: true })
  await app.open('/pages/home/research', { storage: { teamId: TEAM.main } })
  await expect(tab).toHaveText('待入组(5)')
  const card = screen.getByRole('article').filter({ hasText: '肺癌真实世界研究' }).first()
  const name = await card.getAttribute('aria-label')
  const { id } = patientsIn(world).find((patient) => patient.name === name)!
  const query = `source=setting&patientId=${id}&teamPatientId=${teamPatientId(id, TEAM.main)}`
  await openOnTop(app.page, 'pages/patient/manage/tag/tag', `/pages/patient/manage/tag/tag?${query}`)
  await button(screen, '肺癌真实世界研究').click()
  await button(screen, '确定').click()
  await answer(app, '确认入组')
  await expect(tab).toHaveText('待入组(4)')
  await expect(screen.getByRole('article', { name: name! })).toBeHidden()

  const task = issuedPlansIn(world)
    .flatMap(({ nodes }) => nodes.flatMap(({ tasks }) => tasks))
    .find((each) => each.id === hospitalReturns(world)[0]?.id)
  Object.assign(task!, { postponedTo: dateText() })
  await app.open()
  await expect(screen.getByRole('tab')).toHaveText(['回院提醒(1)', '今日入院(2)', 'MDT问诊(1)'])
  for (const patient of patientsIn(world)) patient.isDeath = true
  await app.open()
  await expect(screen.getByRole('tab')).toHaveText(['回院提醒(0)', '今日入院(0)', 'MDT问诊(1)'])
  await expect(button(screen, /^0\s*待入组/)).toBeVisible()
  await expect(button(screen, /\+1\s*随访服务包/)).toBeVisible()
})

test('a research message shows its cases, and a case number opens the patient', async ({ app, screen }) => {
  await app.open('/pages/message/sys?messageType=ProjectAudit')
  await screen.getByText('查看详情').first().click()
  await screen.getByRole('table').getByRole('button').first().click()
  await expect(currentTab(screen)).toBeAttached()
  await expect(app.page).toHaveURL(/patient\/detail\?patientId=.+&source=research-news/)
})
