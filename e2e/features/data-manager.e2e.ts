import type { Locator } from '@playwright/test'
import { PATIENT, patientsIn, teamPatientsIn } from '../../sandbox/seed/patients'
import { TEAM } from '../../sandbox/seed/teams'
import { platformRolesIn } from '../../sandbox/seed/users'
import type { Sandbox } from '../../sandbox/server'
import { setHidden, type App } from '../support/app'
import { answer, tap } from '../support/buttons'
import { chooseFiles, drawnPicture, photo } from '../support/files'
import { expect, test } from '../support/journey'
import { interrupt, loseReply } from '../support/network'
import { pickDay } from '../support/wheels'

const YEAR = new Date().getFullYear()
const LIST = '/pages/dataManage/patient'

/** Fills in all but the name, the day of birth and the phone number. The picker for the day stays open. */
async function fillIn(screen: Locator) {
  await tap(screen, /证件类型/)
  await screen.getByRole('radio', { name: '护照' }).click()
  await screen.getByLabel('证件号码').fill('E0000 0001')
  await tap(screen, /性别/)
  await screen.getByRole('radio', { name: '女' }).click()
  await tap(screen, /出生日期/)
}

/** Adds 苏木香 on the server, but loses the reply. */
async function addUnheard(app: App, sandbox: Sandbox) {
  const { page, screen } = app
  await app.open(LIST, { as: 'dataManager' })
  await tap(screen, '添加患者')
  await screen.getByLabel('姓名').fill('苏木香')
  await fillIn(screen)
  await pickDay(screen, '1970-03-09')
  await screen.getByLabel('联系方式').fill('13700000000')
  await loseReply(page, '/team/addPatient', () => sandbox.control('dropNext', { path: '/team/patient/list' }))
  await tap(screen, '提交')
  await app.expectToast('可能已提交成功')
}

test('a data manager adds a patient, sees the total rise, and finds the patient by name @main-road', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(LIST, { as: 'dataManager' })
  await expect(screen.getByRole('article')).toHaveCount(10)
  await expect(screen.getByRole('button', { name: '上传病历' }).first()).toBeEnabled()
  const total = screen.locator('.total b')
  const before = Number(await total.innerText())

  await tap(screen, '添加患者')
  await screen.getByLabel('姓名').fill('苏木香')
  await tap(screen, '提交')
  await app.expectToast('请完善患者信息')
  // The phone ends the app once the draft is stored.
  await expect
    .poll(() => app.stored('form-new-patient'))
    .toMatchObject({ unsaved: { edited: { name: '苏木香' } } })
  await app.restart()
  // The form was submitted before, so it opens by itself.
  await tap(screen, '取消')
  await tap(screen, /苏木香：添加患者未提交/)
  await expect(screen.getByLabel('姓名')).toHaveValue('苏木香')
  await fillIn(screen)
  // The picker offers no year in the future.
  await expect(screen.locator('.van-picker-column').first()).not.toContainText(String(YEAR + 1))
  await pickDay(screen, '1970-03-09')
  // The doctor looks up the ID number in another app.
  await setHidden(page, true)
  await setHidden(page, false)
  await screen.getByLabel('联系方式').fill('137-0000-0000')
  await interrupt(sandbox, '/team/addPatient', () => tap(screen, '提交'))
  await tap(screen, '取消')
  await expect(screen.getByLabel('姓名')).toHaveValue('苏木香')
  sandbox.control('release', {})
  await app.expectToast('添加成功')
  expect(sandbox.received('/team/addPatient').at(-1)).toMatchObject({
    idCard: 'E00000001',
    phoneNo: '13700000000',
  })
  await expect(total).toHaveText(String(before + 1))
  await expect(screen.getByText('添加患者未提交')).toBeHidden({ timeout: 5000 })

  await screen.getByPlaceholder('搜索患者').fill('苏木香')
  await expect(screen.getByRole('article')).toHaveText([/苏木香.*女/])
  await expect(total).toHaveText(String(before + 1))
  await tap(screen, '查看详情')
  await app.expectRoute('pages/dataManage/detail')
  await expect(screen).toContainText('苏木香')
})

test('whoever types a patient over one who was not added reads all entries first', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  const question = page.getByRole('dialog').last()
  await app.open(LIST, { as: 'dataManager' })
  await tap(screen, '添加患者')
  await screen.getByLabel('姓名').fill('陈静')
  await fillIn(screen)
  await pickDay(screen, '1970-03-09')
  await screen.getByLabel('联系方式').fill('13700000000')
  await interrupt(sandbox, '/team/addPatient', () => tap(screen, '提交'), 'dropNext')
  // The type, the sex and the date of birth stay in the form.
  for (const field of ['姓名', '证件号码', '联系方式']) await screen.getByLabel(field).fill('')
  await tap(screen, '取消')

  await tap(screen, '添加患者')
  await screen.getByLabel('姓名').fill('刘阳')
  await screen.getByLabel('证件号码').fill('E00000002')
  await screen.getByLabel('联系方式').fill('13700000000')
  await tap(screen, '提交')
  await expect(question).toContainText('请核对：刘阳，护照，E00000002，女，1970-03-09，13700000000')
  await answer(app, '确定')
  await app.expectToast('添加成功')

  // Nothing has been chosen for the next patient yet, so there is nothing to check.
  await tap(screen, '添加患者')
  await screen.getByLabel('姓名').fill('陈静')
  await tap(screen, '提交')
  await app.expectToast('请完善患者信息')

  // What was chosen before any name may be another patient's, too.
  await screen.getByLabel('姓名').fill('')
  await fillIn(screen)
  await pickDay(screen, '1970-03-09')
  await screen.getByLabel('姓名').fill('陈静')
  await screen.getByLabel('联系方式').fill('13700000000')
  await tap(screen, '提交')
  await expect(question).toContainText('请核对：陈静')
})

test('what was typed about a new patient outlives other tabs and platforms, and a sign-out names it', async ({
  app,
  page,
  screen,
}) => {
  await app.open('/pages/user')
  await tap(screen, '切换平台')
  await tap(screen, '我的')
  await tap(screen, '患者')
  await tap(screen, '添加患者')
  await screen.getByLabel('姓名').fill('苏木香')
  await tap(screen, '取消')
  await tap(screen, '我的')
  await app.restart()
  await tap(screen, '添加患者')
  await expect(screen.getByLabel('姓名')).toHaveValue('苏木香')

  await tap(screen, '取消')
  await tap(screen, '我的')
  await tap(screen, '切换平台')
  await app.expectRoute('pages/home')
  await tap(screen, '我的')
  await tap(screen, '切换平台')
  await tap(screen, '添加患者')
  await expect(screen.getByLabel('姓名')).toHaveValue('苏木香')

  await tap(screen, '取消')
  await tap(screen, '我的')
  await tap(screen, '账号设置')
  await tap(screen, '退出登录')
  await expect(page.getByRole('dialog')).toContainText('填写的内容尚未保存，退出后会被删除')
})

test('a patient whom the server has refused waits in the form, and is no unsent item', async ({
  app,
  screen,
}) => {
  await app.open(LIST, { as: 'dataManager' })
  await tap(screen, '添加患者')
  await screen.getByLabel('姓名').fill('苏木香')
  await tap(screen, '提交')
  await app.expectToast('请完善患者信息')
  await tap(screen, '取消')
  await expect(screen.getByRole('dialog')).toHaveCount(0)
  await expect(screen.getByText('添加患者未提交')).toBeHidden()
  await app.restart()
  await expect(screen.getByRole('article')).toHaveCount(10)
  await expect(screen.getByText('添加患者未提交')).toBeHidden()
  await tap(screen, '添加患者')
  await expect(screen.getByLabel('姓名')).toHaveValue('苏木香')
})

test('a new patient whom the server never got is listed on the doctors’ platform too', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open('/pages/user')
  await tap(screen, '切换平台')
  await tap(screen, '添加患者')
  await screen.getByLabel('姓名').fill('苏木香')
  await fillIn(screen)
  await pickDay(screen, '1970-03-09')
  await screen.getByLabel('联系方式').fill('13700000000')
  await interrupt(sandbox, '/team/addPatient', () => tap(screen, '提交'), 'dropNext')
  // The next patient is not submitted after all.
  await screen.getByLabel('姓名').fill('陈静')
  await tap(screen, '提交')
  await answer(app, '取消')
  await screen.getByLabel('姓名').fill('苏木香')
  await tap(screen, '取消')
  await tap(screen, '我的')
  await tap(screen, '切换平台')
  await app.expectRoute('pages/home')
  await tap(screen, /苏木香：添加患者可能未提交/)
  await expect(screen.getByLabel('姓名')).toHaveValue('苏木香')
})

test('a patient whose reply was lost is added once', async ({ app, screen, sandbox }) => {
  await addUnheard(app, sandbox)
  await tap(screen, '提交')
  await app.expectToast('添加成功')
  expect(sandbox.received('/team/addPatient')).toHaveLength(1)
})

test('a patient who has left the team again is not taken for the one who is being added', async ({
  app,
  screen,
  sandbox,
}) => {
  await addUnheard(app, sandbox)
  Object.assign(teamPatientsIn(sandbox.world).at(-1) ?? {}, { status: 'Transfer' })
  await tap(screen, '提交')
  await app.expectToast('该证件号码已存在')
})

test('the list tells two patients of the same name, sex and age apart by their phone numbers', async ({
  app,
  screen,
  sandbox,
}) => {
  const [one, other] = patientsIn(sandbox.world).filter(({ id }) => /^patient-(9|15)$/.test(id))
  if (!one || !other) throw new Error('a patient is missing')
  const shared = { name: '王秀英', sex: 'Woman', age: 58, disease: '' } as const
  Object.assign(one, shared, { phoneNo: '13700000001' })
  Object.assign(other, shared, { phoneNo: '13700000002' })
  await app.open(LIST, { as: 'dataManager' })
  await screen.getByPlaceholder('搜索患者').fill('王秀英')
  await expect(screen.getByRole('article')).toHaveCount(2)
  await tap(screen.getByRole('article').filter({ hasText: '电话尾号0002' }), '上传病历')
  await app.expectRoute('pages/dataManage/uploadMedical')
  await expect.poll(() => sandbox.received('/patient/get').at(-1)?.id).toBe(other.id)
})

test('back from a patient, the list holds as many as before', async ({ app, screen, sandbox }) => {
  await app.open(LIST, { as: 'dataManager' })
  const patients = screen.getByRole('article')
  await patients.nth(9).scrollIntoViewIfNeeded()
  await tap(patients.nth(14), '查看详情')
  await app.expectRoute('pages/dataManage/detail')
  await app.back()
  await expect
    .poll(() => sandbox.received('/team/patient/list').at(-1))
    .toMatchObject({ page: 1, size: 20, query: { teamId: TEAM.dataManage } })
})

test("a patient's code leads to the upload, but only for the data manager it names", async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  async function scan(user: string) {
    const { picture } = sandbox.control('uploadCode', { user, patient: PATIENT.newcomer })
    await tap(screen, '扫一扫')
    await chooseFiles(page, () => tap(screen, '相册'), [await drawnPicture(page, picture)])
  }

  await app.open(LIST, { as: 'dataManager' })
  await scan('doctor')
  await tap(page.getByRole('dialog').filter({ hasText: '登陆账号不匹配' }), '确定')
  await scan('dataManager')
  await app.expectRoute('pages/dataManage/uploadMedical')
  await expect(screen).toContainText('患者：夏青黛女｜39岁')

  await chooseFiles(page, () => tap(screen, '点击拍照上传病历'), Array(6).fill(await photo(page)))
  await tap(screen, '保存')
  await app.expectToast('上传成功')
  await app.expectRoute('pages/dataManage/patient')

  await screen.getByPlaceholder('搜索患者').fill('夏青黛')
  await screen.getByRole('article', { name: '夏青黛' }).getByText('夏青黛').click()
  await screen.getByRole('tab', { name: '原始病历图片' }).click()
  await expect(screen.getByAltText(/^图片/)).toHaveCount(4)
  await tap(screen, '展开')
  await expect(screen.getByAltText(/^图片/)).toHaveCount(6)
  await tap(screen, '上传病历')
  await app.expectRoute('pages/dataManage/uploadMedical')
})

test('the scanner’s camera is off while another page covers it', async ({ app, screen }) => {
  await app.open(LIST, { as: 'dataManager' })
  await tap(screen, '扫一扫')
  const isOn = () =>
    app.page
      .getByRole('dialog', { name: '扫一扫', includeHidden: true })
      .locator('video')
      .evaluate((video: HTMLVideoElement) => !!video.srcObject)
  await expect.poll(isOn).toBe(true)
  await app.visit('/pages/contact')
  await expect.poll(isOn).toBe(false)
  await app.back()
  await expect.poll(isOn).toBe(true)
})

test('whoever leads the data-management team may do everything but upload from the list', async ({
  app,
  screen,
  sandbox,
}) => {
  platformRolesIn(sandbox.world).set('changing', 'DataManage')
  await app.open(LIST, { as: 'changing' })
  await expect(screen.getByRole('button', { name: '添加患者' })).toBeVisible()
  await expect(screen.getByRole('button', { name: '上传病历' }).first()).toBeDisabled()
  await tap(screen.getByRole('article').first(), '查看详情')
  await screen.getByRole('tab', { name: '原始病历图片' }).click()
  await expect(screen.getByRole('tabpanel')).toContainText('暂无数据')
  await tap(screen, '上传病历')
  await app.expectRoute('pages/dataManage/uploadMedical')
})

test('without a data-management team nothing is listed, after a failed lookup too', async ({
  app,
  screen,
  sandbox,
}) => {
  platformRolesIn(sandbox.world).set('teamless', 'DataManage')
  sandbox.control('failNext', { path: '/team/list' })
  await app.open(LIST, { as: 'teamless' })
  await screen.getByRole('button', { name: /重试|重新加载/ }).click()
  await expect(screen).toContainText('暂无患者')
  await expect(screen).not.toContainText('添加患者')
  expect(sandbox.received('/team/patient/list')).toEqual([])
})
