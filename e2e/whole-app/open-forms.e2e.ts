import type { Locator } from '@playwright/test'
import { MEETING } from '../../sandbox/seed/meetings'
import { PATIENT } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { TEAM } from '../../sandbox/seed/teams'
import type { App } from '../support/app'
import { answer, button, pickFromMenu, tap } from '../support/buttons'
import { chooseFiles, heldFiles, holdUploads, numbered, numbersOf } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { tickPatients } from '../support/patientPicker'

/** Submits a form while its pictures are being uploaded, and restarts the app. */
async function submitAndEnd(
  { page, restart, expectToast }: App,
  { choose, count = 1, submit }: { choose: Locator; count?: number; submit: () => Promise<unknown> },
) {
  const letUploadsGo = await holdUploads(page)
  await chooseFiles(page, () => choose.click(), await numbered(page, count))
  await expect.poll(() => heldFiles(page)).toHaveLength(count)
  await submit()
  await expectToast('未上传，完成后自动提交')
  await expect.poll(() => page.evaluate(() => JSON.stringify(localStorage))).toContain('whom')
  await restart()
  letUploadsGo()
}

test('the home lists an evaluation that was left unsent when the app ended, with its pictures', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const row = button(screen, /林半夏：添加疗效评价未提交/)
  // The patient's name is loaded only after the tap.
  await interrupt(sandbox, '/patient/get', () =>
    app.open(`/pages/patient/evaluation-edit?patientId=${PATIENT.lung}&teamId=${TEAM.main}&stage=FirstLine`),
  )
  for (const at of [0, 1]) await button(screen, '疾病稳定(SD)').nth(at).click()
  await button(screen, '无').click()
  const choose = button(screen, '上传图片').first()
  async function submit() {
    await tap(screen, '确定')
    sandbox.control('release')
  }
  await submitAndEnd(app, { choose, count: 2, submit })

  await app.expectRoute('pages/home')
  expect(sandbox.received('/patient/medical-record/add')).toEqual([])
  await row.click()
  await expect(screen.getByAltText(/^图片/)).toHaveCount(2)
  await button(screen, '确定').click()
  await app.expectToast('操作成功')
  const [saved] = sandbox.received('/patient/medical-record/add')
  const pictures = JSON.stringify(saved).match(/http[^"\\]*oss[^"\\]*/g) ?? []
  expect(new Set(numbersOf(sandbox, pictures))).toEqual(new Set([1, 2]))
  await app.expectRoute('pages/home')
  await expect(row).toBeHidden()
  expect(await heldFiles(page)).toEqual([])
})

test('the home also lists an evaluation if the app ended while its day was being checked', async ({
  app,
  screen,
}) => {
  await app.open(`/pages/patient/evaluation-edit?patientId=${PATIENT.bowel}&teamId=${TEAM.main}`)
  for (const at of [0, 1]) await button(screen, '疾病稳定(SD)').nth(at).click()
  await button(screen, '无').click()
  await app.restartDuring('/patient/medical-record/addCheck', () => tap(screen, '确定'))
  await expect(button(screen, /杜远志：添加疗效评价未提交/)).toBeVisible()
})

test('a death that was left unsent when the app ended opens again from the home', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(`/pages/patient/detail?patientId=${PATIENT.bowel}&teamId=${TEAM.main}`)
  await screen.getByRole('tab', { name: '生存状态' }).click()
  await tap(screen, '添加生存状态记录')
  await screen.getByRole('radio', { name: '已死亡' }).click()
  await screen.getByLabel('死亡原因').fill('肝衰竭')
  await screen.getByRole('button', { name: '随访日期' }).click()
  await tap(screen.getByRole('dialog').last(), '完成')
  await submitAndEnd(app, { choose: button(screen, '上传图片'), submit: () => tap(screen, '确定') })

  await tap(screen, /添加生存状态记录未提交/)
  await expect(screen.getByRole('dialog').getByLabel('死亡原因')).toHaveValue('肝衰竭')
  await expect(screen.getByAltText('图片1')).toBeVisible()
  await tap(screen, '确定')
  await app.expectToast('添加成功')
  expect(sandbox.received('/patient/medical-record/add')).toHaveLength(1)
})

test('an upload that was submitted as a data manager goes on from the doctor’s home', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user')
  await tap(screen, '切换平台')
  await tap(screen.getByRole('article', { name: '夏青黛' }), '上传病历')
  await submitAndEnd(app, { choose: button(screen, '点击拍照上传病历'), submit: () => tap(screen, '保存') })
  await tap(screen, '我的')
  await tap(screen, '切换平台')
  await app.expectRoute('pages/home')

  await tap(screen, /夏青黛：上传病历未提交/)
  await app.expectRoute('pages/dataManage/uploadMedical')
  await tap(screen, '保存')
  await app.expectToast('上传成功')
  await app.expectRoute('pages/dataManage/patient')
  expect(sandbox.received('/patient/medical-raw/add')).toHaveLength(1)
})

test('an unsent batch message still has its receivers after the app has ended', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/patient/message/batch?type=Text', { storage: { teamId: TEAM.main } })
  await screen.getByRole('textbox').fill('周四停诊')
  await tap(screen, /发送给谁/)
  await tickPatients(app, '石决明')
  await tap(screen, '确认')
  const send = async () => {
    await tap(screen, '发送')
    await answer(app, '发送')
  }
  await submitAndEnd(app, { choose: button(screen, '上传图片'), submit: send })

  await tap(screen, /石决明（67岁）：群发图文未提交/)
  await expect(screen.getByText('石决明')).toBeVisible()
  await send()
  await app.expectToast('发送成功')
  expect(sandbox.received('/im-message/batch-send')).toMatchObject([
    { messageContent: '周四停诊', imMessageBatchList: [{ teamId: TEAM.main }] },
  ])
})

test('an unsent transfer opens again for the same patient after the app has ended', async ({
  app,
  screen,
}) => {
  const confirm = 'pages/patient/manage/team/confirm'
  async function begin(name: string) {
    await app.visit('/pages/patient/list')
    await screen.getByPlaceholder('搜索关键词').fill(name)
    await screen.getByPlaceholder('搜索关键词').press('Enter')
    await expect(screen.getByRole('article')).toHaveCount(1)
    await tap(screen, '查看详情')
    await pickFromMenu(screen, '更多', '更换管理团队')
    await tap(screen, /^消化道肿瘤管理组/)
    await app.expectRoute(confirm)
  }
  await app.open('/pages/home', { storage: { teamId: TEAM.main } })
  await begin('吕茯苓')
  await screen.getByLabel('转移原因').fill('转消化组继续化疗')
  await app.restartDuring('/team/patient/transfer/add', () => tap(screen, '确认转移'))
  await begin('李丁香')
  await app.restart()

  await tap(screen, /吕茯苓（60岁）：转移申请可能未提交/)
  await expect(screen.getByRole('article')).toContainText('吕茯苓')
  await expect(screen.getByLabel('转移原因')).toHaveValue('转消化组继续化疗')
})

test('feedback that may have been sent before the app ended is listed as “可能未提交”', async ({
  app,
  page,
  screen,
}) => {
  await app.open('/pages/user/feedback')
  await screen.getByRole('textbox').fill('图表打不开')
  await app.restartDuring('/feedback/add', () => tap(screen, '发送'))
  await app.visit('/pages/user/setting/index')
  await tap(screen, '退出登录')
  await expect(page.getByRole('dialog')).toContainText('有1份填写的内容还未确认提交成功，退出后会被删除')
  await answer(app, '取消')
  await app.back()
  await tap(screen, /意见反馈可能未提交/)
  await expect(screen.getByRole('textbox')).toHaveValue('图表打不开')
})

test('back keeps the unsent changes of a plan that cannot be loaded', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const row = button(screen, /管理计划编辑可能未提交/)
  await app.open(`/pages/management-plan/edit?id=${PLAN.unused}`)
  await screen.getByLabel('管理计划名称').fill('营养随访计划')
  await app.restartDuring('/management-plan/update', () => tap(screen, '保存'))

  sandbox.control('dropNext', { path: '/management-plan/get' })
  await row.click()
  await expect(screen.getByText('暂时无法显示内容')).toBeVisible()
  await app.back()
  await expect(page.getByRole('dialog')).toContainText('上次填写的内容暂时无法显示')
  await answer(app, '保存')

  // As soon as the form can be saved, the question whether to keep it for later closes.
  await interrupt(sandbox, '/management-plan/get', () => row.click())
  await app.back()
  await expect(page.getByRole('dialog')).toContainText('上次填写的内容暂时无法显示')
  sandbox.control('release')
  await expect(page.getByRole('dialog')).toBeHidden()
  await expect(screen.getByLabel('管理计划名称')).toHaveValue('营养随访计划')
})

test('the home lists an unsent remark on a visit, and opens it again', async ({ app, screen }) => {
  await app.open(`/pages/patient/detail?patientId=${PATIENT.lung}&teamId=${TEAM.main}`)
  await screen.getByRole('tab', { name: '管理计划' }).click()
  const node = screen.getByRole('listitem').filter({ hasText: '靶向开始后6个月' })
  const remark = screen.getByRole('dialog').getByLabel('备注')
  await pickFromMenu(node, '节点操作', '备注')
  await remark.fill('加查肾功能')
  await app.restartDuring('/management-plan/patient/node/remark/add', () => answer(app, '确定'))

  await tap(screen, /^林半夏：计划节点备注可能未提交/)
  await expect(remark).toHaveValue('加查肾功能')
  await answer(app, '确定')
  await app.expectToast('添加成功')
})

for (const { form, address, field, path, named, done } of [
  {
    form: 'a consulting room',
    address: '/pages/user/onlineReceive',
    field: '个人介绍',
    path: '/team/update',
    named: /^接诊设置可能未提交/,
    done: /^个人问诊设置完毕/,
  },
  {
    form: 'a team’s settings',
    address: `/pages/team/create-team?teamId=${TEAM.paid}&step=2`,
    field: '团队简介',
    path: '/team/updateTeamFull',
    named: /^乳腺肿瘤随访组：团队设置可能未提交/,
    done: '团队创建完成',
  },
])
  test(`the home lists ${form} if the app ended during the save, until it is saved`, async ({
    app,
    page,
    screen,
  }) => {
    await app.open(address, { storage: { isRecordComplete: 1 } })
    await screen.getByLabel(field).fill('每周二下午')
    if (form.includes('team')) await tap(screen, '成员设置')
    await app.restartDuring(path, () => tap(screen, '保存'))

    await tap(screen, named)
    await tap(screen, '保存')
    await expect(page.getByText(done)).toBeVisible()
    await app.restart()
    await expect(screen.getByText('我的待办')).toBeVisible()
    await expect(button(screen, named)).toBeHidden()
  })

test('a choice that takes several fields is whole again after a reload', async ({ app, page, screen }) => {
  const password = screen.getByLabel('密码', { exact: true })
  await app.open(`/pages/medical/medical-initiate?id=${MEETING.planned}`)
  await password.fill('5678')
  await page.reload()
  await expect(password).toHaveValue('5678')

  await app.open(`/pages/team/doctor?teamId=${TEAM.main}`)
  const marks = screen.getByRole('checkbox')
  await marks.nth(2).click()
  await page.reload()
  for (const at of [0, 1, 2]) await expect(marks.nth(at)).toBeChecked()
})
