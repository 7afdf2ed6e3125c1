import type { ParseNode } from '@/features/records/api'
import { dateText, daysAgo } from '../../sandbox/seed/dates'
import { PATIENT } from '../../sandbox/seed/patients'
import { feedbackIn, recordsIn } from '../../sandbox/seed/records'
import { diagnosis, gene, geneTest } from '../../sandbox/seed/records/clinical'
import { RECORD } from '../../sandbox/seed/records/courses'
import { EVALUATION } from '../../sandbox/seed/records/evaluations'
import { field, heading, measure } from '../../sandbox/seed/records/nodes'
import { draft, recordsOf } from '../../sandbox/seed/records/record'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { openTab, patientPage } from '../support/patientPage'
import { secondPhone } from '../support/phones'

const day = (days: number) => dateText(daysAgo(days))
const storage = { isShowTip: 'true' }

test('every tab shows its records and opens them @main-road', async ({ app, screen, page, sandbox }) => {
  const panel = screen.getByRole('tabpanel')
  const tabs = [
    ['诊断', /药物性皮疹.*肺腺癌\s*首次诊断/s, '查看详情', 'patient/recorddetail/detail'],
    ['基因检测', /EGFR.*19del.*T790M.*TMB.*4\.8/s, '查看详情', 'patient/recorddetail/geneDetail'],
    ['治疗', /总剂量 60Gy/, '奥希替尼 80mg', 'patient/recorddetail/detail'],
    ['疗效评价', /部分缓解\(PR\)/, '直径总和', 'patient/evaluation-detail'],
    ['患者报告', /症状：\S/, '查看详情', 'management-plan/scale-record-detail'],
    ['量表', /GAD-7.*4分.*12分/s, '12分', 'management-plan/scale-record-detail'],
  ] as const
  await app.open(patientPage(PATIENT.lung), { storage })
  for (const [tab, text, link, route] of tabs) {
    await openTab(screen, tab)
    await expect(panel).toContainText(text)
    await panel.getByRole('button', { name: link }).first().click()
    await app.expectRoute(`pages/${route}`)
    await expect(page).toHaveURL(/\?id=\w/)
    await app.back()
    await expect(screen.getByRole('tab', { name: tab })).toHaveAttribute('aria-selected', 'true')
  }
  for (const [tab, text] of Object.entries({
    AE记录: '白细胞计数降低',
    生存状态: '生存中',
  })) {
    await openTab(screen, tab)
    await expect(panel).toContainText(text)
  }

  // A late reply for one tab must not show in another.
  await interrupt(sandbox, '/patient/medical-record/list', () => openTab(screen, '诊断'))
  await openTab(screen, '治疗')
  await expect(panel).toContainText('奥希替尼')
  sandbox.control('release')
  await expect(panel).not.toContainText('肺腺癌')
})

test('lab and gene results are shown, however the laboratory words and arranges them', async ({
  app,
  screen,
  sandbox,
}) => {
  const result = (title: string, value: string, unit = '') => heading(title, measure('检查结果', value, unit))
  const sheet = (title: string, ...items: ParseNode[]) => draft('Inspect', 0, heading(title, ...items))
  const braf = (answer: string) => {
    const block = gene('BRAF', ['15外显子', 'V600E', '错义突变'])
    return { ...block, children: [block.children?.[0] ?? {}, field('检测结果', answer)] }
  }
  const taken = recordsOf(PATIENT.lung, [
    sheet('凝血功能', heading('检验项目', result('INR', '6.2'), result('凝血酶原时间', '58', 's'))),
    sheet('免疫组化', field('HER2', '3+'), field('ER', '阴性')),
    geneTest(0, { sample: ['血液'], genes: [gene('BRAF'), braf('检测到突变 ')] }),
  ])
  recordsIn(sandbox.world).push(...taken.map((record) => ({ ...record, id: `new-${record.id}` })))
  await app.open(patientPage(PATIENT.lung), { storage })
  const panel = screen.getByRole('tabpanel')

  await openTab(screen, '基因检测')
  await expect(panel.getByRole('table').first().getByRole('row').last()).toHaveText(
    /^BRAF\(阳性\)\s*15外显子\s*V600E\s*错义突变$/,
  )
  await openTab(screen, '检查')
  for (const [name, text] of Object.entries({
    凝血功能: /INR\s*6\.2\?\s*凝血酶原时间\s*58\s*s\?/,
    免疫组化: /HER2\s*3\+\s*ER\s*阴性/,
  })) {
    await panel.getByRole('button', { name: '检查项目' }).click()
    await screen.getByText(`${name}(1)`).click()
    await expect(panel).toContainText(text)
    await expect(panel).not.toContainText('检查所见')
  }
})

test('a tab says how many older records it does not show', async ({ app, screen, sandbox }) => {
  const diagnoses = Array.from({ length: 403 }, (_, days) => diagnosis(days, [['肺腺癌', '首次诊断']]))
  recordsIn(sandbox.world).push(...recordsOf(PATIENT.newcomer, diagnoses))
  await app.open(patientPage(PATIENT.newcomer), { storage })
  await openTab(screen, '诊断')
  await expect(screen.getByText('仅显示最近400条，还有3条更早的记录')).toBeVisible()
})

test('the timeline folds, turns round and opens the record behind each card @main-road', async ({
  app,
  screen,
  page,
}) => {
  const cards = screen.getByRole('list', { name: '病程轴' }).getByRole('listitem')
  await app.open(patientPage(PATIENT.lung))
  await expect(screen.getByRole('tooltip')).toContainText('病程轴仅展示首次、进展诊断')
  await screen.getByRole('tooltip').click()
  await expect(cards).toContainText([
    /手术/,
    /首次诊断.*T2aN2M1a\s*肺腺癌.*转移性肺腺癌/s,
    /EGFR：\s*19外显子 19del/,
    /化疗/,
  ])

  const chemotherapy = cards.filter({ hasText: '化疗' })
  await chemotherapy.getByRole('button', { name: `${day(395)} ~ ${day(332)}` }).click()
  await expect(chemotherapy.getByText('培美曲塞：800mg')).toHaveCount(3)
  await chemotherapy.getByRole('button', { name: '展开更多(共治疗4次)' }).click()
  await expect(chemotherapy.getByText('培美曲塞：800mg')).toHaveCount(4)
  await expect
    .poll(() => app.tracked('doc_patient_tab_close'))
    .toEqual([{ tabLabel: '化疗', patientId: PATIENT.lung }])

  await screen.getByRole('button', { name: '按时间正序' }).click()
  await cards
    .first()
    .getByRole('button', { name: `${day(35)} 部分缓解(PR)` })
    .click()
  const links = {
    靶病灶评估: `evaluation-detail?id=${EVALUATION.lungLatest}&disabled=1`,
    T790M: `geneDetail?id=${RECORD.lungGenes}`,
    T2aN2M1a: `detail?id=${RECORD.lungDiagnosis}`,
  }
  for (const [name, address] of Object.entries(links)) {
    await cards.getByRole('button', { name }).click()
    await expect.poll(() => page.url()).toContain(address)
    await app.back()
    await expect(screen.getByRole('button', { name: '按时间倒序' })).toBeVisible()
  }
  expect(await app.stored('isShowTip')).toBe('true')
})

test('each drug of a combination opens its own record, and a later biopsy has a card', async ({
  app,
  screen,
}) => {
  const cards = screen.getByRole('list', { name: '病程轴' }).getByRole('listitem')
  await app.open(patientPage(PATIENT.bowel), { storage })
  await expect(cards.last()).toContainText(/病理诊断.*符合结肠来源/s)
  await cards.getByRole('button', { name: '药物联合' }).click()
  await cards.getByRole('button', { name: '贝伐珠单抗：500mg' }).click()
  await app.expectRoute('pages/patient/recorddetail/detail')
  await expect(screen).toContainText('抗血管治疗')
})

test('the overview sums up the modules, leads to their tabs and takes feedback', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(patientPage(PATIENT.bowel, { source: 'patientList' }), { storage })
  await screen.getByRole('button', { name: '病历概览' }).click()
  await expect(screen.getByRole('img', { name: /病历完整度 \d\/9/ })).toBeVisible()
  await expect(screen.getByRole('tabpanel')).toContainText(
    /总体结论\s*疾病进展\(PD\).*肝-肝右叶, 肝-肝右叶, 腹膜.*手足综合征 2级.*减少剂量.*生存状态\s*生存/s,
  )

  await screen.getByRole('button', { name: '问题反馈' }).click()
  await screen.getByRole('button', { name: '功能不完善' }).click()
  await screen.getByRole('button', { name: '提交' }).click()
  await app.expectToast('提交成功')
  expect(feedbackIn(sandbox.world)).toEqual([
    { question: ['功能不完善'], remark: '', patientId: PATIENT.bowel, sourcePage: '患者详情-概览-病历概览' },
  ])

  await screen.getByRole('button', { name: /基因检测\s*患者已上传\s*1\s*份/ }).click()
  await expect(screen.getByRole('tabpanel')).toContainText('G12D')
})

test('an indicator is charted on one scale with its range, and only then is the library loaded', async ({
  app,
  screen,
  page,
}) => {
  const libraries: string[] = []
  page.on('request', (request) => /\/engine-.*\.js$/.test(request.url()) && libraries.push(request.url()))
  await app.open(patientPage(PATIENT.lung), { storage })
  await screen.getByRole('button', { name: '病历概览' }).click()
  await expect(screen.getByRole('img', { name: '病历完整度 9/9' })).toBeVisible()
  expect(libraries).toEqual([])

  await openTab(screen, '检查')
  const chart = screen.getByRole('img', { name: '白细胞（WBC）趋势图' })
  // The lab reported 5600 /mm³.
  await expect(chart.getByText('5.6', { exact: true })).toBeVisible()
  // The latest value is marked as low, in the chart and in the list.
  await expect(chart.getByText('3.2↓')).toBeVisible()
  await expect(screen.getByText('参考范围：3.5-9.5 ×10⁹/L')).toBeVisible()
  expect(libraries).toHaveLength(1)

  // Ten of the twelve results show; a finger drags the oldest into view.
  const oldest = chart.getByText('6.8', { exact: true })
  await expect(oldest).toHaveCount(0)
  await chart.scrollIntoViewIfNeeded()
  const { y = 0 } = (await chart.boundingBox()) ?? {}
  const touch = await page.context().newCDPSession(page)
  for (const x of [100, 150, 200, 250, 300]) {
    const type = x === 100 ? 'touchStart' : 'touchMove'
    await touch.send('Input.dispatchTouchEvent', { type, touchPoints: [{ x, y: y + 120 }] })
  }
  await touch.send('Input.dispatchTouchEvent', { type: 'touchEnd', touchPoints: [] })
  await expect(oldest).toBeVisible()

  await screen.getByRole('tab', { name: '详细' }).click()
  await expect(screen.getByRole('listitem').first()).toContainText(/3\.2↓\s*×10⁹\/L.*119\s*g\/L/s)
  await screen.getByRole('button', { name: '查看详情' }).first().click()
  await expect(page).toHaveURL(new RegExp(RECORD.lungBlood))
})

test('a floating button stands aside for what lies under it, and comes back at the end of the page', async ({
  app,
  screen,
}) => {
  const feedback = screen.getByRole('button', { name: '问题反馈' })
  const rightEdge = async () => {
    const { x = 0, width = 0 } = (await feedback.boundingBox()) ?? {}
    return x + width
  }
  await app.open(patientPage(PATIENT.bowel, { source: 'patientList' }), { storage })
  await openTab(screen, '治疗')
  await expect.poll(rightEdge).toBeGreaterThan(380)
  await screen.getByRole('main').evaluate((main) => main.scrollTo(0, main.scrollHeight))
  await expect.poll(rightEdge).toBeLessThan(370)
  await feedback.click()
  await expect(screen.getByRole('dialog')).toContainText('问题反馈')
})

for (const [name, address] of [
  ['批量管理', '/pages/patient/list'],
  ['添加疗效评价', patientPage(PATIENT.lung, { current: '9' })],
  ['发放管理计划', patientPage(PATIENT.lung, { current: '0' })],
] as const)
  test(`the main action is whole wherever a long list is scrolled: ${name}`, async ({ app, screen }) => {
    await app.open(address, { storage })
    const action = screen.getByRole('button', { name, exact: true })
    await expect(action).toBeInViewport({ ratio: 1 })
    for (const share of [0.5, 1]) {
      await screen.getByRole('main').evaluate((main, at) => main.scrollTo(0, at * main.scrollHeight), share)
      await expect(action).toBeInViewport({ ratio: 1 })
    }
  })

test('a chart and its normal range that did not come can be asked for again', async ({
  app,
  screen,
  page,
  sandbox,
}) => {
  const again = screen.getByRole('tabpanel').getByRole('button', { name: '重新加载' })
  await page.route(/\/engine-.*\.js/, (route) => route.abort(), { times: 2 })
  sandbox.control('failNext', { path: '/earlyWarningSetting/indicators', message: '服务繁忙' })
  await app.open(patientPage(PATIENT.lung), { storage })
  await openTab(screen, '检查')
  await expect(again).toHaveCount(2)
  await again.first().click()
  await expect(screen.getByRole('img', { name: '白细胞（WBC）趋势图' })).toContainText('5.6')
  await again.click()
  await expect(screen.getByText('参考范围：3.5-9.5 ×10⁹/L')).toBeVisible()
})

test('each tab shows as many records as its count says, including those not yet recognised', async ({
  app,
  screen,
}) => {
  const panel = screen.getByRole('tabpanel')
  await app.open(patientPage(PATIENT.longName), { storage })
  // This patient has joined a project, so the page first turns to the plans.
  await expect(screen.getByRole('tab', { name: '管理计划' })).toHaveAttribute('aria-selected', 'true')
  const unread = /内容无法显示.*数据更新中.*内容无法显示/s
  const tabs = [
    ['诊断(4)', '查看详情', unread, '肺腺癌'],
    ['基因检测(4)', '查看详情', unread, 'EML4-ALK'],
    ['生存状态(3)', '查看详情', unread, ''],
    ['疗效评价(2)', /评价的操作/, '内容无法显示', '不可评价(NE)'],
  ] as const
  for (const [tab, row, ...texts] of tabs) {
    await openTab(screen, tab)
    await expect(panel.getByRole('button', { name: row })).toHaveCount(Number(/\d/.exec(tab)?.[0]))
    for (const text of texts) await expect(panel).toContainText(text)
  }

  await openTab(screen, '治疗(6)')
  await expect(panel).toContainText(unread)
  await expect(panel.getByRole('button')).toContainText([
    ...['提醒患者上传', '化疗', '化疗', '化疗', '阿来替尼 600mg', 'PC方案'],
    ...['支气管动脉灌注化疗', '查看详情'],
  ])

  await openTab(screen, '检查(6)')
  await panel.getByRole('button', { name: /检查项目/ }).click()
  await expect(panel.getByRole('menuitem')).toHaveText([
    'CT(3)',
    '血常规(1)',
    '肿瘤标志物(1)',
    '免疫学检测(1)',
  ])
  await panel.getByRole('menuitem', { name: 'CT' }).click()
  await expect(panel).toContainText(unread)
  await expect(screen).not.toContainText(/undefined|NaN|null/)

  await app.open(patientPage(PATIENT.dead), { storage })
  await openTab(screen, '疗效评价')
  await screen.getByRole('button', { name: '一线治疗' }).click()
  await expect(screen.getByRole('tabpanel')).toContainText(/疾病进展\(PD\).*脑.*部分缓解\(PR\)/s)
})

test('an upload reminder is sent once and found in the history', async ({
  app,
  browser,
  screen,
  page,
  sandbox,
}) => {
  const remind = screen.getByRole('button', { name: '提醒患者上传' })
  await app.open(patientPage(PATIENT.newcomer))
  const other = await secondPhone(browser, sandbox)
  await other.open(patientPage(PATIENT.newcomer))
  await other.screen.getByRole('button', { name: '提醒患者上传' }).click()
  await other.screen.getByRole('checkbox', { name: '治疗' }).click()
  await remind.click()
  await screen.getByRole('checkbox', { name: '治疗' }).click()
  await screen.getByRole('button', { name: '发送' }).click()
  await page.getByRole('button', { name: '留在本页' }).click()
  await other.screen.getByRole('button', { name: '发送' }).click()
  await other.expectToast('您已经发送过治疗病历上传提醒，请勿频繁操作')

  await openTab(screen, '基因检测')
  await remind.click()
  await page.getByRole('button', { name: '留在本页' }).click()
  await remind.click()
  await app.expectToast('您已经发送过基因检测病历上传提醒，请勿频繁操作')

  // A reminder whose reply was lost doesn't block the others.
  await openTab(screen, '概览')
  await remind.click()
  await screen.getByRole('checkbox', { name: '诊断' }).click()
  await loseReply(page, '/patientMedicalRemindRecord/addBatch')
  await screen.getByRole('button', { name: '发送' }).click()
  await expect(screen.getByRole('checkbox', { name: '诊断' })).toBeHidden()
  await screen.getByRole('checkbox', { name: '检查' }).click()
  // The button ignores a second tap right after the first.
  await expect(async () => {
    await screen.getByRole('button', { name: '发送' }).click()
    await page.getByRole('button', { name: '留在本页' }).click({ timeout: 1000 })
  }).toPass()
  expect(sandbox.received('/patientMedicalRemindRecord/addBatch').map((body) => body.moduleList)).toEqual([
    ['Treatment'],
    ['BioMarker'],
    ['Diagnose'],
    ['Inspect'],
  ])

  await screen.getByRole('button', { name: '提醒记录' }).click()
  await expect(screen.getByRole('dialog').getByRole('listitem')).toContainText([
    /检查/,
    /诊断/,
    /基因检测/,
    /林知远\s*治疗/,
  ])
})

test('a history that did not load is not called blank', async ({ app, screen, sandbox }) => {
  await app.open(`/pages/patient/info?id=${PATIENT.lung}&tabIndex=1`)
  sandbox.control('failNext', { path: '/patient/get-medical-record', message: '服务繁忙' })
  await screen.getByRole('tab', { name: '病历记录' }).click()
  const retry = screen.getByRole('button', { name: '重新加载' })
  await expect(retry).toBeVisible()
  await expect(screen.getByText('未填写')).toHaveCount(0)
  await retry.click()
  await expect(screen.getByText('过敏史')).toBeVisible()
})

test('the page scrolls to the uploads when it opens, and stays with the history after that', async ({
  app,
  screen,
}) => {
  const history = screen.getByText('过敏史')
  await app.open(`/pages/patient/info?id=${PATIENT.lung}&source=case`)
  await expect(screen.getByText('上传时间').first()).toBeVisible()
  await expect(history).not.toBeInViewport()
  await screen.getByRole('tab', { name: '基础档案' }).click()
  await screen.getByRole('tab', { name: '病历记录' }).click()
  await expect(screen.getByText('上传时间').first()).toBeVisible()
  await expect(history).toBeInViewport()
})
