// Each tap does only what its button says: on a slow network, twice in a row, or while another page opens.
import type { Locator } from '@playwright/test'
import type { Path } from '@/common/server/endpoints'
import { ARTICLE } from '../../sandbox/seed/articles'
import { issuedPlanId } from '../../sandbox/seed/issuedPlans'
import { PATIENT } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { memberOf, TEAM } from '../../sandbox/seed/teams'
import type { Sandbox } from '../../sandbox/server'
import { setHidden, type App } from '../support/app'
import { answer, button, pickFromMenu, tap, tapLast } from '../support/buttons'
import { pickFromPlusMenu, openChat } from '../support/chat'
import { doubleTap } from '../support/doubleTap'
import { chooseFiles, photo } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { openTab, patientPage } from '../support/patientPage'

const storage = { teamId: TEAM.main, isRecordComplete: 1, 'search_im_step1-guide': 'true' }
const BELOW = '/pages/contact'

const SAVES = {
  'a plan': {
    address: `/pages/management-plan/edit?id=${PLAN.unused}`,
    field: '管理计划名称',
    save: '保存',
    path: '/management-plan/update',
  },
  'a price': {
    address: '/pages/user/onlineReceive',
    field: '问诊价格',
    save: '保存',
    path: '/team/update',
  },
  'a new team': {
    address: '/pages/team/add',
    field: '团队名称',
    save: '开始设置团队信息',
    path: '/team/add',
  },
  'a reply to a patient': {
    address: '/pages/management-plan/scale-record-detail?id=form-record-1',
    field: /^内容$/,
    save: '确认发送',
    path: '/form/record/reply-update',
  },
} as const

for (const [name, { address, field, save, path }] of Object.entries(SAVES)) {
  test(`back during the save of ${name} asks nothing, and leaves once it has succeeded`, async ({
    app,
    page,
    screen,
    sandbox,
  }) => {
    await app.open(BELOW, { storage })
    await app.visit(address)
    const input = screen.getByLabel(field)
    await input.fill('120')

    await interrupt(sandbox, path, () => tapLast(screen, save))
    await app.back()
    await expect(page.getByRole('progressbar', { name: '正在保存..' })).toBeVisible()
    await expect(page.getByRole('dialog')).toHaveCount(0)
    await expect(input).toHaveValue('120')

    sandbox.control('release')
    await app.expectRoute('pages/contact')
    expect(sandbox.received(path)).toHaveLength(1)
  })
}

test('an article that waits for a video is not saved if the doctor leaves without saving', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const path = '/article/update'
  const question = page.getByRole('dialog')
  for (const isEnded of [true, false]) {
    await app.open(BELOW, { storage })
    await app.visit(`/pages/article/teaching-edit?type=edit&id=${ARTICLE.chemo}`)
    await expect(screen.getByRole('textbox', { name: '标题' })).not.toHaveValue('')
    await screen.getByRole('textbox', { name: '正文' }).click()
    const video = { ...(await photo(page)), name: 'care.mp4', mimeType: 'video/mp4' }
    await interrupt(sandbox, '/media/file/upload/auth/get', () =>
      chooseFiles(page, () => tap(screen, '插入视频'), [video]),
    )
    await tap(screen, '提交')
    await app.back()
    await expect(question).toContainText('还有1个视频未上传')
    if (isEnded) await answer(app, '暂不保存')
    sandbox.control('release')
    if (!isEnded) {
      await expect(question).not.toContainText('未上传')
      expect(sandbox.received(path)).toEqual([])
      await answer(app, '保存并离开')
    }
    await app.expectRoute('pages/contact')
    await expect(question).toHaveCount(0)
    expect(sandbox.received(path)).toHaveLength(isEnded ? 0 : 1)
  }
})

test('the question during an upload says how many pictures are missing, and can be answered', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(BELOW, { as: 'dataManager' })
  await app.visit(`/pages/dataManage/uploadMedical?patientId=${PATIENT.newcomer}`)
  for (let held = 2; held > 0; held--) sandbox.control('holdNext', { path: '/oss' })
  await chooseFiles(page, () => tap(screen, '点击拍照上传病历'), Array(3).fill(await photo(page)))
  await expect(screen.getByText('还有2张未上传')).toBeVisible()
  await tap(screen, '保存')
  await app.back()
  await expect(page.getByRole('dialog')).toContainText('还有2张图片未上传')
  await answer(app, '暂不保存')
  await app.expectRoute('pages/contact')
  sandbox.control('release')
  await app.visit('/pages/physician/hospital')
  await expect(screen.getByRole('option').first()).toBeVisible()
  expect(sandbox.received('/patient/medical-raw/add')).toEqual([])
})

test('“我再想想” does not close a dialog whose answer is being saved', async ({ app, screen, sandbox }) => {
  await app.open('/pages/home/research?current=2', { storage })
  await tap(screen.getByRole('article').first(), '剔除')
  await screen.getByRole('textbox').fill('撤回知情同意')
  await interrupt(sandbox, '/vevaru/projectCase/updateGroupStatus', () => tap(screen, '确认剔除'))
  await tap(screen, '我再想想')
  await app.expectToast('正在保存..')
  await expect(screen.getByRole('dialog')).toBeVisible()
  sandbox.control('release')
  await expect(screen.getByRole('dialog')).toBeHidden()
})

const SENT: Record<
  string,
  {
    open: (app: App, sandbox: Sandbox) => Promise<unknown>
    path: Path
    send: string
    field: (sheet: Locator) => Locator
  }
> = {
  'the team of a check-in': {
    async open(app) {
      await app.open('/pages/patient/request-list', { storage })
      await app.screen.getByRole('checkbox', { name: '金樱子' }).click()
      await tap(app.screen, '同意，下一步')
      await tap(app.screen, /管理团队/)
      await app.screen.getByRole('option', { name: '新药观察组' }).click()
    },
    // The app first looks up the patient.
    path: '/team/patient/get',
    send: '确认通过',
    field: (sheet) => button(sheet, /管理团队/),
  },
  'the plan that a patient gets': {
    async open(app) {
      await app.open(patientPage(PATIENT.newcomer, { current: '0' }), { storage })
      await tapLast(app.screen, '自定义发放')
      await tapLast(app.screen, /选择管理计划/)
      await app.screen.getByRole('option', { name: /化疗周期随访计划/ }).click()
      await tapLast(app.screen, /跟进医生/)
      await app.screen.getByRole('dialog', { name: '跟进医生' }).getByText('林知远').click()
    },
    path: '/management-plan/patient/bind',
    send: '确定',
    field: (sheet) => button(sheet, /选择管理计划/),
  },
  'who supervises a patient': {
    async open(app, sandbox) {
      await openChat(app, sandbox, { storage })
      await tap(app.screen, '变更')
      await app.screen.getByRole('radio', { name: '全员' }).click()
    },
    path: '/im/supervisorSetting/update',
    send: '确定',
    field: (sheet) => sheet.getByRole('radio', { name: '指定主管医生' }),
  },
  'why a transfer is refused': {
    async open(app) {
      await app.open('/pages/team/transfer/transfer-request', { storage })
      await tap(app.screen.getByRole('listitem').first(), '拒绝')
      await app.screen.getByRole('textbox').fill('放疗后肺炎')
    },
    path: '/team/patient/transfer/request/audit',
    send: '确定',
    field: (sheet) => sheet.getByRole('textbox'),
  },
}

for (const [what, { open, path, send, field }] of Object.entries(SENT)) {
  test(`${what} can neither be changed nor called back once it is on its way`, async ({
    app,
    screen,
    sandbox,
  }) => {
    await open(app, sandbox)
    const sheet = screen.getByRole('dialog')
    await expect(sheet).toHaveCount(1)
    await interrupt(sandbox, path, () => tap(sheet, send))
    await field(sheet).focus()
    await expect(field(sheet)).not.toBeFocused()
    await tap(sheet, '取消')
    await app.expectToast('正在保存..')
    await expect(sheet).toBeVisible()
    sandbox.control('release')
    await expect(sheet).toBeHidden()
  })
}

test('a slow reply does not open its page once the doctor has opened another', async ({
  app,
  screen,
  sandbox,
}) => {
  const path = '/vevaru/projectCase/updateGroupStatus'
  const rows = screen.getByRole('article')
  await app.open('/pages/home/research?current=1', { storage })
  await expect(rows.first()).toBeVisible()
  const count = await rows.count()
  for (const isBackFirst of [false, true]) {
    await interrupt(sandbox, path, () => tap(rows.first(), '去添加'))
    await tap(rows.nth(1), '查看详情')
    await app.expectRoute('pages/patient/detail')
    if (isBackFirst) {
      // A tap opens its page, whatever else is still loading.
      await app.back()
      await tap(rows.nth(1), '查看详情')
      await app.expectRoute('pages/patient/detail')
      await app.back()
      await app.expectRoute('pages/home/research')
    }
    sandbox.control('release')
    if (!isBackFirst) await app.back()
    await expect(rows).toHaveCount(count - (isBackFirst ? 2 : 1))
    await app.expectRoute('pages/home/research')
  }
})

test('a slow check of the right to edit a plan opens nothing once the doctor has left', async ({
  app,
  screen,
  sandbox,
}) => {
  const path = '/team/user/current-get'
  await app.open(`/pages/management-plan/detail?id=${PLAN.unused}`, { as: 'member', storage })
  await pickFromMenu(screen, '更多操作', '修改')
  await app.expectToast('您还没有操作权限')
  memberOf(sandbox.world, TEAM.main, 'member')?.permissions.push('UpdateManagementPlan')

  await interrupt(sandbox, path, () => pickFromMenu(screen, '更多操作', '修改'))
  await app.visit(BELOW)
  await app.back()
  sandbox.control('release')
  await pickFromMenu(screen, '更多操作', '删除')
  await answer(app, '取消')
  await app.expectRoute('pages/management-plan/detail')
})

test('a reminder that loads slowly shows once, and only on its own page', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const reminder = screen.getByRole('alertdialog')
  const path = '/patient/medical-record/treatmentEvaluationReminderzByPatient'
  await app.open(BELOW, { storage })
  await interrupt(sandbox, path, () => app.visit(patientPage(PATIENT.stomach)))
  await tap(screen, '联系患者')
  await app.expectRoute('pages/inquiry/index')
  sandbox.control('release')
  await expect(page.getByRole('alertdialog', { includeHidden: true })).toHaveCount(1)
  await screen.getByRole('textbox').fill('您好')
  await tap(screen, '发送')
  await expect(screen.getByText('您好', { exact: true })).toBeVisible()

  await app.back()
  await expect(reminder).toBeVisible()
  await screen.getByRole('tab', { name: '检查' }).click()
  await expect(screen.getByRole('tab', { name: '检查' })).toHaveAttribute('aria-selected', 'true')
  await app.back()
  await app.expectRoute('pages/contact')
})

test('the second half of a double tap enrols no other patient', async ({ app, screen, sandbox }) => {
  const rows = screen.getByRole('article')
  await app.open('/pages/home/research?current=1', { storage })
  await expect(rows.first()).toBeVisible()
  const count = await rows.count()
  await doubleTap(button(rows.first(), '维持入组'), () => expect(rows).toHaveCount(count - 1))
  await tap(rows.first(), '维持入组')
  await expect(rows).toHaveCount(count - 2)
  expect(sandbox.received('/vevaru/projectCase/updateGroupStatus')).toHaveLength(2)
})

test('a slow check of rights acts on the plan that was tapped, not on the one chosen since', async ({
  app,
  screen,
  sandbox,
}) => {
  const openSlowly = (patientId: string, current: string) =>
    interrupt(sandbox, '/team/get', () =>
      interrupt(sandbox, '/team/user/current-get', () =>
        app.open(patientPage(patientId, { current }), { storage }),
      ),
    )
  await openSlowly(PATIENT.longName, '0')
  const studied = screen.getByRole('button', { name: /肺癌真实世界研究访视计划/ })
  await pickFromMenu(screen, '计划操作', '暂停')
  await tap(screen, /^肺癌靶向治疗随访计划/)
  await screen.getByRole('option', { name: /肺癌真实世界研究访视计划/ }).click()
  await expect(studied).toBeVisible()
  sandbox.control('release')
  await app.expectToast('更新成功')
  expect(sandbox.received('/management-plan/patient/update-pause-status')).toEqual([
    { id: issuedPlanId(PLAN.targeted, PATIENT.longName), pause: true },
  ])

  await openSlowly(PATIENT.bowel, '9')
  await tap(screen, '添加疗效评价')
  await tap(screen, '一线治疗')
  await expect(button(screen, '一线治疗')).toHaveAttribute('aria-pressed', 'true')
  sandbox.control('release')
  await app.expectRoute('pages/patient/evaluation-edit')
  expect(app.page.url()).toContain('stage=SecondLine')
})

test('a second action counts although the first one is still being saved', async ({
  app,
  screen,
  sandbox,
}) => {
  const paths = {
    pause: '/management-plan/patient/update-pause-status',
    stop: '/management-plan/patient/update-stop-status',
    remind: '/patientMedicalRemindRecord/addBatch',
  } as const
  await app.open(patientPage(PATIENT.lung, { current: '0' }), { storage })
  await interrupt(sandbox, paths.pause, () => pickFromMenu(screen, '计划操作', '暂停'))
  await pickFromMenu(screen, '计划操作', '终止')
  await answer(app, '确定终止')
  await expect.poll(() => sandbox.received(paths.stop)).toHaveLength(1)
  sandbox.control('release')

  await app.open(patientPage(PATIENT.newcomer), { storage })
  await openTab(screen, '诊断')
  await interrupt(sandbox, paths.remind, () => tap(screen, '提醒患者上传'))
  await openTab(screen, '基因检测')
  await tap(screen, '提醒患者上传')
  await answer(app, '留在本页')
  sandbox.control('release')
  await answer(app, '留在本页')
  expect(sandbox.received(paths.remind).flatMap(({ moduleList }) => moduleList)).toEqual([
    'Diagnose',
    'BioMarker',
  ])
})

test('a late reply about one task closes no picker of the next', async ({ app, screen, sandbox }) => {
  await app.open(patientPage(PATIENT.lung, { current: '0' }), { storage })
  const node = screen.getByRole('listitem').filter({ hasText: '靶向开始后6个月' })
  await tap(node, /靶向开始后6个月/)
  await tapLast(node, '发送')
  await interrupt(sandbox, '/management-plan/patient/task/resend', () => answer(app, '确定'))
  await tap(node, '延后发送')
  sandbox.control('release')
  await expect(node.getByText('已发送')).toBeVisible()
  await tap(screen.getByRole('dialog', { name: '延后发送' }), '完成')
  await expect
    .poll(() => sandbox.received('/management-plan/patient/task/back-hospital/confirm'))
    .toHaveLength(1)
})

test('a phone number that arrives after the doctor has left the page is not dialled', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const path = '/patient/temp-phone-get'
  const dialled: string[] = []
  const browser = await page.context().newCDPSession(page)
  await browser.send('Page.enable')
  browser.on('Page.frameRequestedNavigation', ({ url }) => url.startsWith('tel:') && dialled.push(url))
  await openChat(app, sandbox)
  await pickFromPlusMenu(app, '电话沟通')

  // If a call never rang, the list of numbers shows again.
  async function call() {
    await screen.getByRole('button', { name: /紧急联系人/ }).click()
    await answer(app, '确定通话')
  }
  const callSlowly = () => interrupt(sandbox, path, call)
  async function answerLate() {
    const replied = page.waitForResponse(`**${path}`)
    sandbox.control('release')
    await (await replied).finished()
  }

  await callSlowly()
  await app.visit(patientPage(PATIENT.lung))
  await app.expectRoute('pages/patient/detail')
  await answerLate()
  await app.back()
  await app.expectRoute('pages/inquiry/index')
  await callSlowly()
  await setHidden(page, true)
  await answerLate()
  await setHidden(page, false)
  await callSlowly()
  await app.visit(`/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.bowel}`)
  await expect(screen).toContainText('杜远志')
  sandbox.control('release', { refusal: '号码已用完' })
  await app.expectToast(/林半夏 沟通\s*号码已用完/)
  expect(dialled).toEqual([])

  await app.back()
  sandbox.control('dropNext', { path })
  await call()
  await app.expectToast('网络不稳定')
  await call()
  await expect.poll(() => dialled).toHaveLength(1)
})

test('a success that comes late is not told on the page of another patient, a refusal is, with its name', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const path = '/ae-report/add'
  const other = `/pages/inquiry/index?team_id=${TEAM.main}&patient_id=${PATIENT.bowel}`
  for (const refusal of [undefined, '服务繁忙']) {
    await openChat(app, sandbox)
    await interrupt(sandbox, path, () => pickFromPlusMenu(app, 'AE上报'))
    await app.visit(other)
    await expect(screen).toContainText('杜远志')
    const replied = page.waitForResponse(`**${path}`)
    sandbox.control('release', { refusal })
    await (await replied).finished()
    for (let frame = 0; frame < 3; frame++) await page.evaluate(() => new Promise(requestAnimationFrame))
    if (refusal) await app.expectToast(/林半夏 \S+\s*服务繁忙/)
    else expect(await page.getByText('上报成功').count()).toBe(0)
  }
})
