import { ACCOUNTS } from '../sandbox/seed/accounts'
import { INQUIRY } from '../sandbox/seed/inquiries'
import { PLAN, plansIn } from '../sandbox/seed/plans'
import { found } from '../sandbox/serve'
import { answer, tap } from './support/buttons'
import { field } from './support/fields'
import { chooseFiles } from './support/files'
import { expect, test } from './support/journey'
import { tickPatients } from './support/patientPicker'
import { signIn } from './support/signIn'

const RECORD = `/pages/inquiry/finish-inquiry?tradeId=${INQUIRY.ready}`
const PLAN_PAGE = `/pages/management-plan/edit?id=${PLAN.unused}`
const RESTORED = '已恢复上次未保存的内容'

test('an outpatient record outlives a reload and a restart, but neither its giving up nor its doctor', async ({
  app,
  page,
  screen,
  sandbox,
}) => {
  await app.open(RECORD)
  await field(screen, '现病史').fill('皮疹一周')
  await page.reload()
  await expect(field(screen, '现病史')).toHaveValue('皮疹一周')
  await field(screen, '治疗意见').fill('对症处理')
  await app.restart()
  await app.visit(`${RECORD}&source=orderDetail`)
  await app.expectToast(RESTORED)
  await expect(field(screen, '现病史')).toHaveValue('皮疹一周')
  await expect(field(screen, '治疗意见')).toHaveValue('对症处理')

  await app.back()
  await answer(app, '暂不保存')
  await app.expectRoute('pages/home')
  await app.visit(RECORD)
  await expect(field(screen, '现病史')).toHaveValue('')

  await field(screen, '现病史').fill('只给我看')
  await page.reload()
  await expect(field(screen, '现病史')).toHaveValue('只给我看')
  sandbox.control('endSignIn')
  await app.visit('/pages/patient/list')
  await signIn(app, ACCOUNTS.member.phoneNo)
  await expect.poll(app.routes).toEqual(['pages/home'])
  expect(await page.evaluate(() => JSON.stringify(localStorage))).not.toContain('只给我看')
})

test('a half-built plan comes back over what a colleague has changed in it since', async ({
  app,
  screen,
  sandbox,
}) => {
  await app.open(PLAN_PAGE)
  await screen.getByLabel('管理计划名称').fill('体重与营养')
  await expect.poll(() => app.stored(`form-${PLAN_PAGE}`)).toEqual({ planName: '体重与营养' })
  await app.restart()
  found(plansIn(sandbox.world), PLAN.unused).isCircle = true
  await app.visit(PLAN_PAGE)
  await expect(screen.getByLabel('管理计划名称')).toHaveValue('体重与营养')
  await tap(screen, '保存')
  await app.expectToast('保存成功')
  await expect.poll(() => app.stored(`form-${PLAN_PAGE}`)).toBeUndefined()
  expect(sandbox.received('/management-plan/update')).toMatchObject([
    { model: { planName: '体重与营养', isCircle: true } },
  ])
})

test('a certification form comes back with its pictures', async ({ app, screen }) => {
  await app.open('/pages/user/identified', { as: 'newcomer' })
  await tap(screen, /我是医生/)
  await screen.getByLabel('姓名').fill('林晓')
  await chooseFiles(app.page, () => tap(screen, '上传备案证件照'))
  await expect(screen.getByText('%')).toBeHidden()
  await expect.poll(() => app.stored('form-certification')).toMatchObject({ headImg: /^http/ })
  await app.restart()
  await app.visit('/pages/user/userInfo?from=My')
  await expect(screen.getByLabel('姓名')).toHaveValue('林晓')
  await expect(screen.getByRole('button', { name: '查看备案证件照' })).toBeVisible()
})

test('群发图文 comes back with its patients, also when it was saved on leaving', async ({ app, screen }) => {
  await app.open('/pages/patient/message/new_batch')
  await tap(screen, /^图文/)
  await screen.getByRole('textbox').fill('下周停诊')
  await tap(screen, /发送给谁/)
  await screen.getByRole('dialog').getByText('肿瘤全程管理组').click()
  await tickPatients(app, '石决明')
  await tap(screen, '确认')
  await expect(screen.getByText('共1人')).toBeAttached()
  await expect.poll(() => app.stored('batchText')).toMatchObject({ recipients: [{}] })

  await app.restart()
  await app.visit('/pages/patient/message/new_batch')
  await tap(screen, /^图文/)
  await expect(screen.getByRole('textbox')).toHaveValue('下周停诊')
  await expect(screen.getByText('共1人')).toBeAttached()
  await app.back()
  await tap(screen, '保存')
  await tap(screen, /^图文/)
  await expect(screen.getByText('石决明')).toBeVisible()
  await app.back()
  await tap(screen, '不保存')
  await tap(screen, /^图文/)
  await expect(screen.getByRole('textbox')).toHaveValue('')
  await expect(screen.getByText('石决明')).toBeHidden()
})

test('a forced update restarts the app over an open form, which is found again', async ({
  app,
  screen,
  sandbox,
}) => {
  const key = sandbox.control('offerUpdate', { kind: 'good' })
  await app.provide('installer', (key) => ({ ...key, install: async () => true }), key)
  await app.open(PLAN_PAGE)
  const name = screen.getByLabel('管理计划名称')
  await name.fill('体重')
  sandbox.control('askUpdateNext', { path: '/management-plan/update', forced: true })
  await tap(screen, '保存')
  await answer(app, '立即更新')
  await app.expectToast('更新成功')
  await name.fill('体重与营养')
  await app.expectRoute('pages/home')
  await app.visit(PLAN_PAGE)
  await expect(name).toHaveValue('体重与营养')
})
