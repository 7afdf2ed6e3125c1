import type { Locator } from '@playwright/test'
import { PATIENT } from '../../sandbox/seed/patients'
import { recordsIn } from '../../sandbox/seed/records'
import { field, heading, measure } from '../../sandbox/seed/records/nodes'
import { draft, recordsOf } from '../../sandbox/seed/records/record'
import { TEAM } from '../../sandbox/seed/teams'
import { REFERENCE_SETTINGS, warningSettingsIn } from '../../sandbox/seed/warnings'
import { requireRow } from '../../sandbox/serve'
import type { World } from '../../sandbox/world'
import type { ParseNode } from '../../src/features/records/api'
import { expect, test } from '../support/journey'
import { openTab, patientPage } from '../support/patientPage'
import { secondPhone } from '../support/phones'

const WBC = '白细胞（WBC）'
const HB = '血红蛋白（Hb）'
const PLT = '血小板计数（PLT）'
const storage = { isShowTip: 'true' }

type Item = [title: string, value: string, unit: string, ...ParseNode[]]

/** A lab sheet of so many days ago. Each item is written as some hospital writes it. */
const labSheet = (name: string, days: number, ...items: Item[]) =>
  draft(
    'Inspect',
    days,
    heading(
      name,
      heading(
        '检验项目',
        ...items.map(([title, value, unit, ...more]) =>
          heading(title, measure('检查结果', value, unit), ...more),
        ),
      ),
    ),
  )

const bloodCount = (days: number, ...items: Item[]) => labSheet('血常规', days, ...items)

const give = (world: World, ...drafts: ReturnType<typeof draft>[]) =>
  recordsIn(world).push(...recordsOf(PATIENT.newcomer, drafts))

test('a low platelet count in another unit is converted for the chart, and marked as low', async ({
  app,
  screen,
  sandbox,
}) => {
  give(
    sandbox.world,
    bloodCount(1, [PLT, '9000', '/μL']),
    bloodCount(9, [PLT, '180', '*10^9/L']),
    bloodCount(16, [PLT, '溶血', '×10^9/L']),
    bloodCount(20, [PLT, '190', '×10^9/L']),
  )
  await app.open(patientPage(PATIENT.newcomer), { storage })
  await openTab(screen, '检查')
  const chart = screen.getByRole('img', { name: `${PLT}趋势图` })
  const heightOf = async (text: string) => (await chart.getByText(text).boundingBox())?.y ?? NaN
  await expect(chart.getByText('9000↓')).toBeVisible()
  expect(await heightOf('9000↓')).toBeGreaterThan((await heightOf('180')) + 30)
  // A result without a number is written below the axis, beside its day.
  await expect(chart.getByText(/^\d{4}-\d\d-\d\d 溶血\?$/)).toBeVisible()
})

test('values that lie close together are written apart, however often the chart is drawn', async ({
  app,
  page,
  screen,
}) => {
  await page.setViewportSize({ width: 320, height: 812 })
  await app.open(patientPage(PATIENT.lung), { storage })
  await openTab(screen, '检查')
  const chart = screen.getByRole('img', { name: `${WBC}趋势图` })
  for (const width of [320, 321, 322]) {
    await page.setViewportSize({ width, height: 812 })
    await expect
      .poll(async () => {
        const [low, lower] = await Promise.all(
          ['3.1↓', '2.8↓'].map((value) => chart.getByText(value).boundingBox()),
        )
        // The digits are 12 px high. In some typefaces their boxes are higher and may overlap.
        return low && lower && low.y - lower.y >= 11
      }, `${width} px`)
      .toBe(true)
  }
})

test('high and low results are marked, whatever unit or notation the laboratory uses @main-road', async ({
  app,
  screen,
  sandbox,
}) => {
  give(
    sandbox.world,
    bloodCount(
      1,
      [WBC, '800', 'cells/uL'],
      [HB, '5.2', 'g/dL', field('定性结果', '正常')],
      [PLT, '>1,000', 'G/L'],
      ['中性粒细胞（ANC）', '&lt;0.1', '×10<sup>9</sup>/L'],
      ['网织红细胞', '4.1 H', '%'],
      ['嗜碱粒细胞', '0.3', '%'],
      ['单核细胞', '9', '%', field('定性结果', ''), field('参考范围', '3-8')],
    ),
    bloodCount(
      9,
      [WBC, '5.1', '10*9/L'],
      [HB, '13.1', 'g/dL'],
      [PLT, '210', 'K/μL'],
      ['网织红细胞', '1.1', '%', field('定性结果', '未见其他异常')],
      ['单核细胞', '6', '%', field('定性结果', ''), field('参考范围', '3-8')],
      ['降钙素原', '0.05ng/mL', 'μg/L', field('参考范围', '<0.5')],
    ),
  )
  await app.open(patientPage(PATIENT.newcomer), { storage })
  await openTab(screen, '检查')
  await screen.getByRole('tab', { name: '详细' }).click()
  const sheets = screen.getByRole('tabpanel').getByRole('listitem')
  const marked = [
    /^800↓/,
    /^52↓.*参考范围：115-150 g\/L/,
    /^>1,000↑/,
    '<0.1↓×10⁹/L',
    /^4\.1\sH↑/,
    '0.3%?',
    /^9↑/,
  ]
  await expect(sheets.first().getByRole('definition')).toHaveText(marked)
  await expect(sheets.last().getByRole('definition')).toHaveText([
    ...['5.1×10⁹/L', '131g/L', '210K/μL', '1.1%', '6%', '0.05ng/mL'],
  ])
  await expect(screen.getByText('没有可比的参考范围')).toBeVisible()

  await sheets.first().getByRole('button', { name: '查看详情' }).click()
  await expect(screen.getByRole('heading', { name: '检查详情' })).toBeVisible()
  const rows = screen.getByRole('main').getByRole('paragraph')
  for (const row of [
    /白细胞.*800↓/,
    /血红蛋白.*5\.2↓\s*g\/dL\s*正常/,
    /单核细胞.*9↑\s*%\s*--/,
    /参考范围：3-8/,
  ])
    await expect(rows.filter({ hasText: row })).toBeVisible()
  await expect(screen.getByText('参考范围：115-150 g/L')).toBeVisible()
})

test('a long number stands in one line beside a long name', async ({ app, screen, sandbox }) => {
  give(
    sandbox.world,
    labSheet(
      '心肌标志物',
      1,
      ['氨基末端脑钠肽前体（NT-proBNP）', '>12000.00', 'pg/mL', field('参考范围', '0-125')],
      ['乙型肝炎病毒脱氧核糖核酸定量（HBV-DNA）', '34500000', 'IU/mL', field('参考范围', '<20')],
      ['淀粉酶（AMY）', '>2400.0 HH 已稀释，危急值已通知 12:30', 'U/L', field('参考范围', '35-135')],
      ['D-二聚体', '＞ 20.00', 'mg/L', field('参考范围', '<0.55')],
    ),
  )
  const linesOf = (number: Locator) =>
    number.evaluate((element) => {
      const text = [...element.childNodes].find(({ textContent }) => textContent?.trim())
      const range = document.createRange()
      range.selectNodeContents(text ?? element)
      return new Set([...range.getClientRects()].map(({ top }) => top)).size
    })
  await app.open(patientPage(PATIENT.newcomer), { storage })
  await openTab(screen, '检查')
  const results = screen.getByRole('tabpanel').getByRole('definition')
  await expect(results).toHaveText(['>12000.00↑pg/mL', '34500000↑IU/mL', /^>2400\.0\sHH↑/, '>20.00↑mg/L'])
  for (const number of ['>12000.00', '34500000', '>2400.0 HH', '>20.00'])
    expect(await linesOf(results.getByText(number)), number).toBe(1)
})

test('a wide limit for warnings does not unmark results outside the normal range', async ({
  app,
  browser,
  sandbox,
}) => {
  give(sandbox.world, bloodCount(1, [PLT, '58', '×10^9/L']), bloodCount(9, [PLT, '231', '×10^9/L']))
  warningSettingsIn(sandbox.world).push({
    ...requireRow(REFERENCE_SETTINGS, 'PLT'),
    id: 'grave',
    earlyWarningSettingType: 'Patient',
    keyIndicatorsRule: { keyIndicatorsCTCAEList: [{ minNormalValue: 50, maxNormalValue: 350 }] },
    patientId: PATIENT.newcomer,
    teamId: TEAM.main,
    relPatientIds: [],
  })
  const colleague = await secondPhone(browser, sandbox)
  for (const [{ open, screen }, as] of [
    [app, 'doctor'],
    [colleague, 'member'],
  ] as const) {
    await open(patientPage(PATIENT.newcomer), { as, storage })
    await openTab(screen, '检查')
    const chart = screen.getByRole('img', { name: `${PLT}趋势图` })
    await expect(chart.getByText('58↓')).toBeVisible()
    await expect(chart.getByText('231', { exact: true })).toBeVisible()
    await expect(screen.getByText('参考范围：125-350 ×10⁹/L')).toBeVisible()
    await expect(screen.getByText('自定义范围：50-350 ×10⁹/L')).toBeVisible()
    await screen.getByRole('tab', { name: '详细' }).click()
    await expect(screen.getByRole('tabpanel').getByRole('definition')).toHaveText(['58↓×10⁹/L', '231×10⁹/L'])
    await screen.getByRole('button', { name: '查看详情' }).first().click()
    await expect(screen.getByRole('paragraph').filter({ hasText: PLT })).toContainText('58↓')
  }
})

test('whatever grows in a blood culture is a finding, and a sheet without a date says so', async ({
  app,
  screen,
  sandbox,
}) => {
  const culture = (days: number, value: string) =>
    draft('Inspect', days, heading('血培养', heading('血培养', measure('检查结果', value, ''))))
  const germs = ['革兰阴性杆菌', '大肠埃希菌(ESBL+)', '无乳链球菌', '鲍曼不动杆菌', '白色念珠菌']
  const undated = { ...bloodCount(0, [PLT, '21（已复查）', '×10^9/L']), diagnosisTime: undefined }
  give(
    sandbox.world,
    undated,
    bloodCount(9, [PLT, '231', '×10^9/L']),
    ...[...germs, '培养5天无细菌生长'].map((value, days) => culture(days + 1, value)),
  )
  await app.open(patientPage(PATIENT.newcomer), { storage })
  await openTab(screen, '检查')
  await screen.getByRole('button', { name: '检查项目' }).click()
  await screen.getByText('血培养(6)').click()
  await expect(screen.getByRole('tabpanel').getByRole('definition')).toHaveText([
    ...germs.map((germ) => `${germ}异常`),
    '培养5天无细菌生长',
  ])

  await screen.getByRole('button', { name: '检查项目' }).click()
  await screen.getByText('血常规(2)').click()
  await expect(screen.getByText(/^日期未识别（\d{4}-\d\d-\d\d上传）：21↓×10⁹\/L\s*（已复查）$/)).toBeVisible()
  await expect(screen.getByRole('img', { name: `${PLT}趋势图` })).toHaveText(/00\d{4}-\d\d-\d\d231×10⁹\/L$/)
  await screen.getByRole('tab', { name: '详细' }).click()
  await expect(screen.getByRole('listitem').filter({ hasText: '日期未识别' })).toContainText(
    /21↓\s*×10⁹\/L\s*（已复查）/,
  )
})

test('a result in urine is not judged by the normal range of the same cells in blood', async ({
  app,
  screen,
  sandbox,
}) => {
  give(
    sandbox.world,
    bloodCount(1, [WBC, '5.1', '10^9/L']),
    labSheet('尿常规', 2, [WBC, '5000', '个/μL'], [WBC, '12', '个/μL', field('参考范围', '0--25')]),
  )
  await app.open(patientPage(PATIENT.newcomer), { storage })
  await openTab(screen, '检查')
  await expect(screen.getByText('参考范围：3.5-9.5 ×10⁹/L')).toBeVisible()
  await screen.getByRole('button', { name: '检查项目' }).click()
  await screen.getByText('尿常规(1)').click()
  await expect(screen.getByRole('tabpanel').getByRole('definition')).toHaveText(['5000个/μL?', '12个/μL'])
})
