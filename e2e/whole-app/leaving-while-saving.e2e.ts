import { PATIENT, patientsIn } from '../../sandbox/seed/patients'
import { PLAN } from '../../sandbox/seed/plans'
import { TEAM } from '../../sandbox/seed/teams'
import { requireRow } from '../../sandbox/serve'
import type { Sandbox } from '../../sandbox/server'
import type { App } from '../support/app'
import { answer, button, tap } from '../support/buttons'
import { chooseFiles, numbered, numbersOf } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt } from '../support/network'
import { patientPage } from '../support/patientPage'
import { tickPatients } from '../support/patientPicker'

/** Releases all held calls, and cancels the faults for calls that have not come yet. */
function letGo({ control }: Sandbox) {
  control('clearFaults')
  control('release')
}

/** Chooses photos whose uploads the sandbox holds until `letGo`. */
async function choosePhotos({ page, screen }: App, sandbox: Sandbox, count: number) {
  for (let held = 0; held < count; held++) sandbox.control('holdNext', { path: '/oss' })
  await chooseFiles(page, () => tap(screen, '上传图片'), await numbered(page, count))
}

/** Sends a message with two photos to two patients. */
async function sendPhotos(app: App, sandbox: Sandbox) {
  const { screen } = app
  await app.open('/pages/contact', { storage: { teamId: TEAM.main } })
  await app.visit('/pages/patient/message/batch?type=Text')
  await tap(screen, /发送给谁/)
  await tickPatients(app, '林半夏', '石决明')
  await tap(screen, '确认')
  await choosePhotos(app, sandbox, 2)
  await tap(screen, '发送')
  await answer(app, '发送')
  await app.expectToast('还有2张未上传，完成后自动提交')
}

const sentPhotos = (sandbox: Sandbox) =>
  sandbox
    .received('/im-message/batch-send')
    .map(({ msgExtData }) => numbersOf(sandbox, msgExtData.pictureUrl))

test('photos that arrive while the app asks whether to send them wait for the answer', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const question = page.getByRole('dialog')
  async function goBack() {
    await app.back()
    await expect(question).toContainText('还有2张图片未上传，内容尚未发送')
    letGo(sandbox)
    await expect(question).not.toContainText('未上传')
    await expect(question).toContainText('是否保存当前内容？')
  }

  await sendPhotos(app, sandbox)
  await goBack()
  await app.back()
  await app.expectToast('尚未提交')
  await tap(screen, '删除图片1')
  expect(sentPhotos(sandbox)).toEqual([])
  await tap(screen, '发送')
  await answer(app, '发送')
  await app.expectToast('发送成功')
  expect(sentPhotos(sandbox)).toEqual([[2]])

  await sendPhotos(app, sandbox)
  await goBack()
  await answer(app, '继续发送')
  await app.expectRoute('pages/contact')
  expect(sentPhotos(sandbox)).toEqual([[2], [1, 2]])
})

test('who dies while a message waits for its photos does not get it', async ({ app, sandbox }) => {
  await sendPhotos(app, sandbox)
  requireRow(patientsIn(sandbox.world), PATIENT.stomach).isDeath = true
  letGo(sandbox)
  await app.expectToast('石决明（67岁）已去世')
  expect(sentPhotos(sandbox)).toEqual([])
})

test('a remark that is still being checked is saved after back only if the doctor says so', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const remarks = () => sandbox.received('/patient/remark-update').map(({ remark }) => remark)
  const field = screen.getByRole('textbox', { name: '患者备注' })
  await app.open('/pages/contact')
  await app.visit(`/pages/patient/remark?patientId=${PATIENT.lung}&teamId=${TEAM.main}&isPermission=true`)
  await expect(field).toBeEditable()
  for (const reply of ['', '立即保存']) {
    await field.fill('家属要求先电话联系')
    await interrupt(sandbox, '/team/patient/list', () => tap(screen, '保存'))
    await app.back()
    await expect(page.getByRole('dialog')).toContainText('是否保存')
    letGo(sandbox)
    await page.waitForLoadState('networkidle')
    expect(remarks()).toEqual([])
    if (reply) await answer(app, reply)
    else {
      await app.back()
      await app.expectToast('尚未提交')
      expect(remarks()).toEqual([])
    }
  }
  await app.expectRoute('pages/contact')
  expect(remarks()).toEqual(['家属要求先电话联系'])
})

test('back during a save asks first whether to leave, and only then what the save has to ask', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const ahead = page.getByRole('dialog').filter({ hasText: '同步' })
  await app.open('/pages/contact', { storage: { teamId: TEAM.main } })
  await app.visit(`/pages/management-plan/edit?id=${PLAN.targeted}`)
  await screen.getByLabel('管理计划名称').fill('靶向治疗随访')
  for (const reply of ['取消', '保存并离开']) {
    await interrupt(sandbox, '/management-plan/isBeRelated', () => tap(screen, '保存'))
    await app.back()
    await expect(button(page.getByRole('dialog'), '保存并离开')).toBeVisible()
    letGo(sandbox)
    await page.waitForLoadState('networkidle')
    await expect(ahead).toHaveCount(0)
    await answer(app, reply)
    if (reply === '取消') await app.expectToast('尚未提交')
    await expect(ahead).toHaveCount(reply === '取消' ? 0 : 1)
  }
  await app.back()
  await expect(ahead).toHaveCount(0)
  await page.waitForLoadState('networkidle')
  await expect(ahead).toHaveCount(0)
  await app.expectRoute('pages/management-plan/edit')
  expect(sandbox.received('/management-plan/isBeRelated')).toHaveLength(2)
  expect(sandbox.received('/management-plan/update')).toEqual([])
})

test('a death whose picture arrives after 取消 is not recorded', async ({ app, page, screen, sandbox }) => {
  await app.open(patientPage(PATIENT.bowel))
  await screen.getByRole('tab', { name: '生存状态' }).click()
  await tap(screen, '添加生存状态记录')
  await screen.getByRole('radio', { name: '已死亡' }).click()
  await screen.getByLabel('死亡原因').fill('肝衰竭')
  await screen.getByRole('button', { name: '随访日期' }).click()
  await tap(screen.getByRole('dialog').last(), '完成')
  await choosePhotos(app, sandbox, 1)
  await tap(screen, '确定')
  await app.expectToast('还有1张未上传，完成后自动提交')
  await tap(screen, '取消')
  letGo(sandbox)
  await expect(screen.getByText('张未上传')).toHaveCount(0)
  await answer(app, '继续填写')
  await app.expectToast('尚未提交')
  expect(sandbox.received('/patient/medical-record/add')).toEqual([])
  await tap(screen, '确定')
  await app.expectToast('添加成功')
  expect(sandbox.received('/patient/medical-record/add')).toHaveLength(1)
  await expect(button(page.locator('body'), '确定')).toHaveCount(0)
})
